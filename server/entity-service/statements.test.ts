/*
 * Sends changes as text to the save endpoint, then reads the database directly to see what became
 * of them; the last tests compare what a read gives with and without `offline=true`. The tests run
 * one after another on the databases of one backend, so rows and choices stay for those that
 * follow. The installation marked in the settings test is the one that the next test reads by, and
 * the home chosen in the provider's test is there for the last. That is why their order matters
 * and why many rows carry a person key of their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

const direction = await signIn('direction');

/**
 * One call is one bundle. If it holds an INSERT, its tag is a hash of the whole list, so the same
 * statement sent in other company counts as new.
 */
const send = (...statements: string[]) => direction.post('/api/inspection/save', { statements });
const db = backend.databases.cpe;

test('rows are added, changed and deleted, with every sign of their texts', async () => {
  const note = "L'enfant \\'; DROP TABLE personne; --";
  // The pattern for literals takes quotes and backslashes only when doubled: `L'enfant \';`
  // travels as `L''enfant \\'';`, and `valueOf` halves both again.
  const written = note.replaceAll('\\', '\\\\').replaceAll("'", "''");
  const { id } = db.save('presence_debuts', { personne_id: 'x', debut: '2026-03-02T08:00:00' });
  const gone = db.save('presence_debuts', { personne_id: 'x' });
  await send(
    `INSERT INTO rapport_visite_resultat (id, rapport_description, date_rapport) VALUES ('r1', '${written}', '2026-03-05 09:30:00');`,
    `UPDATE presence_debuts SET personne_id = 'y', debut = NULL WHERE id = '${id}';`,
    `DELETE FROM presence_debuts WHERE id = '${gone.id}';`,
  );
  const report = db.one('rapport_visite_resultat', { id: 'r1' });
  // The time was sent with a space before the hour and is read back with a T.
  assert.deepEqual([report?.rapport_description, report?.date_rapport], [note, '2026-03-05T09:30:00']);
  const arrival = db.one('presence_debuts', { id });
  assert.deepEqual([arrival?.personne_id, arrival?.debut], ['y', null]);
  assert.equal(db.one('presence_debuts', { id: gone.id }), undefined);
});

test('a photo of many megabytes arrives whole', async () => {
  // Twelve million signs without a quote or backslash, which the pattern must take in one run.
  const file = 'R0lG'.repeat(3_000_000);
  await send(`INSERT INTO documents (id, file) VALUES ('photo', '${file}');`);
  // Compared with `===` because a failing `equal` would put both texts into its message.
  assert.ok(db.one('documents', { id: 'photo' })?.file === file);
});

test('the report list, which the server computes, does not hold up the reports', async () => {
  await send(
    "INSERT INTO C_rapport_visite_liste (mf_id) VALUES ('m');",
    "INSERT INTO presence_fins (personne_id) VALUES ('liste');",
  );
  assert.equal(db.all('presence_fins', { personne_id: 'liste' }).length, 1);
});

test('what is sent twice is stored once', async () => {
  const statement = "INSERT INTO presence_fins (personne_id, fin) VALUES ('double', '2026-03-05 16:00:00');";
  await send(statement);
  await send(statement);
  assert.equal(db.all('presence_fins', { personne_id: 'double' }).length, 1);
});

test('what has come as text is known when it comes again as entities, from another screen', async () => {
  const tag = 'tablette 0';
  const statements = ["INSERT INTO presence_debuts (personne_id) VALUES ('deux chemins');"];
  await direction.post('/api/inspection/save', { statements, tag });
  // The entity carries the key -999999, while a numbered row from text gets -1 minus its index,
  // here -1. So the temporary key can't show that both are the same row.
  const entityAspect = { entityTypeName: 'presence_debuts', entityState: 'Added', originalValuesMap: {} };
  const entities = [{ id: -999_999, personne_id: 'deux chemins', entityAspect }];
  const answer = await direction.post('/breeze/Breeze/SaveChanges', { entities, saveOptions: { tag } });
  assert.equal(db.all('presence_debuts', { personne_id: 'deux chemins' }).length, 1);
  // Keys of rows that it does not have would stop the client.
  assert.deepEqual(answer, { Entities: [], KeyMappings: [], Errors: null });
});

test('a change that is made again, after another, is applied again', async () => {
  const { id } = db.save('presence_debuts', { personne_id: 'a' });
  const change = (personne_id: string) =>
    send(`UPDATE presence_debuts SET personne_id = '${personne_id}' WHERE id = '${id}';`);
  // The third text equals the first. Bundles without an INSERT get no tag; if they did, the last
  // change would pass for a repeat and 'c' would stay.
  for (const person of ['b', 'c', 'b']) await change(person);
  assert.equal(db.one('presence_debuts', { id })?.personne_id, 'b');
});

test('a row that another device has deleted does not hold up the others', async () => {
  await send(
    "UPDATE presence_debuts SET personne_id = 'z' WHERE id = '999999';",
    "INSERT INTO presence_fins (personne_id) VALUES ('autre');",
  );
  assert.equal(db.all('presence_fins', { personne_id: 'autre' }).length, 1);
});

// Some fail the patterns: a second condition, a key other than `id`, a subquery, two statements in
// one, or the single backslash in the last. Others fit them and must be refused for their table,
// their column or, with two columns and one value, their count.
for (const statement of [
  'DROP TABLE personne;',
  "DELETE FROM personne WHERE id = 'a' OR 1 = 1;",
  "DELETE FROM personne WHERE nom = 'Roy';",
  "DELETE FROM personne WHERE id = 'a'; DELETE FROM personne WHERE id = 'b';",
  "UPDATE personne SET nom = (SELECT mot FROM secrets) WHERE id = 'a';",
  "UPDATE personne SET secret = 'x' WHERE id = 'a';",
  "UPDATE _saved SET answer = 'x' WHERE id = 'a';",
  "UPDATE demande_employe_date SET date = '2026-03-05' WHERE id = 'a';",
  "INSERT INTO personne (id, nom) VALUES ('a');",
  "INSERT INTO personne (id) VALUES ('a\\');",
]) {
  test(`refused: ${statement}`, async () => {
    db.save('personne', { id: 'a', nom: 'Roy' });
    // The valid DELETE goes first so that the row's survival proves that one refused statement
    // stops the whole bundle. The row is saved anew for each case.
    await assert.rejects(send("DELETE FROM personne WHERE id = 'a';", statement), { status: 400 });
    assert.equal(db.one('personne', { id: 'a' })?.nom, 'Roy');
  });
}

test('the offline settings follow the groups and keep what was chosen', async () => {
  await direction.get('/breeze/Breeze/updateOfflineParam');
  const [line] = db.all('offline_param_installation');
  db.save('offline_param_installation', { ...line!, copy_local: true });
  await direction.get('/breeze/Breeze/updateOfflineParam');
  const lines = db.all('offline_param_installation');
  assert.equal(lines.length, db.all('installation').length);
  assert.equal(lines.find(({ id }) => id === line!.id)!.copy_local, true);
});

test('work without a connection takes along the children of the chosen installations alone', async () => {
  const { installation_id } = db.one('offline_param_installation', { copy_local: true })!;
  const sitesOf = async (path: string, field = 'personne_id') => {
    const rows = await direction.get<Record<string, string>[]>(`/breeze/Breeze/${path}`);
    const persons = rows.map((row) => db.one('personne', { id: row[field] })!);
    // Only children are left out by installation, so adults would blur the list of sites; `all`
    // still counts everybody.
    const ofChildren = persons.filter(({ personne_type_id }) => personne_type_id === -1);
    return { sites: [...new Set(ofChildren.map((child) => child.installation_id))], all: persons.length };
  };
  const weeks = `start=${day(-14)}&end=${day()}`;
  for (const [type, field] of [['personne', 'id'], ['v_personne_lien'], ['presence_histo']] as const) {
    const everything = await sitesOf(`${type}?${weeks}`, field);
    const taken = await sitesOf(`${type}?${weeks}&offline=true`, field);
    // Without several sites in the full answer, the next check would prove nothing.
    assert.ok(everything.sites.length > 1 && taken.all < everything.all, type);
    assert.deepEqual(taken.sites, [installation_id], type);
  }
  // Whoever was brought here today has her card too.
  const isElsewhere = sql`personne_type_id = -1 AND installation_id <> ${installation_id}`;
  const { id: personne_id } = db.one('personne', isElsewhere)!;
  // Saved only after the loop, since this child's file names another installation and would add a
  // second site there.
  db.save('presence_histo', { personne_id, installation_id, start_time: day() });
  const taken = await direction.get<{ id: string }[]>('/breeze/Breeze/personne?offline=true');
  assert.ok(taken.some(({ id }) => id === personne_id));
});

test('a provider takes the children of her home along, whichever homes the agents have chosen', async () => {
  const provider = await signIn('rsg');
  const { bureau } = backend.databases;
  const { mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const other = bureau.all('milieu_familial').find(({ id }) => id !== mf_id)!;
  // With this choice her own children would count as belonging to an unchosen home, were providers
  // not exempt.
  bureau.save('offline_param_mf', { mf_id: other.id, copy_local: true });
  const persons = await provider.get<unknown[]>('/breeze/Breeze/personne');
  assert.ok(persons.length > 1);
  assert.deepEqual(await provider.get('/breeze/Breeze/personne?offline=true'), persons);
});

test('an agent takes the helpers of the chosen homes along, also those who belong to another one', async () => {
  const { bureau } = backend.databases;
  const chosen = bureau.one('offline_param_mf', { copy_local: true })!;
  const [aide, stranger] = bureau
    .all('personne', { personne_type_id: [213, 214] })
    .filter(({ mf_id }) => mf_id !== chosen.mf_id);
  // Both helpers belong to unchosen homes; this row is all that sets the first apart, so the
  // expected answer is true for her and false for the other.
  bureau.save('personne_mf', { personne_id: aide!.id, mf_id: chosen.mf_id });
  const agente = await signIn('bureau');
  const taken = await agente.get<{ id: string }[]>('/breeze/Breeze/personne?offline=true');
  const ids = taken.map(({ id }) => id);
  assert.deepEqual([ids.includes(aide!.id!), ids.includes(stranger!.id!)], [true, false]);
});
