import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day } from '../server/time.ts';
import { type Person, backend, signIn } from './app.ts';

/** The name of the file that a button brings. */
async function download({ page }: Person, press: () => Promise<void>): Promise<string> {
  const [file] = await Promise.all([page.waitForEvent('download'), press()]);
  return file.suggestedFilename();
}

test('a file that is attached to an event opens, and goes again', async () => {
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.one('personne', { prenom: 'Audrey', nom: 'Lavoie' })!;
  // In spring they would be of the year before.
  for (const { id } of cpe.all('evenement', { personne_id })) cpe.save('evenement', { id, date: day() });
  const direction = await signIn('direction');
  await direction.goTo('/events');
  await direction.tap('Tous');
  await direction.tap('Lavoie Audrey');
  const file = { name: 'constat.txt', mimeType: 'text/plain', buffer: Buffer.from('Rien de cassé') };
  await direction.work.locator('input[type=file]').setInputFiles(file);
  assert.equal(await download(direction, () => direction.tap(file.name)), file.name);
  await direction.tap(`Supprimer ${file.name}`);
  await direction.tap('Supprimer');
  await direction.seesNo(file.name);
  // What she writes there is not lost with its tab.
  await direction.work.getByRole('textbox', { name: 'Description' }).pressSequentially('Suite');
  await direction.holdsPage();
});

test('lists give the cards and files of those whom they show, and the timesheets a report', async () => {
  const [direction, bureau] = await Promise.all([signIn('direction'), signIn('bureau')]);
  await direction.goTo('/employes');
  await direction.sees('Lavoie Audrey');
  assert.equal(await download(direction, () => direction.tap('Cartes')), 'cartes.pdf');
  await direction.goTo('/gestiontemps');
  await direction.work.getByRole('checkbox', { name: /Lavoie Audrey/ }).check();
  await direction.tap('Imprimer');
  assert.match(await download(direction, () => direction.tap('Télécharger')), /\.pdf$/);
  await direction.goTo('/enfants');
  await direction.sees('Alice Kim');
  assert.equal(await download(direction, () => direction.tap('Cartes')), 'cartes.pdf');
  const { page } = direction;
  const [report] = await Promise.all([page.waitForResponse('**/api/print/*'), direction.tap('Fiches')]);
  const paper = await page.request.get((await report.json()) as string);
  assert.equal(paper.headers()['content-type'], 'application/pdf');
  await bureau.goTo('/rsgs');
  assert.equal(await download(bureau, () => bureau.tap('Carte RSG')), 'cartes.pdf');
});

test('a school downloads its reports of attendance', async () => {
  const bureau = await signIn('ecole');
  for (const path of ['/analyse_presence', '/sommaire_presence']) {
    await bureau.goTo(path);
    assert.match(await download(bureau, () => bureau.tap('Télécharger')), /\.pdf$/);
  }
});
