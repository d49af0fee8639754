import assert from 'node:assert/strict';
import { test } from 'node:test';
import { filesOf } from './attachedFiles.ts';
import { backend, signIn } from '../testing.ts';

const direction = await signIn('direction');

const formOf = (fields: Record<string, string>, file: File) => {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', file, file.name);
  return form;
};
const event = backend.databases.cpe.all('evenement')[0]!;
const owner = { categoryId: '-100', referenceId: String(event.id), referenceTable: 'event' };

test('an uploaded file comes back byte by byte, under its name', async () => {
  const bytes = Uint8Array.from({ length: 3000 }, (_, i) => i % 256);
  const { fileData } = await direction.post<{ fileData: { id: number; fileName: string } }>(
    '/api/file/uploadFile',
    formOf(owner, new File([bytes], 'Reçu été 2024.pdf')),
  );
  assert.equal(fileData.fileName, 'Reçu été 2024.pdf');
  assert.deepEqual(
    filesOf(backend.databases.cpe, 'event', event.id!).map(({ id }) => id),
    [fileData.id],
  );
  const address = `/api/file/downloadFile?fileId=${fileData.id}&categoryId=-100`;
  const answer = await direction.file(address);
  assert.deepEqual([answer.name, answer.type], ['Reçu été 2024', 'pdf']);
  assert.deepEqual(Uint8Array.from(answer.content), bytes);

  // It is about a colleague of hers.
  for (const account of ['parent', 'educatrice']) {
    await assert.rejects((await signIn(account)).get(address), { status: 400 });
  }
  const remove = `/api/file/deleteFile?fileId=${fileData.id}&categoryId=-100&referenceTable=event`;
  assert.deepEqual([await direction.get(remove), await direction.get(remove)], [true, false]);
  await assert.rejects(direction.get(address), { status: 400 });
});

test('a program is no attachment', async () => {
  const form = formOf(owner, new File(['MZ'], 'facture.pdf.exe'));
  await assert.rejects(direction.post('/api/file/uploadFile', form), {
    Message: /Ce type de fichier n'est pas accepté/,
  });
});

test('identity cards hold the chosen persons, and only those that the user may meet', async () => {
  const db = backend.databases.cpe;
  const enfants = db.all('personne', { personne_type_id: -1, statut: 208 }).slice(0, 12);
  const enfantIds = enfants.map(({ id }) => id);
  const twice = [...enfantIds, ...enfantIds];
  const { name, content } = await direction.file('/api/enfant/carte', { enfantIds: twice });
  assert.equal(name, 'Cartes.pdf');
  assert.match(content.toString('latin1'), /^%PDF[^]*\/Count 2\b/);
  const parent = await signIn('parent');
  const strangers = enfants.filter(({ nom }) => nom !== 'Tremblay').map(({ id }) => id);
  await assert.rejects(parent.file('/api/enfant/carte', { enfantIds: strangers }), { status: 400 });

  // Neither a colleague's birthday nor her address is to be had by asking for her as a child or provider.
  const educatrice = await signIn('educatrice');
  const ids = [db.one('personne', { usager: 'direction@demo.example' })!.id!];
  for (const [path, body] of [
    ['/api/enfant/carte', { enfantIds: ids }],
    ['/api/rsg/carte', { rsgIds: ids }],
    ['/api/print/RapportEnfants', { EnfantIds: ids }],
  ] as const)
    await assert.rejects(educatrice.file(path, body), { status: 400 }, path);
});

test("a provider's card follows her home daycare when it moves", async () => {
  const { bureau: db } = backend.databases;
  const { id, mf_id } = db.one('personne', { usager: 'rsg@demo.example' })!;
  const bureau = await signIn('bureau');
  const drawn = async () => {
    const { content } = await bureau.file('/api/rsg/carte', { rsgIds: [id] });
    return /stream[^]*?endstream/.exec(content.toString('latin1'))![0];
  };
  const before = await drawn();
  assert.equal(await drawn(), before);
  db.save('milieu_familial', { id: mf_id, adresse: '12, rue Neuve' });
  assert.notEqual(await drawn(), before);
});
