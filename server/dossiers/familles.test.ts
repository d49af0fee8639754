import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { accountsOf } from '../accounts/accounts.ts';
import { hashPassword } from '../accounts/passwords.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import type { Visitor } from '../visitor.ts';

const { cpe } = backend.databases;
const lien = { pere: -107, soeur: -109, tante: -113, autre: -117 } as const;
const password = await hashPassword('demo');

/** Somebody with an account of her own, tied to children in these ways. */
async function person(
  prenom: string,
  ties: Partial<Record<string, number>>,
  more: Partial<Row<'personne'>> = {},
): Promise<Visitor> {
  const usager = `${prenom}@demo.example`;
  cpe.save('personne', {
    id: prenom,
    prenom,
    nom: 'Essai',
    usager,
    personne_type_id: 1,
    statut: 208,
    ...more,
  });
  for (const [personne_id, type] of Object.entries(ties))
    cpe.save('personne_lien', { personne_id, personne_liee_id: prenom, type, aut_venir_chercher: true });
  accountsOf(backend.common).save(usager, { password, active: 1 });
  return signIn(prenom);
}

/** A child with something in every part of her file. */
function child(prenom: string): void {
  cpe.save('personne', {
    id: prenom,
    prenom,
    nom: 'Essai',
    personne_type_id: -1,
    statut: 208,
    adresse: `1, rue de ${prenom}`,
    date_naissance: day(-900),
  });
  const about = { personne_id: prenom };
  cpe.save('enfant', { ...about, id: 1, note: 'Les parents se disputent à la porte.' });
  cpe.save('allergie_personne', { ...about, allergie_id: 1 });
  cpe.save('presence_histo', { ...about, start_time: day(-1), statut: 0 });
  cpe.save('documents', { ...about, id: `photo de ${prenom}`, categorie_id: 1, file: 'AAAA' });
  cpe.save('documents', { ...about, id: `bulletin de ${prenom}`, categorie_id: -100, file: 'AAAA' });
  cpe.save('enfant_document', { ...about, enfant_document_type_id: 5, date: day() });
}

const ask = <T extends TypeName>(who: Visitor, type: T) => who.get<Row<T>[]>(`/breeze/Breeze/${type}`);
const files = [
  ...(['enfant', 'allergie_personne', 'presence_histo', 'enfant_document', 'journal'] as const),
  ...(['contrat', 'horaire', 'presence_debuts', 'enfant_modif'] as const),
];
/** Whose files somebody reads, by whatever type. */
async function filesOf(who: Visitor): Promise<string[]> {
  const rows = await Promise.all(files.map((type) => ask(who, type)));
  return [...new Set(rows.flat().flatMap((row) => (row as { personne_id: string }).personne_id))].sort();
}

child('Alice');
child('Béatrice');
cpe.save('personne_lien', { personne_id: 'Alice', personne_liee_id: 'Béatrice', type: lien.soeur });

test('who may pick a child up reads nothing of her', async () => {
  const voisin = await person('voisin', { Alice: lien.autre });
  assert.deepEqual(await filesOf(voisin), []);
  assert.deepEqual(
    (await ask(voisin, 'personne')).map(({ id }) => id),
    ['voisin'],
  );
  assert.deepEqual(await ask(voisin, 'personne_lien'), []);
  for (const call of [
    'Photo/getPhotoPerson?id=Alice',
    `Document/getDocument?id=${encodeURIComponent('photo de Alice')}`,
    'presence/parents?enfantId=Alice',
    `horaires/enfants?personneId=Alice&dateDebut=${day()}&dateFin=${day()}`,
  ])
    await assert.rejects(voisin.get(`/api/${call}`), { status: 400 }, call);
  assert.deepEqual(await voisin.get('/api/Document/getPhotos?personneIds=Alice'), []);
  assert.deepEqual(await voisin.get('/api/Account/Installations'), []);
});

test("a father reads his daughter's file; of her sister in another house he knows who she is", async () => {
  const pere = await person('pere', { Alice: lien.pere });
  assert.deepEqual(await filesOf(pere), ['Alice']);
  const persons = new Map((await ask(pere, 'personne')).map((row) => [row.id, row]));
  assert.equal(persons.get('Béatrice')!.prenom, 'Béatrice');
  assert.equal(persons.get('Béatrice')!.date_naissance, null);
  assert.equal(persons.get('Alice')!.date_naissance, day(-900));
  const documents = (await ask(pere, 'documents')).map(({ id }) => id).sort();
  assert.deepEqual(documents, ['bulletin de Alice', 'photo de Alice', 'photo de Béatrice']);
  const other = `/api/Document/getDocument?id=${encodeURIComponent('bulletin de Béatrice')}`;
  await assert.rejects(pere.get(other), { status: 400 });
  const listed = await pere.post<{ persons: { id: string }[] }>('/api/enfant/get', {
    archiveYear: new Date().getFullYear(),
    currentYear: true,
  });
  assert.deepEqual(
    listed.persons.map(({ id }) => id),
    ['Alice'],
  );
});

test('an aunt who works here shows a parent how to reach her, not her file', async () => {
  const mere = await person('mere', { Alice: -106 });
  const { id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  cpe.save('personne', { id, email_work: 'educatrice@cpe.example', certificat_medical: 1 });
  cpe.save('personne_lien', { personne_id: 'Alice', personne_liee_id: id, type: lien.tante });
  assert.deepEqual(await filesOf(mere), ['Alice']);
  const tante = (await ask(mere, 'personne')).find((row) => row.id === id)!;
  assert.ok(tante.telephone3);
  for (const field of ['email_work', 'certificat_medical', 'date_embauche', 'import_key'] as const)
    assert.equal(tante[field], null, field);
});

test('what the staff notes about a child, and a journal that was not sent, stay with the staff', async () => {
  const parent = await person('parente', { Alice: 1 });
  const [draft, sent] = [0, 1].map((fait) => cpe.save('journal', { personne_id: 'Alice', fait, note: 'x' }));
  assert.deepEqual(
    (await ask(parent, 'journal')).map(({ id }) => id),
    [sent!.id],
  );
  cpe.save('journal', { id: draft!.id, fait: 1 });
  assert.equal((await ask(parent, 'journal')).length, 2);
  assert.deepEqual(
    (await ask(parent, 'enfant')).map(({ note }) => note),
    [null],
  );
  cpe.save('presence_depart_personne', {
    personne_id: 'Alice',
    pickup_time: day(),
    note: 'Il sentait l’alcool.',
  });
  assert.deepEqual(
    (await ask(parent, 'presence_depart_personne')).map(({ note }) => note),
    [null],
  );
  const [known] = await ask(await signIn('direction'), 'enfant').then((rows) =>
    rows.filter(({ personne_id }) => personne_id === 'Alice'),
  );
  assert.match(known!.note!, /disputent/);

  // Nor does the answer to a save tell it.
  cpe.save('personne', { id: 'parente', note: 'Retards de paiement' });
  const answer = await parent.save(['personne', 'Modified', { id: 'parente', couleur_photo: '#FF000000' }]);
  assert.match(JSON.stringify(answer), /FF000000/);
  assert.doesNotMatch(JSON.stringify(answer), /paiement/);
});

test('whose file is closed, or whose address was a mistake, reads nothing more where she is signed in', async () => {
  const direction = await signIn('direction');
  for (const change of [{ statut: 220 }, { statut: 209 }, { usager: 'autre@demo.example' }]) {
    const id = `employee${Object.values(change)[0]}`;
    const employee = await person(id, {}, { personne_type_id: 2 });
    await employee.post('/api/chat/activate');
    const user = await employee.get<string>('/api/chat/activated');
    const signature = await employee.get<string>('/api/chat/signature');
    const inbox = () => employee.post('/api/chatService/conversations', { user, signature });
    assert.ok((await ask(employee, 'personne')).length > 20);
    await inbox();
    await direction.save(['personne', 'Modified', { id, ...change }]);
    await assert.rejects(ask(employee, 'personne'), { status: 401 });
    await assert.rejects(employee.get('/api/chat/activated'), { status: 401 });
    await assert.rejects(inbox(), { status: 403 });
  }
});

test("who writes somebody's address into her own file signs her out nowhere", async () => {
  const educatrice = await signIn('educatrice');
  const bureau = await signIn('bureau');
  const { id } = backend.databases.bureau.one('personne', { usager: 'bureau@demo.example' })!;
  const change = bureau.save(['personne', 'Modified', { id, email_work: 'educatrice@demo.example' }]);
  await assert.rejects(change, { Message: /dans un autre service de garde/ });
  assert.ok((await ask(educatrice, 'personne')).length);
});

test('a file that is deleted, or a role that is taken back, opens nothing more where she is signed in', async () => {
  const direction = await signIn('direction');
  const id = 'cuisiniere';
  const cook = await person(id, {}, { personne_type_id: 2 });
  const change = () =>
    cook.save(['allergie_personne', 'Added', { id: -1, personne_id: 'Alice', allergie_id: 2 }]);
  const role = cpe.save('role_personne', { role_id: 8, personne_id: id });
  await change();
  cpe.remove('role_personne', role);
  await assert.rejects(change(), { status: 403 });
  await direction.save(['personne', 'Deleted', { id }]);
  await assert.rejects(ask(cook, 'personne'), { status: 401 });
});

test('while a survey runs, a parent takes back her code, not the holiday nor the note of the staff', async () => {
  const parent = await person('maman', { Alice: -106 });
  const dates = { debut_inscription: day(-1), fin_inscription: day(1), dateDebut: day(5), dateFin: day(9) };
  cpe.save('horaire_sondage', { type: 2, ...dates });
  const jour = (date: number, horairecode_id: number, description: string | null = null) =>
    cpe.save('horaire', {
      personne_id: 'Alice',
      type: 0,
      start_time: day(date),
      horairecode_id,
      description,
    });
  const ferie = jour(6, codeJour.ferie);
  const note = jour(7, codeJour.vacances, 'Vaccin');
  const code = jour(8, codeJour.vacances);
  for (const { id } of [ferie, note])
    await assert.rejects(parent.save(['horaire', 'Deleted', { id }]), { status: 403 });
  await parent.save(['horaire', 'Deleted', { id: code.id }]);
  await parent.save(['horaire', 'Modified', { id: note.id, horairecode_id: codeJour.presence }]);
  await parent.save(['horaire', 'Modified', { id: ferie.id, note_employe: 'Bon congé!' }]);
  const rows = cpe.all('horaire', { id: [ferie.id, note.id, code.id] });
  assert.deepEqual(
    rows.map((row) => [row.horairecode_id, row.description, row.note_employe]),
    [
      [codeJour.ferie, null, 'Bon congé!'],
      [codeJour.presence, 'Vaccin', null],
    ],
  );
});

test('a survey takes answers while it is open, and says why not, and nobody signs the history for another', async () => {
  const parent = await person('papa', { Alice: lien.pere });
  const add = (type: TypeName, row: object) =>
    parent.save([type, 'Added', { id: -1, personne_id: 'Alice', ...row }]);
  const survey = (fin_inscription: string, debut_inscription = day(-9)) =>
    cpe.save('horaire_sondage', { type: 2, debut_inscription, fin_inscription }).id;
  const answer = { parent_id: 'papa', date_reponse: day() };
  await add('horaire_sondage_reponse', { ...answer, horaire_sondage_id: survey(day()) });
  for (const [closed, why] of [
    [survey(day(-1)), /est terminé/],
    [survey(day(9), day(2)), /à partir du/],
  ] as const) {
    const refused = add('horaire_sondage_reponse', { ...answer, horaire_sondage_id: closed });
    await assert.rejects(refused, (error) => why.test(JSON.stringify(error)));
  }
  await add('enfant_modif', { usager: 'papa@demo.example', modifications: 'x' });
  const forged = add('enfant_modif', { usager: 'direction@demo.example', modifications: 'x' });
  await assert.rejects(forged, { status: 403 });
});

test("a father reads the number of nobody's badge, and at an office where no provider lives", async () => {
  const puce_id = cpe.save('puce', { code: '04A2', type_puce: 2 }).id;
  await person('porteuse', { Alice: -106 }, { puce_id });
  const pere = await person('autrepere', { Alice: lien.pere });
  const [badge] = await pere.get<{ id: number; name: string | null }[]>(
    '/api/puce/getPuceEnfant?personne_id=porteuse',
  );
  assert.deepEqual([badge!.id, badge!.name], [puce_id, null]);

  const { bureau } = backend.databases;
  const enfant = bureau.one('personne', { personne_type_id: -1 })!.id;
  const usager = 'parent.bureau@demo.example';
  const mere = bureau.save('personne', { nom: 'Essai', usager, personne_type_id: 1, statut: 208 }).id;
  bureau.save('personne_lien', { personne_id: enfant, personne_liee_id: mere, type: -106 });
  accountsOf(backend.common).save(usager, { password, active: 1 });
  const homes = await ask(await signIn('parent.bureau'), 'milieu_familial');
  assert.ok(homes.length && homes.every(({ nom, adresse, ville }) => nom && !adresse && !ville));
  for (const account of ['bureau', 'rsg'])
    assert.ok(
      (await ask(await signIn(account), 'milieu_familial')).every(({ adresse }) => adresse),
      account,
    );
});
