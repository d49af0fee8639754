import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { presenter } from '../portes/portes.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import { medicamentsDe } from './enfants.report.ts';

const { cpe } = backend.databases;

test('an empty file shows in no list until it is filled in', async () => {
  const direction = await signIn('direction');
  const { id, statut } = await direction.post<{ id: string; statut: number }>('/api/personne/createEnfant');
  assert.equal(statut, -100);
  const listed = async () => {
    const year = new Date().getFullYear() - (new Date().getMonth() < 3 ? 1 : 0);
    const asked = { installationId: null, archiveYear: year, currentYear: true };
    const { persons } = await direction.post<{ persons: { id: string }[] }>('/api/enfant/get', asked);
    return persons.some((person) => person.id === id);
  };
  assert.equal(await listed(), false);
  cpe.save('personne', { id, nom: 'Roy', prenom: 'Zoé', statut: 208 });
  assert.equal(await listed(), true);
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.post('/api/personne/createEnfant'), { status: 400 });
});

test('a contact leaves the file of one child, and stays in those of the others', async () => {
  const direction = await signIn('direction');
  const [lea, tom] = cpe.all('personne', { personne_type_id: -1, statut: 208 });
  const lien = cpe.one('personne_lien', { personne_id: lea!.id })!;
  cpe.save('personne_lien', { personne_id: tom!.id, personne_liee_id: lien.personne_liee_id, type: 1 });
  const address = `/api/personne/supprimerContact?contactId=${lien.personne_liee_id}&enfantId=${lea!.id}`;
  assert.equal(await direction.get(address), true);
  const left = cpe.all('personne_lien', { personne_liee_id: lien.personne_liee_id });
  assert.ok(left.some(({ personne_id }) => personne_id === tom!.id));
  assert.ok(!left.some(({ personne_id }) => personne_id === lea!.id));
  assert.equal(await direction.get(address), true);
});

test('who is no contact any more answers for no agreement that goes on', async () => {
  const direction = await signIn('direction');
  const personne_id = cpe.save('personne', { personne_type_id: -1, statut: 208 }).id!;
  const [first, second] = ['première', 'seconde'].map((prenom) => {
    const { id } = cpe.save('personne', { prenom, personne_type_id: 1, statut: 208 });
    cpe.save('personne_lien', { personne_id, personne_liee_id: id, type: -106 });
    return id!;
  });
  const [over, current] = [day(-1), null].map((date_fin) =>
    cpe.save('contrat', { personne_id, parent_id: first, date_debut: day(-30), date_fin }),
  );
  await direction.get(`/api/personne/supprimerContact?contactId=${first}&enfantId=${personne_id}`);
  const answers = [over, current].map((contrat) => cpe.one('contrat', { id: contrat!.id })!.parent_id);
  assert.deepEqual(answers, [first, second]);
});

test('a contact opens doors for as long as she may fetch a child who is there; then her badge is free', async () => {
  const monique = cpe.one('personne', { prenom: 'Monique', nom: 'Tremblay' })!;
  const { code } = cpe.one('puce', { id: monique.puce_id })!;
  const modeles = cpe.all('horaire_installation_puce', { puce_id: monique.puce_id });
  const { tableau_id } = modeles.map(({ horaire_installation_id }) =>
    cpe.one('horaire_installation', { id: horaire_installation_id })!,
  )[0]!;
  const opens = () =>
    [0, 1, 2, 3, 4, 5, 6].some((offset) =>
      presenter(cpe, tableau_id!, code!, day(offset).replace('00:00:00', '08:00:00')),
    );
  assert.equal(opens(), true);
  const direction = await signIn('direction');
  const liens = cpe.all('personne_lien', { personne_liee_id: monique.id });
  for (const [aut_venir_chercher, expected] of [
    [false, false],
    [null, true],
  ] as const) {
    for (const { id } of liens) cpe.save('personne_lien', { id, aut_venir_chercher });
    assert.equal(opens(), expected);
  }
  for (const { personne_id } of liens) {
    await direction.get(`/api/personne/supprimerContact?contactId=${monique.id}&enfantId=${personne_id}`);
  }
  assert.equal(opens(), false);
  const free = await direction.get<{ name: string }[]>('/api/puce/puce?typePuce=2');
  assert.ok(free.some(({ name }) => name === code));
  for (const lien of liens) cpe.save('personne_lien', lien);
  cpe.save('personne', monique);
  for (const modele of modeles) cpe.save('horaire_installation_puce', modele);
});

test('whoever records a departure sees which contacts may fetch the child', async () => {
  const direction = await signIn('direction');
  const { id: bc } = cpe.all('bc_switch')[0]!;
  cpe.atomic(() => {
    cpe.save('personne', { id: 'gardée', personne_type_id: -1, statut: 208 });
    for (const [id, aut_venir_chercher, autorisation_enfant] of [
      ['mère', true, 0],
      ['père', false, 1],
    ] as const) {
      cpe.save('personne', { id, personne_type_id: 1, statut: 208, autorisation_enfant });
      cpe.save('personne_lien', { personne_id: 'gardée', personne_liee_id: id, aut_venir_chercher });
    }
  });
  const may = async () => {
    const rows = await direction.get<{ id: string; aut_venir_chercher: boolean }[]>(
      `/breeze/Breeze/v_personne_lien?$filter=${encodeURIComponent("personne_id eq 'gardée'")}`,
    );
    return rows.filter((row) => row.aut_venir_chercher).map(({ id }) => id);
  };
  assert.deepEqual(await may(), ['mère']);
  cpe.save('bc_switch', { id: bc, old_contact_system: 1 });
  assert.deepEqual(await may(), ['père']);
  cpe.save('bc_switch', { id: bc, old_contact_system: 0 });
});

test('a badge is one person’s, and an exchanged one opens the same doors', async () => {
  const direction = await signIn('direction');
  const [first, second] = await direction.get<{ id: number }[]>('/api/puce/puce?typePuce=2');
  const [modele] = await direction.get<{ HoraireInstallationId: number }[]>('/api/puce/puceParentDefaut');
  const [mere, pere] = cpe.all('personne', { personne_type_id: 1, puce_id: null });
  const set = (personneId: string, puceId: number) =>
    direction.get(
      `/api/puce/setPuceParent?personneId=${personneId}&puceId=${puceId}&horaireInstallationId=${modele!.HoraireInstallationId}`,
    );
  await set(mere!.id!, first!.id);
  await assert.rejects(set(pere!.id!, first!.id), { status: 400 });
  await direction.get(
    `/api/puce/echangePuce?personneId=${mere!.id}&oldPuceId=${first!.id}&newPuceId=${second!.id}`,
  );
  const doors = (id: number) =>
    direction.get<{ IsLundi: boolean }[]>(`/api/puce/getListeModeleAccesActif?puceId=${id}`);
  assert.deepEqual([(await doors(first!.id)).length, (await doors(second!.id))[0]!.IsLundi], [0, true]);
  const [parent, provider] = [await signIn('parent'), await signIn('rsg')];
  for (const user of [parent, provider]) {
    await assert.rejects(user.get(`/api/puce/getListeModeleAccesActif?puceId=${first!.id}`), { status: 400 });
  }
  const own = cpe.one('personne', { prenom: 'Monique', nom: 'Tremblay' })!;
  const seen = await parent.get<object[]>(`/api/puce/getListeModeleAccesActif?puceId=${own.puce_id}`);
  assert.ok(seen.length > 0);
  await direction.get(`/api/puce/removePuceParent?personneId=${mere!.id}`);
  assert.deepEqual([await doors(second!.id), cpe.one('personne', { id: mere!.id })!.puce_id], [[], null]);
});

test('a file that is saved with the badge of somebody who comes is refused; that of a child who has left is free', async () => {
  const direction = await signIn('direction');
  const [ours, theirs] = [{ statut: 208 }, { statut: 220 }].map(({ statut }) => {
    const { id: puce_id } = cpe.save('puce', { code: `88000${statut}`, type_puce: 1 });
    return cpe.save('personne', { nom: 'Roy', personne_type_id: -1, statut, puce_id });
  });
  const { id } = cpe.save('personne', { nom: 'Roy', personne_type_id: -1, statut: 208 });
  const take = (puce_id: number | null) => direction.save(['personne', 'Modified', { id, puce_id }]);
  await assert.rejects(take(ours!.puce_id), { status: 403 });
  await take(theirs!.puce_id);
  const holders = (puce_id: number | null) => cpe.all('personne', { puce_id }).map((one) => one.id);
  assert.deepEqual([holders(ours!.puce_id), holders(theirs!.puce_id)], [[ours!.id], [id]]);
});

test('who has attendance or hours of work is archived, not deleted', async () => {
  const direction = await signIn('direction');
  const remove = (id: string | null) => direction.save(['personne', 'Deleted', { id }]);
  for (const type of ['presence_debuts', 'presence_histo', 'presence_ft'] as const) {
    const { id } = cpe.save('personne', { nom: 'Roy', personne_type_id: 2, statut: 208 });
    const row = cpe.save(type, { personne_id: id });
    await assert.rejects(remove(id), { status: 403 }, type);
    cpe.remove(type, { id: row.id });
    await remove(id);
    assert.equal(cpe.one('personne', { id }), undefined);
  }
});

test('a printed file names the last day of a drug, and no drug whose last day is over', () => {
  const enfant = cpe.save('personne', { personne_type_id: -1 });
  const { id: enfant_document_id } = cpe.save('enfant_document', {
    personne_id: enfant.id,
    enfant_document_type_id: typeDocument.medicament,
  });
  const signed = { enfant_document_id, signature: 'data:,', autorisation_debut: day(-9) };
  for (const [medicament_description, autorisation_fin] of [
    ['Amoxicilline', day()],
    ['Cétirizine', day(-1)],
    ['Salbutamol', null],
  ] as const)
    cpe.save('enfant_document_autorisation_medicament', {
      ...signed,
      medicament_description,
      autorisation_fin,
      instructions: 'Le midi',
    });
  assert.deepEqual(medicamentsDe(cpe, enfant), [
    ['Amoxicilline', `Le midi\nJusqu'au ${day().slice(0, 10)}`],
    ['Salbutamol', 'Le midi'],
  ]);
});

test('a drug that was allowed until a child left is not allowed again when she is back', () => {
  const allowed = (change: Partial<Row<'personne'>>, before: Partial<Row<'personne'>> = {}) => {
    const stay = { date_embauche: day(-400), date_depart: day(-50), statut: etat.actif };
    const { id } = cpe.save('personne', { personne_type_id: -1, ...stay, ...before });
    const { id: enfant_document_id } = cpe.save('enfant_document', {
      personne_id: id,
      enfant_document_type_id: typeDocument.medicament,
    });
    for (const [medicament_description, debut] of [
      ['ancien', -100],
      ['nouveau', -3],
    ] as const)
      cpe.save('enfant_document_autorisation_medicament', {
        ...{ enfant_document_id, medicament_description, signature: 'data:,' },
        ...{ autorisation_debut: day(debut), autorisation_fin_frequentation: true },
      });
    cpe.save('personne', { id, ...change });
    return medicamentsDe(cpe, cpe.one('personne', { id })!).map(([name]) => name);
  };
  const back = { date_embauche: day(-5) };
  assert.deepEqual(allowed({ ...back, date_depart: null }), ['nouveau']);
  assert.deepEqual(allowed({ date_depart: day(60) }, back), ['nouveau']);
  assert.deepEqual(allowed({ statut: etat.actif, date_depart: null }, { statut: etat.archive }), ['nouveau']);
  // The departure was a mistake.
  assert.deepEqual(allowed({ date_depart: null }), ['ancien', 'nouveau']);
});
