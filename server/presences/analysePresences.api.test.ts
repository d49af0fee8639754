import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
import type { Analyse } from '#domain/rules/analysePresences';
import { backend, signIn } from '../testing.ts';
import { at, day, monday, now } from '../time.ts';

const direction = await signIn('direction');
const { cpe } = backend.databases;
const lundi = '2024-03-04T00:00:00';
const { installationId, groupe, educatrice } = cpe.atomic(() => {
  const open = { heure_ouverture: 'PT7H', heure_fermeture: 'PT18H', weekend: false };
  const { id } = cpe.save('installation', { nom: 'Essai', statut: 208, ...open });
  const age = cpe.save('groupe_age', { description: 'Essai', age_min: 900, age_max: 901, ratio: 8 });
  return {
    installationId: id!,
    groupe: age.id,
    educatrice: cpe.all('educatrice_fonction')[0]!.personne_id!,
  };
});
const stay = (personne_id: string, jour: number, arrival: string, departure: string) => {
  const date = day(jour, lundi);
  cpe.save('presence_histo', {
    personne_id,
    installation_id: installationId,
    statut: 0,
    start_time: at(date, arrival),
    end_time: at(date, departure),
  });
};
cpe.atomic(() => {
  for (let i = 0; i < 9; i++) {
    const id = `analyse ${i}`;
    cpe.save('personne', { id, nom: id, personne_type_id: -1, statut: 208, installation_id: installationId });
    cpe.save('enfant', { personne_id: id, groupe_age: groupe });
    stay(id, 0, i ? '08:07' : '09:00', '16:07');
  }
  stay(educatrice, 0, '08:00', '17:00');
});

const query = (more: Record<string, unknown> = {}) =>
  new URLSearchParams(
    Object.entries({
      installationId,
      date: lundi.slice(0, 10),
      byGroupeAge: false,
      byGroupe: false,
      modeInstallation: 0,
      modeGroupeAge: 0,
      intervalMinute: 15,
      debutRounding: 0,
      finRounding: 0,
      ...more,
    }).map(([name, value]) => [name, String(value)]),
  );
const slotsOf = async (more?: Record<string, unknown>) => {
  const { Regroupements } = await direction.get<Analyse>(`/api/presence/analyse?${query(more)}`);
  const [jour] = Regroupements.find(({ Id }) => Id === 'S')!.Days;
  return Object.fromEntries(jour!.Times.map((slot) => [slot.TimeDesc, slot]));
};

test('each slot counts its children, and the educators that their ages take', async () => {
  const slots = await slotsOf();
  const at = (time: string) => [slots[time]!.Presence, slots[time]!.Requise, slots[time]!.EducatricePresence];
  assert.deepEqual(at('07:45'), [0, 0, 0]);
  assert.deepEqual(at('08:00'), [8, 1, 1]);
  assert.deepEqual(at('09:00'), [9, 2, 1]);
  assert.deepEqual(at('16:00'), [9, 2, 1]);
  assert.deepEqual(at('16:15'), [0, 0, 1]);
  const later = await slotsOf({ debutRounding: 1, finRounding: 1 });
  assert.deepEqual([later['08:00']!.Presence, later['08:15']!.Presence, later['16:00']!.Presence], [0, 8, 0]);

  const slot = { selectedModeAffichage: 0, groupeId: 'S', minutes: 480 };
  const [ratio] = await direction.get<{ Detail: unknown[] }[]>(`/api/presence/analyse_detail?${query(slot)}`);
  assert.equal(ratio!.Detail.length, 8);
});

test('children whom the office has given no group yet stand in a row of their own', async () => {
  const { Regroupements } = await direction.get<Analyse>(
    `/api/presence/analyse?${query({ byGroupe: true })}`,
  );
  const rows = Regroupements.map(({ Id, Description, Days }) => [
    Id,
    Description,
    Days[0]!.Times.find(({ TimeDesc }) => TimeDesc === '09:00')!.Presence,
  ]);
  assert.deepEqual(rows, [['null', 'Sans groupe', 9]]);
  const slot = { selectedModeAffichage: 2, groupeId: 'null', minutes: 540 };
  const [ratio] = await direction.get<{ Detail: unknown[] }[]>(`/api/presence/analyse_detail?${query(slot)}`);
  assert.equal(ratio!.Detail.length, 9);
});

test('a child whose file names no age group counts by her birthday', async () => {
  const id = 'analyse bébé';
  const { id: infants } = cpe.all('groupe_age').find(({ age_min }) => !age_min)!;
  const date_naissance = day(-180, lundi);
  cpe.save('personne', { id, personne_type_id: -1, installation_id: installationId, date_naissance });
  stay(id, 1, '08:00', '10:00');
  const { Regroupements } = await direction.get<Analyse>(
    `/api/presence/analyse?${query({ byGroupeAge: true })}`,
  );
  const mardi = Regroupements.find(({ Id }) => Id === `${infants}`)!.Days[1]!;
  assert.equal(mardi.Times.find(({ TimeDesc }) => TimeDesc === '09:00')!.Presence, 1);
});

test('declared steps hold until the next, and the weeks are compiled against them', async () => {
  const steps = [
    { day: -1, minute: 540, count: 2 },
    { day: -1, minute: 420, count: 1 },
  ];
  const declaration = { installationId, steps, mode: 'MANUAL', interval: 15, weekend: false };
  await direction.post('/api/presence/create_presence_educatrice_requise', declaration);
  const slots = await slotsOf();
  const base = ['08:45', '09:00', '17:45'].map((time) => slots[time]!.EducatricePresenceBase);
  assert.deepEqual(base, [1, 2, 2]);

  const options = { dossierPuce: 0, groupeAge: 0, minute: 15, debutRounding: 0, finRounding: 0 };
  const activate = () =>
    direction.post('/api/presence/activate_analyse', {
      installationId,
      dateCompilation: lundi,
      nombreSemaine: 4,
      ...options,
      modeEducatrice: 0,
      cibleSemaine: 1,
    });
  await activate();
  const settings = await direction.get<{ statut: number; dateDebut: string }>(
    `/api/presence/archive_settings?installationId=${installationId}`,
  );
  assert.deepEqual([settings.statut, settings.dateDebut], [3, day(-21, lundi).slice(0, 10)]);
  const atNine = async () => {
    const { Regroupements } = await direction.get<Analyse>(`/api/presence/analyse_archive?${query()}`);
    const nine = Regroupements[0]!.Days[0]!.Times.find(({ TimeDesc }) => TimeDesc === '09:00')!;
    return [nine.Presence, nine.NombreOk, nine.TropEducatrice, nine.ManqueEducatrice];
  };
  const [enfants, ...counts] = await atNine();
  assert.deepEqual(counts, [1, 0, 0]);
  // A holiday is no week without educators.
  const { id } = cpe.save('ferie', { date_ferie: day(-7, lundi) });
  await activate();
  assert.deepEqual(await atNine(), [enfants, 2, 0, 0]);
  cpe.remove('ferie', { id });

  await direction.post('/api/presence/delete_analyse', { installationId });
  const after = await direction.get<{ statut: number }>(
    `/api/presence/archive_settings?installationId=${installationId}`,
  );
  assert.equal(after.statut, -2);
});

test('educators are declared as they are planned: a holiday takes the next week, and a late evening shows', async () => {
  const { id } = cpe.save('installation', { nom: 'Horaires', statut: 208, fin_jeudi: 'PT21H' });
  const [mardi, jeudi] = [1, 3].map((offset) => day(offset, monday()));
  const closed = cpe.save('ferie', { date_ferie: mardi, description: 'Congé' });
  cpe.remove('ferie', { date_ferie: [day(7, mardi), jeudi] });
  const horairecode_id = cpe.one('horairecode', { code: 'TR' })!.id;
  const shift = { personne_id: educatrice, installation_id: id, type: 0, horairecode_id };
  for (const [start_time, debut, fin] of [
    [day(7, mardi), '08:00', '16:00'],
    [jeudi, '12:00', '20:00'],
  ] as const)
    cpe.save('horaire', { ...shift, start_time, debut: at(start_time, debut), fin: at(start_time, fin) });
  const declare = async (how: object) => {
    const declaration = { installationId: id, interval: 15, weekend: false, ...how };
    await direction.post('/api/presence/create_presence_educatrice_requise', declaration);
    const setting = cpe.one('presence_educatrice_requise', { installation_id: id! })!;
    return (weekday: number, heure: string) => {
      const days = { presence_educatrice_requise_id: setting.id, day: weekday };
      const presence_educatrice_requise_day_id = cpe.one('presence_educatrice_requise_day', days)!.id;
      return cpe.one('presence_educatrice_requise_heure', { presence_educatrice_requise_day_id, heure })!
        .educatrice_requise;
    };
  };
  const planned = await declare({ mode: 'AUTO', modeAuto: 'horaire', steps: [] });
  assert.deepEqual([planned(2, 'PT9H'), planned(3, 'PT9H'), planned(4, 'PT19H')], [1, 0, 1]);
  const typed = await declare({ mode: 'MANUAL', steps: [{ day: -1, minute: 420, count: 2 }] });
  assert.deepEqual([typed(2, 'PT17H'), typed(2, 'PT19H'), typed(4, 'PT19H')], [2, 0, 2]);
  cpe.remove('ferie', { id: closed.id });
});

test('on days to come, educators on leave are not counted, nor those who have left', async () => {
  const date = monday(day(14));
  const [work, leave] = ['TR', 'VA'].map((code) => cpe.one('horairecode', { code })!.id);
  const { id } = cpe.save('horaire', {
    personne_id: educatrice,
    installation_id: installationId,
    type: 0,
    start_time: date,
    debut: at(date, '08:00'),
    fin: at(date, '16:00'),
    horairecode_id: work,
  });
  const counted = async () => (await slotsOf({ date: date.slice(0, 10) }))['09:00']!.EducatricePresence;
  assert.equal(await counted(), 1);
  cpe.save('horaire', { id, horairecode_id: leave });
  assert.equal(await counted(), 0);
  cpe.save('horaire', { id, horairecode_id: work });
  const { statut } = cpe.one('personne', { id: educatrice })!;
  cpe.save('personne', { id: educatrice, statut: 220 });
  assert.equal(await counted(), 0);
  cpe.save('personne', { id: educatrice, statut });
});

test('a child who is expected counts from now on, unless she is planned to stay away', async () => {
  cpe.remove('ferie', { date_ferie: day() });
  const id = 'attendue';
  cpe.save('personne', { id, nom: id, personne_type_id: -1, statut: 208, installation_id: installationId });
  const contrat = cpe.save('contrat', { personne_id: id, date_debut: day(-30), periodicite: 1 });
  const semaine = ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi', 'dimanche'];
  cpe.save('contrat_detail', {
    contrat_id: contrat.id,
    semaine: 1,
    ...Object.fromEntries(semaine.map((jour) => [jour, 1])),
  });
  const before = { start_time: at(day(-40), '00:05'), end_time: at(day(-40), '23:55') };
  cpe.save('presence_histo', { personne_id: id, installation_id: installationId, statut: 0, ...before });
  const lastSlot = async () => {
    const { Regroupements } = await direction.get<Analyse>(
      `/api/presence/analyse?${query({ date: day().slice(0, 10) })}`,
    );
    const today = Regroupements[0]!.Days.find(({ Date: date }) => date === day());
    return today?.Times.at(-1)?.Presence ?? 0;
  };
  // In the last quarter of an hour nobody is expected any more.
  assert.equal(await lastSlot(), now() < at(day(), '23:45') ? 1 : 0);
  cpe.save('horaire', { personne_id: id, type: 0, start_time: day(), horairecode_id: codeJour.vacances });
  assert.equal(await lastSlot(), 0);
});

test('who spends some days at another installation counts there, whatever day it is today', async () => {
  const ailleurs = cpe.save('installation', { nom: 'Ailleurs', statut: 208 }).id!;
  const id = cpe.save('personne', {
    nom: 'Li',
    personne_type_id: -1,
    statut: 208,
    installation_id: installationId,
  }).id!;
  const contrat = {
    personne_id: id,
    installation_id: installationId,
    date_debut: lundi,
    date_fin: day(13, lundi),
  };
  const contrat_id = cpe.save('contrat', contrat).id;
  cpe.save('contrat_detail', { contrat_id, semaine: 1, lundi: 1, installation_id: ailleurs });
  const date = day(7, lundi).slice(0, 10);
  stay(id, 7, '08:00', '16:00');
  const slots = await slotsOf({ date, installationId: ailleurs });
  assert.equal(slots['10:00']!.Presence, 1);
  assert.equal((await slotsOf({ date }))['10:00']!.Presence, 0);
});
