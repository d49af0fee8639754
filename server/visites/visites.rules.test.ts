/*
 * Checks what the rules for visits let through, refuse or add when reports are read and saved.
 * Rows are prepared with `db.save`, which acts for no user and so passes the rules that protect
 * signed reports. Users then write in two ways: `save` sends changed rows, with the values read
 * before where these matter, and `/api/inspection/save` takes the SQL statements that a tablet
 * gathered without a connection. The first way rejects a change that comes too late, the second
 * leaves it out and sends a letter. Rows and letters stay from one test to the next, so counts are
 * compared with a value taken just before.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { canvas } from '../demo/figures/png.ts';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

const bureau = await signIn('bureau');
const db = backend.databases.bureau;

type Resultat = Row<'rapport_visite_resultat'>;
type Reponse = Row<'rapport_visite_resultat_detail'>;
const get = <T>(path: string) => bureau.get<T[]>(`/breeze/Breeze/${path}`);

test('the list of reports counts the active ones and those without a PDF', async () => {
  const mf_id = 'essai';
  // The zero is fixed, so this works for the days 1 to 9 only.
  const date_rapport = (day: number) => `2026-03-0${day}T10:00:00`;
  // Saving again under the same id changes the given fields alone: `b` and `c` keep date and
  // signature when they are archived below.
  const add = (id: string, row: Partial<Resultat>) =>
    db.save('rapport_visite_resultat', { id, mf_id, ...row });
  add('a', { date_rapport: date_rapport(3), archived: 1, signature: '{NO_SIGNATURE}' });
  add('b', { date_rapport: date_rapport(2), archived: 0, signature: '{NO_SIGNATURE}' });
  add('c', { date_rapport: date_rapport(1), archived: null });
  const line = async () =>
    (await get<Row<'C_rapport_visite_liste'>>('C_rapport_visite_liste')).find((row) => row.mf_id === mf_id);
  const { date, compte, rebuild } = (await line())!;
  // `b` and `c` are active, since null counts as not archived: 2. Only `b` is also signed and
  // without a PDF: 1. The date is that of `b`, the latest active report, although the archived `a`
  // is a day younger.
  assert.deepEqual([date, compte, rebuild], [date_rapport(2), 2, 1]);
  add('b', { archived: 1 });
  add('c', { archived: 1 });
  // With no active report left, the view falls back to the latest date of all and keeps the line.
  assert.equal((await line())!.compte, 0, 'the archives are still reached through it');
});

test('work without a connection takes along the reports of the chosen home daycares', async () => {
  // Has to come first: the choice is made on the rows of `offline_param_mf`, which are read right
  // after this call.
  await bureau.get('/breeze/Breeze/updateOfflineParam');
  const [chosen] = db.all('offline_param_mf');
  db.save('offline_param_mf', { id: chosen!.id, copy_local: true });
  const taken = await get<Resultat>('rapport_visite_resultat?offline=true');
  // A report without a home daycare would pass the filter too, so this also shows that the office
  // has no inspection yet.
  assert.deepEqual([...new Set(taken.map(({ mf_id }) => mf_id))], [chosen!.mf_id]);
  assert.ok(taken.every(({ archived }) => archived !== 1));
  const ids = new Set(taken.map(({ id }) => id));
  for (const type of ['rapport_visite_resultat_detail', 'rapport_visite_resultat_signature'] as const) {
    const rows = await get<Row<typeof type>>(`${type}?offline=true`);
    // `every` is true for an empty list; the length makes sure that something was taken along at
    // all.
    assert.ok(rows.length && rows.every((row) => ids.has(row.rapport_visite_resultat_id)), type);
  }
  // The list has one line per owner, and only one home daycare was chosen.
  assert.equal((await get('C_rapport_visite_liste?offline=true')).length, 1);
  assert.ok((await get('C_rapport_visite_liste')).length > 1);
  // Nobody at an office is asked which of its own sites to take along.
  const { id } = db.save('rapport_visite_resultat', { id: 'inspection', installation_id: 100 });
  // Its `mf_id` is null, so the choice of home daycares doesn't apply to it, and no site was
  // chosen that could exclude it.
  assert.ok((await get<Resultat>('rapport_visite_resultat?offline=true')).some((row) => row.id === id));
  assert.equal((await get('C_rapport_visite_liste?offline=true')).length, 2);
  // Left in place, the inspection would add an owner to the office's list for later tests.
  db.remove('rapport_visite_resultat', { id });
});

test('a visit written with one name of its home daycare carries both', () => {
  const [a, b] = db.all('milieu_familial').map(({ id }) => id!);
  const visit = () => db.one('visitemf', { id: 'v' })!.mf_id;
  // `mf_id` is not given: the rule copies it from `rsg_id`.
  db.atomic(() => db.save('visitemf', { id: 'v', rsg_id: a! }));
  assert.equal(visit(), a);
  // The row still has `a` as its `mf_id` at this point. The two names differ, so the rule writes
  // the new one over it; once they agree it writes nothing more.
  db.atomic(() => db.save('visitemf', { id: 'v', rsg_id: b! }));
  assert.equal(visit(), b);
});

test('what was signed stays as it was read, also for a colleague who still fills the report in', async () => {
  const id = 'a-signer';
  db.save('rapport_visite_resultat', { id, mf_id: 'essai', rapport_description: 'Visite' });
  const detail = { rapport_visite_resultat_id: id, detail_code: '5.1', detail_description: 'Points forts' };
  const reponse = db.save('rapport_visite_resultat_detail', { ...detail, text_value: 'Lu' });
  const answer = () => db.one('rapport_visite_resultat_detail', { id: reponse.id })!.text_value;
  // Nobody has signed yet, so this change is accepted, and it is the text that the signature then
  // covers.
  await bureau.save(['rapport_visite_resultat_detail', 'Modified', { ...reponse, text_value: 'Lu et relu' }]);
  await bureau.save(['rapport_visite_resultat', 'Modified', { id, signature: 'data:image/png;base64,A' }]);

  // The same kind of change as two steps before; the signature in between is the only difference.
  await assert.rejects(
    bureau.save(['rapport_visite_resultat_detail', 'Modified', { ...reponse, text_value: 'Autre' }]),
    { status: 403 },
  );
  // Both signatures differ from the stored one, and `unsigned` says that she opened the report
  // before it was signed.
  const signedToo = { id, signature: 'data:image/png;base64,B', signature2: 'data:image/png;base64,C' };
  const unsigned = { signature: null, signature2: null };
  // She had read another answer, and is not asked which one holds.
  const read = { id: reponse.id, text_value: 'Lu' };
  // Counted before the attempt, because a save that is refused as a whole must not leave a letter
  // about its answers behind.
  const letters = backend.outbox.all('email').length;
  await assert.rejects(
    bureau.save(
      ['rapport_visite_resultat', 'Modified', signedToo, unsigned],
      ['rapport_visite_resultat_detail', 'Modified', read, { text_value: 'Lu' }],
    ),
    { status: 403, Message: /signé entre-temps/ },
  );
  assert.equal(backend.outbox.all('email').length, letters);
  // Written without a user, so the rule for signed reports doesn't stop it; the user's deletion
  // below is stopped.
  const image = db.save('rapport_visite_resultat_signature', { rapport_visite_resultat_id: id, type: 1 });
  // Each of these would alter what was signed. Moving the answer to another report counts as well,
  // because the rule looks at the report that the row had before and at the new one.
  for (const change of [
    ['rapport_visite_resultat_detail', 'Deleted', { id: reponse.id }],
    ['rapport_visite_resultat_detail', 'Modified', { id: reponse.id, rapport_visite_resultat_id: 'autre' }],
    ['rapport_visite_resultat_signature', 'Deleted', { id: image.id }],
    ['rapport_visite_resultat', 'Modified', { id, date_visite: day(-300) }],
    ['rapport_visite_resultat', 'Deleted', { id }],
  ] as const)
    await assert.rejects(bureau.save(change), { status: 403 }, change.slice(0, 2).join());
  // Archiving is allowed on a signed report: where it is filed is no part of what was read.
  await bureau.save(['rapport_visite_resultat', 'Modified', { id, archived: 1 }]);
  assert.equal(answer(), 'Lu et relu');

  // From a tablet without a connection, with the rest of the day.
  const other = db.save('rapport_visite_resultat_detail', {
    rapport_visite_resultat_id: 'autre',
    text_value: '',
  });
  // One batch with an answer of the signed report and one of a report that nobody has signed. The
  // first must not hold up the second, so the request succeeds as a whole.
  const statements = [
    `UPDATE rapport_visite_resultat_detail SET text_value = 'Trop tard' WHERE id = '${reponse.id}';`,
    `UPDATE rapport_visite_resultat_detail SET text_value = 'À temps' WHERE id = '${other.id}';`,
  ];
  await bureau.post('/api/inspection/save', { statements });
  assert.equal(answer(), 'Lu et relu');
  assert.equal(db.one('rapport_visite_resultat_detail', { id: other.id })!.text_value, 'À temps');
  const [letter] = backend.outbox.all('email').filter(({ recipient }) => recipient === 'bureau@demo.example');
  // The line is made of the report's description, the question's code and text, and the answer
  // that wasn't taken: `Visite, 5.1 Points forts : Trop tard`.
  assert.match(JSON.stringify(letter), /5\.1 Points forts : Trop tard/);
});

test('a signature may come from the largest screen, but not with more pixels than any has', async () => {
  const { id } = db.save('rapport_visite_resultat', { id: 'grand-ecran', mf_id: 'essai' });
  // Four bytes stand for each pixel. The closing `=` signs are cut off so that the text can be
  // filled up with `A` to two million characters; pictures below that length then weigh the same,
  // and only their dimensions differ.
  const sign = (width: number, height: number) => {
    const pixels = canvas(width, new Uint8Array(width * height * 4))
      .toString('base64')
      .replace(/=+$/, '');
    const signature = `data:image/png;base64,${pixels.padEnd(2_000_000, 'A')}`;
    return bureau.save(['rapport_visite_resultat', 'Modified', { id, signature }, { signature: null }]);
  };
  // 3000 × 3000 makes 9,000,000 pixels, 5120 × 898 only 4,597,760: the wider picture is the
  // smaller one. The refusal comes first, since it leaves the report unsigned for the second
  // attempt.
  await assert.rejects(sign(3000, 3000), { Message: /trop grand/ });
  await sign(5120, 898);
});

test('what is signed without a connection holds as a whole, and a colleague learns which of her answers it lacks', async () => {
  const id = 'hors-ligne';
  db.save('rapport_visite_resultat', { id, mf_id: 'essai', rapport_description: 'Visite annuelle' });
  // These constants keep the rows as they were first saved. They later serve as what the tablet
  // had read, whatever the colleague writes in the meantime.
  const [lu, change, note] = ['5', '5', 'Ok'].map((text_value, i) =>
    db.save('rapport_visite_resultat_detail', {
      rapport_visite_resultat_id: id,
      detail_code: `1.${i + 1}`,
      text_value,
    }),
  ) as [Reponse, Reponse, Reponse];
  const agente = await signIn();
  await agente.signIn('chantal.desrosiers@administration.example', 'demo');
  // Saved while the report is still unsigned, so all three changes are accepted and their author
  // is remembered for the letter.
  await agente.save(
    ['rapport_visite_resultat_detail', 'Modified', { id: lu.id, text_value: '7' }, { text_value: '5' }],
    ['rapport_visite_resultat_detail', 'Modified', { id: change.id, text_value: '8' }, { text_value: '5' }],
    ['rapport_visite_resultat_detail', 'Modified', { id: note.id, note: 'À revoir' }, { note: null }],
  );
  // All answers of the report: one that was changed on the tablet, too, and those that were only read.
  const named = (row: Reponse, text: string) =>
    `UPDATE rapport_visite_resultat_detail SET text_value = '${text}', note = NULL WHERE id = '${row.id}';`;
  // `former` has one entry for each statement, in the same order. The fourth object only fills the
  // place of the signature, whose entry is then replaced by `null`.
  await bureau.post('/api/inspection/save', {
    statements: [
      named(lu, '5'),
      named(change, '6'),
      named(note, 'Ok'),
      `UPDATE rapport_visite_resultat SET signature = 'data:image/png;base64,A' WHERE id = '${id}';`,
    ],
    former: [lu, change, note, { text_value: null, note: null }]
      .map(({ text_value, note }) => JSON.stringify({ text_value, note }))
      .with(3, 'null'),
  });
  const answers = db.all('rapport_visite_resultat_detail', { rapport_visite_resultat_id: id });
  // The tablet's version holds in full, even for 1.1, which was only read there: 7 goes back to 5,
  // 8 becomes 6, and the note is gone.
  assert.deepEqual(
    answers.map(({ text_value, note }) => [text_value, note]),
    [
      ['5', null],
      ['6', null],
      ['Ok', null],
    ],
  );
  const letters = backend.outbox.all('email').filter(({ recipient }) => recipient.startsWith('chantal'));
  const { text } = letters.at(-1)!.content as { text: string };
  // The first two lines are the message and the heading of the list. For 1.3 she had changed the
  // note alone, so her line shows no text before it.
  assert.deepEqual(text.split('\n').slice(2), [
    'Visite annuelle, 1.1 : 7',
    'Visite annuelle, 1.2 : 8',
    'Visite annuelle, 1.3 : À revoir',
  ]);
});

test('a report that was signed without a connection may come twice, when the first answer was lost', async () => {
  const letters = () => backend.outbox.all('email').length;
  const before = letters();
  // The answer and the signature are inserted without an id, so nothing in these two statements
  // tells a repetition from a new row.
  const statements = [
    "INSERT INTO rapport_visite_resultat (id, mf_id, signature) VALUES ('deux', 'essai', 'data:image/png;base64,A');",
    "INSERT INTO rapport_visite_resultat_detail (rapport_visite_resultat_id, text_value) VALUES ('deux', 'Lu');",
    "INSERT INTO rapport_visite_resultat_signature (rapport_visite_resultat_id, signature, type) VALUES ('deux', 'data:image/png;base64,A', '1');",
  ];
  // The second round must succeed like the first, or the tablet would never get the confirmation
  // that it missed.
  for (let i = 0; i < 2; i++) await bureau.post('/api/inspection/save', { statements });
  const ofReport = { rapport_visite_resultat_id: 'deux' };
  assert.equal(db.all('rapport_visite_resultat_detail', ofReport).length, 1);
  assert.equal(db.all('rapport_visite_resultat_signature', ofReport).length, 1);

  const { id } = db.one('rapport_visite_resultat_detail', ofReport)!;
  // Two steps of typing in one answer. They are taken together, and the last, `Lu`, is what the
  // signed report already has: nothing is missing, and no letter is due.
  const typed = ['L', 'Lu'].map(
    (text) => `UPDATE rapport_visite_resultat_detail SET text_value = '${text}' WHERE id = '${id}';`,
  );
  await bureau.post('/api/inspection/save', { statements: typed });
  // Covers the repeated report as well as the typing, since `before` was taken ahead of both.
  assert.equal(letters(), before);
});

test('an agent ticks what she has seen in the file of a home daycare, and takes the picture of its provider', async () => {
  const agente = await signIn();
  await agente.signIn('chantal.desrosiers@administration.example', 'demo');
  const rsg = db.one('personne', { personne_type_id: 2, statut: 208 })!;
  // The list matches a person of either type in the same home daycare.
  const aide = db.one('personne', { mf_id: rsg.mf_id, personne_type_id: [213, 214] })!;
  await agente.save(['personne', 'Modified', { id: rsg.id, bac: 1 }]);
  await agente.save(['personne', 'Modified', { id: aide.id, fumeur: 1 }]);
  await agente.save(['milieu_familial', 'Modified', { id: rsg.mf_id, arme_feu: 1 }]);
  const photo = { id: crypto.randomUUID(), personne_id: rsg.id, categorie_id: 1, file: 'aa' };
  await agente.save(['documents', 'Added', photo]);
  // The provider has taken another one since the agent opened the file.
  await agente.save(['documents', 'Modified', { id: photo.id, file: 'cc' }, { file: 'avant' }]);
  assert.equal(db.one('documents', { id: photo.id })!.file, 'cc');
  const [seen] = await agente.get<Row<'personne'>[]>(`/breeze/Breeze/personne?$filter=id eq '${aide.id}'`);
  assert.deepEqual([db.one('personne', { id: rsg.id })!.bac, seen!.fumeur, seen!.cv], [1, 1, 1]);
  // The same row took `bac` from her a moment ago: the refusal depends on the field, not on the
  // person.
  await assert.rejects(agente.save(['personne', 'Modified', { id: rsg.id, usager: 'autre@demo.example' }]), {
    status: 403,
  });
});

test('a report that is archived while a colleague signs it has its PDF in the archives, and she is told', async () => {
  const id = 'archive-et-signe';
  db.save('rapport_visite_resultat', { id, mf_id: 'essai', rapport_description: 'Visite surprise' });
  // The report is unsigned at this moment, so archiving it makes no PDF yet.
  await bureau.save(['rapport_visite_resultat', 'Modified', { id, archived: 1 }]);
  const statements = [
    `UPDATE rapport_visite_resultat SET signature = 'data:image/png;base64,A' WHERE id = '${id}';`,
  ];
  // With the signature, the report is archived, signed and without a document, which makes the
  // rule file it. As it was archived before this save, a letter goes to the one who signed.
  await bureau.post('/api/inspection/save', { statements });
  const { document_id } = db.one('rapport_visite_resultat', { id })!;
  const { file } = db.one('documents', { id: document_id })!;
  assert.match(Buffer.from(file!, 'base64').toString('latin1'), /^%PDF/);
  // The letter about the archiving is the last one in the outbox and names the report by its
  // description.
  assert.match(JSON.stringify(backend.outbox.all('email').at(-1)), /Visite surprise/);
});
