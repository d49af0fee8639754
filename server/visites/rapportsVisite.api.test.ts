/*
 * Runs the inspection routes against the demo backend: filing and mailing a report's PDF, listing
 * the archives, and editing templates. Reports are written straight into the office's database and
 * then requested over the API as `bureau`, while templates are changed as `direction`. The tests
 * share that database and the outbox and build on each other: the report `signe` of the first one
 * is sent again later, and the archive test counts the reports that earlier ones have filed. They
 * have to run in this order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

const bureau = await signIn('bureau');
const direction = await signIn('direction');
const db = backend.databases.bureau;
const blank = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

const [rsg] = db.all('personne', { personne_type_id: 2, statut: 208 });
/**
 * Without `more` the report is unsigned and has no PDF. Its default date is the last day of a
 * financial year, which the archive test relies on.
 */
const add = (id: string, more: object = {}) =>
  db.save('rapport_visite_resultat', {
    id,
    mf_id: rsg!.mf_id,
    rapport_visite_id: 7,
    rapport_description: 'Visite',
    date_rapport: '2026-03-31T10:00:00',
    ...more,
  });
/**
 * `URLSearchParams` writes `false` as the text `false`, so the route has to parse the flag: as a
 * plain string it would count as true.
 */
const send = (query: object) =>
  bureau.get<string | null>(`/api/inspection/send?${new URLSearchParams({ ...query })}`);
/**
 * Reads the outbox afresh at each call, but compares with the address that the provider had when
 * the tests began. A letter to a successor is therefore not counted.
 */
const letters = () => backend.outbox.all('email').filter(({ recipient }) => recipient === rsg!.usager);

test('a signed report is filed as a PDF, which the provider receives when asked', async () => {
  add('signe', { signature: blank, signature2: blank });
  const id = await send({ rapportVisiteResultatId: 'signe', send: false });
  assert.equal(letters().length, 0);
  const again = await send({ rapportVisiteResultatId: 'signe', send: true });
  assert.equal(again, id, 'one report has one document');
  const [{ content }] = letters() as unknown as [{ content: { attachments: { content: string }[] } }];
  // In latin1 each byte becomes one character, so a pattern can be matched against binary content
  // without decoding errors.
  assert.match(Buffer.from(content.attachments[0]!.content, 'base64').toString('latin1'), /^%PDF/);
  assert.equal(db.one('rapport_visite_resultat', { id: 'signe' })!.document_id, id);
});

test("a report carries the service's logo, and is filed all the same when that can't be read", async () => {
  const pixel =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  // Sends the same report each time and tells whether its PDF holds an image. Two different
  // results are possible only because sending again renders the paper anew, even though the report
  // keeps its one document.
  const pictures = async (file: string) => {
    const logo = db.save('documents', {
      personne_id: '-1',
      mf_id: '-1',
      categorie_id: -300,
      type: 'JPG',
      file,
    });
    const id = await send({ rapportVisiteResultatId: 'signe', send: false });
    // The logo goes before the next call, so that the damaged file is not tried beside the good
    // one.
    db.remove('documents', { id: logo.id });
    const content = Buffer.from(db.one('documents', { id: id! })!.file!, 'base64').toString('latin1');
    // For the second call to give false, the two blank signatures must not leave such an entry
    // either.
    return /Subtype \/Image/.test(content);
  };
  assert.equal(await pictures(pixel), true);
  // The text is no picture. `send` must still give an id with a stored PDF, or reading `file`
  // would throw before the comparison.
  assert.equal(await pictures('abîmé'), false);
});

test('the last report reaches a provider who has ended her activity', async () => {
  const before = letters().length;
  // One letter is expected for each of the two statuses, hence `before + 2` below.
  for (const statut of [209, 220]) {
    db.save('personne', { id: rsg!.id, statut });
    await send({ rapportVisiteResultatId: 'signe', send: true });
  }
  assert.equal(letters().length, before + 2);
  // Somebody else runs the home by now: what her predecessor signed is not sent to her.
  const { id } = db.save('personne', {
    mf_id: rsg!.mf_id,
    personne_type_id: 2,
    statut: 208,
    usager: 'relève@demo.example',
  });
  // The count goes up by one although a successor with her own address is active: the letter went
  // to the one who signed.
  await send({ rapportVisiteResultatId: 'signe', send: true });
  assert.equal(letters().length, before + 3);
  // Removes the successor and restores the status, so that later tests find the home daycare as it
  // was.
  db.remove('personne', { id });
  db.save('personne', { id: rsg!.id, statut: 208 });
});

test('a report in progress is neither filed nor sent', async () => {
  // No signature is given, which is what the route refuses. The row stays behind, but has neither
  // PDF nor archive mark and so never shows in the archives below.
  add('encours');
  await assert.rejects(send({ rapportVisiteResultatId: 'encours', send: true }), { status: 400 });
  assert.equal(db.one('rapport_visite_resultat', { id: 'encours' })!.document_id, null);
});

test('all signed reports of a home daycare get the PDF that they lack', async () => {
  // The marker counts as a signature here: such a report is complete and gets its PDF too.
  add('sans1', { signature: '{NO_SIGNATURE}' });
  add('sans2', { signature: '{NO_SIGNATURE}' });
  // Without a report id the route answers null, so the result has to be read from the rows.
  await send({ mfId: rsg!.mf_id, send: false });
  for (const id of ['sans1', 'sans2']) assert.ok(db.one('rapport_visite_resultat', { id })!.document_id, id);
});

test('the archives hold one template and one financial year, from April to March', async () => {
  const { id: personne_id } = db.save('personne', { nom: 'Roy', personne_type_id: 2 });
  // The first minute of April opens the year 2026. The person has no first name, which leaves
  // `Roy` alone in `completedBy`.
  add('avril', { archived: 1, date_rapport: '2026-04-01T00:00:00', personne_id });
  // Its date fits the year 2025, so only the other template number keeps it out of the list.
  add('mars', { archived: 1, date_rapport: '2026-03-31T23:59:00', rapport_visite_id: 8 });
  // With `isInspection=false` the route selects by `mfId` and doesn't look at `installationId`, so
  // `x` does no harm.
  const archived = (year: number) =>
    bureau.get<{ dateReport: string; completedBy: string }[]>(
      `/api/inspection/getArchivedReports?installationId=x&mfId=${rsg!.mf_id}&isInspection=false&year=${year}&reportId=7`,
    );
  const names = async (year: number) =>
    (await archived(year)).map(({ dateReport }) => dateReport.slice(0, 10));
  assert.deepEqual(await names(2026), ['2026-04-01']);
  // These three are `signe`, `sans1` and `sans2`: none is marked as archived, but each got its PDF
  // in an earlier test.
  assert.deepEqual(await names(2025), Array(3).fill('2026-03-31'));
  assert.equal((await archived(2026))[0]!.completedBy, 'Roy');
});

interface Template {
  readonly id: number;
  readonly description: string;
  readonly categories: readonly {
    readonly id: number;
    readonly description: string;
    readonly details: readonly {
      readonly id: number;
      readonly description: string;
      readonly ordre: number;
    }[];
  }[];
}
const post = <T>(name: string, body: object) => direction.post<T>(`/api/inspection/${name}`, body);
const templates = () => direction.get<Template[]>('/api/inspection/getReports');

test('a template is made, filled, copied and deleted; what is deleted leaves no gap', async () => {
  // The id 0 asks for a new row; the answer brings the id under which it was stored.
  const { id } = await post<Template>('saveReport', { id: 0, description: 'Cuisine' });
  const category = { id: 0, ordre: 1, description: 'Frigo', details: [] };
  const { categories } = await post<Template>('saveCategories', { id, categories: [category] });
  const detail = { id: 0, code: '', type: 0, includeNote: 0, rapportVisiteChoixId: null };
  // Wraps a single question in the ids of its template and category. It gives the stored
  // question's id, or null after a deletion.
  const save = (more: object) =>
    post<{ id: number } | null>('saveDetail', {
      id,
      categories: [{ id: categories[0]!.id, details: [{ ...detail, ...more }] }],
    });
  const first = await save({ ordre: 1, description: 'Propre' });
  await save({ ordre: 2, description: 'Froid' });
  // Place 2 is still taken by `Froid`. The new description is kept, but the places stay 1 and 2.
  await save({ id: first!.id, ordre: 2, description: 'Très propre' });
  const stored = (await templates()).find((template) => template.id === id)!.categories[0]!.details;
  assert.deepEqual(
    stored.map(({ description, ordre }) => [description, ordre]),
    [
      ['Très propre', 1],
      ['Froid', 2],
    ],
    'a move that is not saved yet leaves no two questions at the same place',
  );
  assert.equal(await save({ id: first!.id, ordre: 1, description: 'Propre', isDeleted: true }), null);
  // The copy is made after the deletion, so its only question, `Froid`, shows that it moved up
  // from place 2 to 1.
  await direction.get(`/api/inspection/duplicateReport?reportId=${id}`);
  const copy = (await templates()).find(({ description }) => description === 'Cuisine - copie')!;
  assert.deepEqual(
    copy.categories[0]!.details.map(({ description, ordre }) => [description, ordre]),
    [['Froid', 1]],
  );
  await direction.get(`/api/inspection/deleteReport?id=${id}`);
  assert.ok(!(await templates()).some((template) => template.id === id));
  // The copy has rows of its own and outlives its original.
  assert.ok((await templates()).some((template) => template.id === copy.id));
});

test('a list of answers stays as long as a question offers it', async () => {
  const answers = [{ id: 0, name: 'Vert' }];
  const choix = await post<{ id: number }>('savePersonnalizedQuestion', { id: 0, name: 'Couleur', answers });
  const [template] = await templates();
  const [category] = template!.categories;
  const question = { id: 0, ordre: 99, code: '', description: 'Teinte', type: 8, includeNote: 0 };
  await post('saveDetail', {
    id: template!.id,
    categories: [{ id: category!.id, details: [{ ...question, rapportVisiteChoixId: choix.id }] }],
  });
  // The request is already under way here; `assert.rejects` takes the promise at once, so its
  // failure doesn't go unhandled.
  const remove = direction.get(`/api/inspection/deletePersonnalizedQuestion?id=${choix.id}`);
  // The refusal names the question that still uses the list, so that the user knows where to look.
  await assert.rejects(remove, { status: 400, Message: /Teinte/ });
});

test('only administrators change templates', async () => {
  const educatrice = await signIn('educatrice');
  const body = { id: 0, description: 'X' };
  await assert.rejects(educatrice.post('/api/inspection/saveReport', body), { status: 400 });
});
