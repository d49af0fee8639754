/*
 * Saves and reads as signed-in visitors against the demo databases, and checks what their roles
 * let them write and see. The setup puts rows straight into the database, past the rules under
 * test, and the tests share them. First comes a table of saves that must be refused and change
 * nothing, then one of saves that must pass and do change the shared rows. The later tests hire a
 * person with just the roles in question where a rule depends on a role. Order therefore matters:
 * a test finds what the ones above it have left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour, droit } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { day } from '../time.ts';
import { backend, hire, signIn } from '../testing.ts';
import type { SavedRow, Visitor } from '../visitor.ts';

const db = backend.databases.cpe;
const parent = await signIn('parent');
const educatrice = await signIn('educatrice');
const direction = await signIn('direction');
const idOf = (account: string) => db.one('personne', { usager: `${account}@demo.example` })!.id!;
const me = idOf('educatrice');
const director = idOf('direction');
// Not every educator corrects hours.
db.remove('role_personne', { personne_id: me, role_id: droit.heuresEnfants });
const mother = idOf('parent');
/**
 * In `personne_lien`, `personne_id` is the person whose file it is and `personne_liee_id` the one
 * tied to it, so the mother is looked up on the second side to find her child.
 */
const child = db.one('personne_lien', { personne_liee_id: mother })!.personne_id!;

const punch = db.save('presence_debuts', { personne_id: child, date: day(), debut: day() });
const record = db.save('presence_histo', { personne_id: child, start_time: day(-3), statut: 0 });
const diary = db.save('journal', { personne_id: child, note: 'Belle journée' });
const agreement = db.one('contrat', { personne_id: child })!;
const form = db.one('enfant_document', { personne_id: child })!;
/**
 * Stored with its signature, because the refused change from 80 mg to 500 mg is about a dose that
 * somebody has already signed for.
 */
const drug = db.save('enfant_document_autorisation_medicament', {
  ...{ enfant_document_id: form.id, instructions: '80 mg', signature: 'data:image/png;base64,AAAA' },
});
const links = db.all('personne_lien', { personne_id: child });
const father = links.find(({ personne_liee_id }) => personne_liee_id !== mother)!;
/**
 * Her own request, still undecided: she may not set `statut` to 2 herself, while the director does
 * just that in the table of accepted saves.
 */
const leave = db.save('demande_employe', { personne_id: me, statut: 0, etat: 1, date: day() });
const question = db.save('demande_employe_conversation', { demande_employe_id: leave.id, message: 'Le 4?' });
const badge = db.one('educatrice_puce', { personne_id: director })!;
const freeBadge = db.save('puce', { code: '990001' });
const ownBadge = db.one('educatrice_puce', { personne_id: me })!;
const seniority = db.save('educatrice_anciennete', { personne_id: me, cumul: 10 });
const { id: payroll } = db.one('liste_rappel_param', {})!;
const usager = 'educatrice@demo.example';
/**
 * The director's whole row with the educator's account in it. Deleted and added under the same id
 * in one save, it would let her sign in as the director, though neither row looks like a change of
 * `usager`.
 */
const directorAgain = { ...db.one('personne', { id: director }), usager };

/** Her other child's file is open. */
const sibling = db.one('personne', { personne_type_id: -1, nom: 'Simard' })!.id!;
db.save('personne', { id: sibling, import_key: '4711-19' });
db.save('personne_lien', { personne_id: sibling, personne_liee_id: mother, type: -106 });
// This tie makes the sister's file a possible way to the child's. The educator may add contacts to
// the sister's file, yet must neither rename the child through it nor make the child one of those
// contacts.
db.save('personne_lien', { personne_id: sibling, personne_liee_id: child, type: -109 });
/**
 * Not stored here, only sent with saves. The refused cases can all use the id `tante` because none
 * of them may leave her behind; the accepted case is the one that really adds her.
 */
const aunt = {
  id: 'tante',
  nom: 'Roy',
  prenom: 'Lise',
  personne_type_id: 1,
  statut: 208,
  telephone3: '418 555-0101',
};
/**
 * Lacks `personne_id` on purpose: each case adds the file that the contact goes into, and that
 * choice decides whether the educator is refused (the child) or not (the sister).
 */
const tie = { id: -1, personne_liee_id: aunt.id, type: -113, aut_venir_chercher: true };

/**
 * A day ahead that already has a code. The parent may not delete it, but may add `note_employe` to
 * it, so the same row serves a refused and an accepted case.
 */
const planned = db.save('horaire', { personne_id: child, start_time: day(12), horairecode_id: 242 });

const names = new Map([
  [parent, 'a parent'],
  [direction, 'the director'],
]);

// An entry holds the visitor, the end of the test title and then the rows of one single save.
// Cases with two rows must stay together: a new contact is a person and a tie, and the server has
// to judge them as a whole.
for (const [who, what, ...changes] of [
  [
    educatrice,
    'becomes director',
    ['personne', 'Deleted', { id: director }],
    ['personne', 'Added', directorAgain],
  ],
  [educatrice, 'signs in as a colleague', ['personne', 'Modified', { id: director, email_work: usager }]],
  [educatrice, 'archives the director', ['personne', 'Modified', { id: director, statut: 220 }]],
  [educatrice, 'accepts her own leave', ['demande_employe', 'Modified', { id: leave.id, statut: 2 }]],
  [
    educatrice,
    'answers her own request in the name of the managers',
    ['demande_employe_conversation', 'Added', { id: -1, demande_employe_id: leave.id, type: 1 }],
  ],
  [
    educatrice,
    'asks for leave that is accepted',
    ['demande_employe', 'Added', { id: -1, personne_id: me, statut: 2 }],
  ],
  [educatrice, 'changes payroll settings', ['liste_rappel_param', 'Modified', { id: payroll, pay_week: 1 }]],
  [
    educatrice,
    'changes her seniority',
    ['educatrice_anciennete', 'Modified', { id: seniority.id, cumul: 9999 }],
  ],
  [
    educatrice,
    "takes the director's badge",
    ['educatrice_puce', 'Modified', { id: ownBadge.id, puce_id: badge.puce_id }],
  ],
  [educatrice, 'takes it in her file', ['personne', 'Modified', { id: me, puce_id: badge.puce_id }]],
  [
    educatrice,
    'writes an attendance code for tomorrow',
    [
      'presence_histo',
      'Added',
      { id: -1, personne_id: child, start_time: day(1), statut: 2, horairecode_id: codeJour.maladie },
    ],
  ],
  [educatrice, 'signs for a parent', ['enfant_document', 'Modified', { id: form.id, signature: 'x' }]],
  [direction, 'signs for a parent', ['enfant_document', 'Modified', { id: form.id, signature: 'x' }]],
  [
    direction,
    'changes the dose that a parent has signed for',
    ['enfant_document_autorisation_medicament', 'Modified', { id: drug.id, instructions: '500 mg' }],
  ],
  [
    direction,
    'rewrites what an employee has asked',
    ['demande_employe_conversation', 'Modified', { id: question.id, message: 'Le 5?' }],
  ],
  [educatrice, 'corrects an arrival', ['presence_debuts', 'Modified', { id: punch.id, debut: day(-1) }]],
  [
    educatrice,
    'adds a contact to a file',
    ['personne', 'Added', aunt],
    ['personne_lien', 'Added', { ...tie, personne_id: child }],
  ],
  [
    educatrice,
    'makes a child of a closed file a contact of an open one',
    ['personne_lien', 'Added', { ...tie, personne_id: sibling, personne_liee_id: child }],
  ],
  [
    educatrice,
    'renames a child by way of her sister',
    ['personne', 'Modified', { id: child, prenom: 'Autre' }],
  ],
  [
    parent,
    'adds a contact to an open file',
    ['personne', 'Added', aunt],
    ['personne_lien', 'Added', { ...tie, personne_id: sibling }],
  ],
  [
    educatrice,
    'makes a colleague by way of an open file',
    ['personne', 'Added', { ...aunt, personne_type_id: 2 }],
    ['personne_lien', 'Added', { ...tie, personne_id: sibling }],
  ],
  [parent, 'changes an arrival', ['presence_debuts', 'Modified', { id: punch.id, debut: day(-1) }]],
  [parent, 'changes a day of attendance', ['presence_histo', 'Deleted', { id: record.id }]],
  [parent, 'writes the diary', ['journal', 'Modified', { id: diary.id, note: 'x' }]],
  [parent, 'ends the agreement', ['contrat', 'Modified', { id: agreement.id, date_fin: day() }]],
  [parent, 'archives her child', ['personne', 'Modified', { id: child, statut: 220 }]],
  [parent, 'removes the other parent', ['personne_lien', 'Deleted', { id: father.id }]],
  [
    parent,
    'forbids him to pick up',
    ['personne_lien', 'Modified', { id: father.id, aut_venir_chercher: false }],
  ],
  [
    parent,
    'writes the note of the staff',
    ['horaire', 'Added', { id: -1, personne_id: child, description: 'x' }],
  ],
  [
    parent,
    'gives her child the place of another',
    ['horaire', 'Added', { id: -1, personne_id: child, start_time: day(10), horairecode_id: 245 }],
  ],
  [parent, "removes the staff's code of a day", ['horaire', 'Deleted', { id: planned.id }]],
  [
    parent,
    'changes a day that is over',
    ['horaire', 'Added', { id: -1, personne_id: child, start_time: day(-2) }],
  ],
] as const satisfies readonly (readonly [Visitor, string, ...SavedRow[]])[]) {
  test(`${names.get(who) ?? 'an educator'} is refused: ${what}`, async () => {
    // Reads the stored rows by the ids that the save names. For the aunt the list is empty before
    // and must still be empty afterwards, so a refused tie may not leave its person in the
    // database.
    const rows = () => changes.map(([type, , { id }]) => db.all(type, { id } as never));
    const before = rows();
    await assert.rejects(who.save(...changes), { status: 403 });
    // The status alone would also fit a save that wrote its first row and was refused at the
    // second; comparing the rows shows that nothing of it was kept.
    assert.deepEqual(rows(), before);
  });
}

// The counterpart to the refusals: the rules must not stop daily work. These saves stay in the
// database, such as the accepted leave and the badge given to the educator. In the request for
// leave, the date and the message name their parent by its temporary key -1, which the server has
// to replace in all three rows.
for (const [who, what, ...changes] of [
  [
    educatrice,
    'records an arrival',
    ['presence_debuts', 'Added', { id: -1, personne_id: child, date: day() }],
  ],
  [
    educatrice,
    'adds a contact to an open file',
    ['personne', 'Added', aunt],
    ['personne_lien', 'Added', { ...tie, personne_id: sibling }],
  ],
  [educatrice, 'writes the diary', ['journal', 'Modified', { id: diary.id, note: 'Bonne sieste' }]],
  [
    educatrice,
    'asks for leave',
    ['demande_employe', 'Added', { id: -1, personne_id: me, statut: 0, etat: 1, raison: 'Rendez-vous' }],
    ['demande_employe_date', 'Added', { demande_employe_id: -1, date: day(30) }],
    ['demande_employe_conversation', 'Added', { id: -1, demande_employe_id: -1, message: 'Bonjour' }],
  ],
  [
    educatrice,
    'chooses how her screens look',
    ['user_option', 'Modified', { id: me, presence_cadre_couleur: 0 }],
  ],
  [
    parent,
    'announces an absence',
    [
      'horaire',
      'Added',
      {
        id: -1,
        personne_id: child,
        start_time: day(9),
        mf_id: 'g',
        installation_id: 1,
        note_employe: 'Grippe',
      },
    ],
  ],
  [
    parent,
    'adds a note to a planned day',
    ['horaire', 'Modified', { id: planned.id, note_employe: 'Merci' }],
  ],
  [direction, 'accepts a leave', ['demande_employe', 'Modified', { id: leave.id, statut: 2 }]],
  [direction, 'gives a badge', ['personne', 'Modified', { id: me, puce_id: freeBadge.id }]],
] as const satisfies readonly (readonly [Visitor, string, ...SavedRow[]])[]) {
  test(`goes on working: ${what}`, async () => {
    // Nothing to compare here: a refused save rejects, and that fails the test.
    await who.save(...changes);
  });
}

const read = <T extends TypeName>(who: Visitor, query: string) =>
  who.get<Row<T>[]>(`/breeze/Breeze/${query}`);

test('nobody reads what is not for her, not even around a corner', async () => {
  // Far enough back that the director's query, from 401 to 399 days ago, finds this one row.
  db.save('presence_ft', { personne_id: director, start_time: day(-400), type_ft: 1, statut: 1 });
  db.save('demande_employe', { personne_id: director, raison: 'Opération', etat: 1 });
  const period = `start=${day(-401)}&end=${day(-399)}`;
  // The director reads first, to prove that the row lies in the period. Only then does the
  // educator's empty list tell something about her rights and not about the dates.
  assert.equal((await read(direction, `presence_ft?${period}`)).length, 1);
  assert.deepEqual(await read(educatrice, `presence_ft?${period}`), []);
  const leaves = await read<'demande_employe'>(educatrice, 'demande_employe');
  // The length is checked as well, since `every` is true for an empty list and would pass if she
  // could not even read her own requests.
  assert.ok(leaves.length && leaves.every(({ personne_id }) => personne_id === me));
  assert.deepEqual(await read(parent, 'puce'), []);
  db.save('personne', { id: director, note: 'Salaire' });
  for (const query of [
    'personne',
    'educatrice_installation?$expand=installation',
    'personne?$expand=milieu_familial',
  ]) {
    // Searches the whole answer as text, so the note is found at whatever depth an expanded row
    // might carry it.
    assert.ok(!JSON.stringify(await read(educatrice, query)).includes('Salaire'), query);
  }
  // Hiding the field in the answer is not enough: if the filter still compared it, the rows that
  // come back would tell what the note says.
  assert.deepEqual(await read(educatrice, "personne?$filter=note eq 'Salaire'"), []);
  const installations = await read<'installation'>(educatrice, 'installation');
  // The rows themselves stay readable; it is the one field that comes back as null.
  assert.ok(installations.length && installations.every(({ code_acces_csg }) => code_acces_csg === null));
});

// These endpoints answer a refusal with status 400, where a refused save of entities gives 403.
test('an endpoint of the staff is closed to parents, and one of a role to others', async () => {
  await assert.rejects(parent.get('/api/presence/occupation_stat'), { status: 400 });
  await assert.rejects(educatrice.get('/api/security/applications'), { status: 400 });
  const taken = educatrice.get(`/api/puce/removePuceEnfant?personne_id=${director}`);
  await assert.rejects(taken, { status: 400 }, "the director's badge");
  const shift = db.save('horaire', { start_time: day(40) });
  const given = educatrice.get(`/api/liste_rappel/remplace?horaireId=${shift.id}&personneId=${me}`);
  await assert.rejects(given, { status: 400 }, 'a shift for herself');
  assert.equal((await direction.get<string[]>('/api/security/applications')).length, 1);
});

test("who keeps the employees' files changes them, but nobody's badge, address or state, nor her own hours", async () => {
  const { employes, tousEmployes } = droit;
  // She keeps both roles after this test. What needs a plain educator has to stand above it; the
  // tests below hire somebody new.
  for (const role_id of [employes, tousEmployes]) db.save('role_personne', { personne_id: me, role_id });
  const clerk = await signIn('educatrice');
  // The accepted case `gives a badge` has left one in her file. It is emptied so that the first
  // change below starts from a file without a badge.
  db.save('personne', { id: me, puce_id: null });
  const hours = db.save('presence_ft', { personne_id: me, type_ft: 1, statut: 1, start_time: day(-30) });
  for (const [type, row] of [
    ['personne', { id: me, puce_id: badge.puce_id }],
    ['personne', { id: director, email_work: usager }],
    ['personne', { id: director, statut: 220 }],
    ['presence_ft', { id: hours.id, approuve_cpe: true }],
  ] as const)
    await assert.rejects(clerk.save([type, 'Modified', row]), { status: 403 }, JSON.stringify(row));
  // The director's row again, with a harmless field: the refusals above were for the fields, not
  // for the row.
  await clerk.save(['personne', 'Modified', { id: director, telephone1: '5145550101' }]);
});

const isRefused = { status: 403 };

test("who plans shifts touches no child's day, and reads nothing that parents wrote", async () => {
  const { visitor } = await hire([droit.listeRappel]);
  const day5 = { personne_id: child, start_time: day(5), type: 0, note_employe: 'Chez son père' };
  const { id } = db.save('horaire', day5);
  const survey = db.save('horaire_sondage', { horaire_periode_id: 1 });
  for (const [type, state, row] of [
    ['horaire', 'Deleted', { id }],
    ['horaire', 'Modified', { id, description: 'x' }],
    ['horaire', 'Added', { id: -1, personne_id: child, start_time: day(6) }],
    ['horaire_sondage', 'Deleted', { id: survey.id }],
  ] as const)
    await assert.rejects(visitor.save([type, state, row]), isRefused, `${type} ${state}`);
  assert.deepEqual(await read(visitor, `horaire?$filter=id eq ${id}`), []);
  const dates = `dateDebut=${day(5)}&dateFin=${day(5)}`;
  await assert.rejects(visitor.get(`/api/horaires/horaires?personneId=${child}&${dates}`), { status: 400 });
  const batch = db.save('batch', {});
  // A batch names its shifts by `int_value`, so here the child's day is handed over by number,
  // without a save of the row itself.
  db.save('batch_detail', { batch_id: batch.id, int_value: id });
  await visitor.get(`/api/horaires/update_batch?batchId=${batch.id}&delete=true&vider=`);
  // The call above does not reject, so only the row that is still there shows that the child's day
  // was passed over.
  assert.ok(db.one('horaire', { id }));

  const shift = db.save('horaire', { start_time: day(5), type: 0 });
  db.save('batch_detail', { batch_id: batch.id, int_value: shift.id });
  // The shift belongs to nobody and is hers to plan, but giving it to the child would turn it into
  // a child's day by the back door.
  const give = visitor.get(
    `/api/horaires/update_batch?batchId=${batch.id}&updatePersonne=true&personneId=${child}&vider=`,
  );
  await assert.rejects(give, { status: 400 });

  // Shifts are hers, also those that nobody has yet.
  await visitor.save(['horaire', 'Added', { id: -1, start_time: day(6), type: 0 }]);
  // Same type and same date as the row refused above for the child; only the person differs, and
  // that decides.
  await visitor.save(['horaire', 'Added', { id: -1, personne_id: me, start_time: day(6), type: 0 }]);
});

test('who corrects the agreements of children makes and ends none; the kitchen and the agents change no more than their screens', async () => {
  const { visitor: office } = await hire([droit.enfants]);
  await office.save(['contrat', 'Modified', { id: agreement.id, pcr: 1 }]);
  const { visitor: kitchen } = await hire([droit.allergies]);
  const { visitor: agent } = await hire([droit.visites]);
  const epipen = db.save('allergie_personne', { personne_id: child, allergie_id: 1, epipen: true });
  const { id: group } = db.one('milieu_familial', {})!;
  for (const [who, type, state, row] of [
    [office, 'contrat', 'Added', { id: -1, personne_id: child, installation_id: 1, date_debut: day() }],
    [office, 'contrat', 'Deleted', { id: agreement.id }],
    [office, 'contrat', 'Modified', { id: agreement.id, personne_id: sibling }],
    [kitchen, 'allergie_personne', 'Modified', { id: epipen.id, epipen: false }],
    [agent, 'milieu_familial', 'Modified', { id: group, statut: 220 }],
  ] as const)
    await assert.rejects(who.save([type, state, row]), isRefused, `${type} ${state}`);
  // The same row whose `statut` she could not change a moment ago: an agent may fill in this
  // field, not close the group.
  await agent.save(['milieu_familial', 'Modified', { id: group, arme_feu: 1 }]);
});

test('what is written of an employee is for who keeps all files; of a provider, for who visits her', async () => {
  db.save('personne', { id: director, note: 'Avertissement' });
  // Hires a new person per call, so roles do not add up between calls. The director's row must be
  // readable with whatever roles are given; only its note may come back as null.
  const noteFor = async (...roles: number[]) => {
    const { visitor } = await hire(roles);
    const [row] = await read<'personne'>(visitor, `personne?$filter=id eq '${director}'`);
    return row!.note;
  };
  const { listeRappel, visites, tousPresencesEmployes, bureau, gererConges, tousEmployes } = droit;
  // Five roles at once still do not show the note, and the single one on the next line does.
  assert.equal(await noteFor(listeRappel, visites, tousPresencesEmployes, bureau, gererConges), null);
  assert.equal(await noteFor(tousEmployes), 'Avertissement');

  const office = backend.databases.bureau;
  const { id } = office.one('personne', { usager: 'rsg@demo.example' })!;
  office.save('personne', { id, note: 'Chien' });
  const agent = office.one('personne', { usager: 'bureau@demo.example' })!.id!;
  // All her roles go before the one is given back; otherwise another role could be the reason that
  // she sees the note.
  office.remove('role_personne', { personne_id: agent });
  office.save('role_personne', { personne_id: agent, role_id: visites });
  const [provider] = await read<'personne'>(await signIn('bureau'), `personne?$filter=id eq '${id}'`);
  assert.equal(provider!.note, 'Chien');
});

test('in her own file nobody changes what opens something', async () => {
  const { id, visitor } = await hire([droit.employes]);
  // One save per field, so each of the three has to be refused on its own account.
  for (const change of [{ puce_id: freeBadge.id }, { personne_type_id: 3 }, { statut: 209 }])
    await assert.rejects(visitor.save(['personne', 'Modified', { id, ...change }]), isRefused);
  await visitor.save(['personne', 'Modified', { id, telephone1: '5145550102' }]);
});

test('a refusal names the roles that help, and no others', async () => {
  const { visitor } = await hire([droit.presences]);
  const arrival = { id: punch.id, debut: day(-1) };
  // The text is compared in full: it names the one role that would let her correct an arrival and
  // says who can give it.
  await assert.rejects(visitor.save(['presence_debuts', 'Modified', arrival]), {
    Message: 'Il vous faut le rôle « Modifier les heures des enfants ». La direction peut vous le donner.',
  });
  // No role would help here, so the message names none.
  await assert.rejects(visitor.save(['enfant_document', 'Modified', { id: form.id, signature: 'x' }]), {
    Message: "Réservé à l'administration.",
  });
  // Of a row that she may not add at all, it blames no field: the first one holds the key of a person.
  await assert.rejects(
    visitor.save(['journal', 'Added', { id: -1, personne_id: child, humeur: 4 }]),
    ({ EntityErrors: [error] }: { EntityErrors: { PropertyName: string | null }[] }) =>
      error!.PropertyName === null,
  );
  // Nor does it promise a parent to who keeps the employees' files.
  for (const [id, Message] of [
    [mother, "Réservé à l'administration."],
    [director, /« Dossiers de tous les employés »/],
  ] as const)
    await assert.rejects(visitor.save(['personne', 'Deleted', { id }]), { Message });
});

test("who keeps all files closes a colleague's, but no administrator's, and opens none again", async () => {
  const { visitor } = await hire([droit.employes, droit.tousEmployes]);
  const { id } = await hire([droit.presences, droit.journal]);
  const set = (row: object) => visitor.save(['personne', 'Modified', row]);
  await set({ id, statut: 220 });
  // Works only after the save above: the colleague is closed by then, and going from 220 back to
  // 208 is what counts as opening her file again.
  await assert.rejects(set({ id, statut: 208 }), { Message: /Seule l'administration/ });
  await assert.rejects(set({ id: director, statut: 220 }), isRefused);
});

test('who plans says when a colleague can work, not whether she is on the recall list', async () => {
  const { visitor } = await hire([droit.listeRappel]);
  // The director may have no such row yet, and the two changes below need an id to work on.
  const { id } =
    db.one('educatrice', { personne_id: director }) ?? db.save('educatrice', { personne_id: director });
  await visitor.save(['educatrice', 'Modified', { id, samedi: 1 }]);
  // The same visitor and the same row as in the accepted save, so the refusal can only come from
  // the field `liste_rappel`.
  await assert.rejects(visitor.save(['educatrice', 'Modified', { id, liste_rappel: 1 }]), { status: 403 });
});
