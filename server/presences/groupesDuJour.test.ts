import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour, statutPresence, typePersonne } from '#domain/entities/codes';
import { backend } from '../testing.ts';
import { at, day } from '../time.ts';
import { groupesDuJour } from './groupesDuJour.ts';
import { periodeCourante } from './periodesEcole.ts';

const { cpe, ecole } = backend.databases;
const mf_id = cpe.save('milieu_familial', { nom: 'Les Loutres' }).id!;
const isOpen = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1, samedi: 1, dimanche: 1 };

function enfant(nom: string, isExpected: boolean, more: object = {}): string {
  const file = { nom, mf_id, personne_type_id: typePersonne.enfant, statut: 208, ...more };
  const personne_id = cpe.save('personne', file).id!;
  if (isExpected) {
    const { id: contrat_id } = cpe.save('contrat', {
      personne_id,
      mf_id,
      date_debut: day(-9),
      periodicite: 1,
    });
    cpe.save('contrat_detail', { contrat_id, semaine: 1, ...isOpen });
  }
  return personne_id;
}

const etats = () => {
  const { enfants, here } = groupesDuJour(cpe).find(({ nom }) => nom === 'Les Loutres')!;
  return { here, ...Object.fromEntries(enfants.map(([nom, , , etat]) => [nom, etat])) };
};

test('the printed list of today awaits those who are expected, and nobody on a holiday', () => {
  const record = (personne_id: string, more: object) =>
    cpe.save('presence_histo', { personne_id, start_time: day(), ...more });
  enfant('Attendue', true);
  enfant('Congé', false);
  enfant('Future', true, { date_embauche: day(3) });
  enfant('Ancienne', true, { date_depart: day(-1) });
  enfant('Archivée', false, { date_depart: day(), statut: 220 });
  enfant('Fermée trop tôt', true, { date_depart: day(3), statut: 209 });
  const code = { statut: statutPresence.codeJour };
  record(enfant('Confirmée', true), { ...code, horairecode_id: codeJour.confirme });
  record(enfant('Malade', true), { ...code, horairecode_id: codeJour.maladie });
  record(enfant('Ici', false), { statut: statutPresence.sejour, start_time: at(day(), '00:01') });

  const absent = 'Sans horaire';
  const settled = { here: 1, Ici: 'Présent', Malade: 'Maladie', Congé: absent, Archivée: absent };
  const awaited = 'Pas encore arrivé';
  assert.deepEqual(etats(), {
    ...settled,
    Attendue: awaited,
    Confirmée: awaited,
    'Fermée trop tôt': awaited,
  });

  cpe.save('ferie', { date_ferie: day(), description: 'Tempête' });
  assert.deepEqual(etats(), { ...settled, Attendue: absent, Confirmée: absent, 'Fermée trop tôt': absent });
});

test('each child stands in the printed list where she is now', () => {
  // Nobody is expected on a holiday.
  cpe.remove('ferie', { date_ferie: day() });
  const groupe = (nom: string, more: object = {}) => cpe.save('milieu_familial', { nom, ...more }).id!;
  const [ailleurs, retour] = [groupe('Ailleurs'), groupe('Retour')];
  const ferme = groupe('Fermé', { statut: 209 });
  const move = (personne_id: string, mf_id: string | null, heure: string, date = day()) =>
    cpe.save('presence_lieu', { personne_id, mf_id, date, debut: at(date, heure) });
  const there = (nom: string, more: object = {}, isExpected = false) => {
    const personne_id = enfant(nom, isExpected, more);
    // Her agreement has brought her file to its own group.
    cpe.save('personne', { id: personne_id, mf_id: retour });
    cpe.save('presence_histo', {
      personne_id,
      start_time: at(day(), '00:01'),
      statut: statutPresence.sejour,
    });
    return personne_id;
  };
  const moved = there('Déplacée');
  move(moved, retour, '00:03');
  move(moved, ailleurs, '00:04');
  const back = there('Revenue', {}, true);
  move(back, ailleurs, '00:03');
  move(back, null, '00:04');
  move(there('Hier'), ailleurs, '00:03', day(-1));
  move(there('Sans porte'), ferme, '00:03');
  there('Archivée', { statut: 220 });
  there('Entente', {}, true);

  const names = (nom: string) =>
    groupesDuJour(cpe)
      .find((groupe) => groupe.nom === nom)
      ?.enfants.map(([enfant]) => enfant);
  assert.deepEqual(names('Ailleurs'), ['Déplacée']);
  assert.ok(names('Les Loutres')?.includes('Entente'));
  assert.deepEqual(names('Retour'), ['Archivée', 'Hier', 'Revenue', 'Sans porte']);
  assert.equal(names('Fermé'), undefined);
});

test('a group of two installations is counted in each: a badge tells where a child has come', () => {
  const [lac, parc] = ['Lac', 'Parc'].map((nom) => cpe.save('installation', { nom, statut: 208 }).id!);
  const groupe = cpe.save('milieu_familial', { nom: 'Les Castors' }).id!;
  const [here, away] = ['Ici', 'Venue'].map((nom) =>
    enfant(nom, false, { mf_id: groupe, installation_id: lac }),
  );
  for (const [personne_id, installation_id] of [
    [here, lac],
    [away, parc],
  ] as const)
    cpe.save('presence_histo', { personne_id, installation_id, start_time: day(), statut: 0 });
  const counted = groupesDuJour(cpe).filter(({ nom }) => nom === 'Les Castors');
  assert.deepEqual(
    counted.map(({ installation, here: present, enfants }) => [installation, present, enfants[0]![0]]),
    [
      ['Lac', 1, 'Ici'],
      ['Parc', 1, 'Venue'],
    ],
  );
});

test('at a school a child who was elsewhere for an earlier period is in her own group again', () => {
  const services = ecole.all('service');
  const current = periodeCourante(services)!;
  const earlier = services.find(({ id }) => id !== current.id)!;
  const [ici, ailleurs] = ['Ici', 'Ailleurs'].map((nom) => ecole.save('milieu_familial', { nom }).id!);
  const file = { nom: 'Élève', personne_type_id: typePersonne.enfant, statut: 208, mf_id: ici! };
  const personne_id = ecole.save('personne', file).id!;
  const move = (service_id: number | null) =>
    ecole.save('presence_lieu', { personne_id, mf_id: ailleurs!, service_id, date: day(), debut: day() });
  const place = () =>
    groupesDuJour(ecole).find(({ enfants }) => enfants.some(([nom]) => nom === 'Élève'))?.nom;
  move(earlier.id);
  assert.equal(place(), 'Ici');
  move(current.id);
  assert.equal(place(), 'Ailleurs');
});
