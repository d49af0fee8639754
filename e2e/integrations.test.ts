/*
 * Follows the links with outside services through the screens of a manager: the waiting list, the
 * parents' journal and the payroll service. Each test acts in the browser, then checks the result
 * on another screen, in the database or in the downloaded file. The payroll link must be active
 * before its export is tried, so both happen in one test.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { inflateRawSync } from 'node:zlib';
import { statutFt, typeFt } from '#domain/entities/codes';
import { backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;

test('a waiting child gets her file, with her mother, and leaves the waiting list', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.tap('La Place 0-5');
  await direction.sees('Théberge Constance', '2');
  await direction.isAccessible();

  // Nothing is ticked yet, so the button has to explain itself instead of adding anybody.
  await direction.tap('Ajouter dans Tolvanex');
  await direction.sees('Vous devez sélectionner au moins un enfant à ajouter.');
  await direction.tap('OK');

  await direction.tap('Théberge Constance');
  await direction.tap('Contacts');
  await direction.sees('Théberge Ariane', 'Mère');
  await direction.isAccessible();
  await direction.tap('Fermer');

  const line = direction.work.getByRole('row').filter({ hasText: 'Théberge Constance' });
  // The name opens the child's details, as above; the box selects the line.
  await line.getByRole('checkbox').click();
  await direction.tap('Ajouter dans Tolvanex');
  await direction.tap('Ajouter');
  await direction.sees('1 enfant a été ajouté.');
  await direction.tap('OK');
  await direction.seesNo('Théberge Constance');
  // Another child is still waiting, so the list has lost one line and not its whole content.
  await direction.sees('Okafor Chidi');

  await direction.goTo('/enfants');
  await direction.tap(/Constance Théberge/);
  await direction.tap('Contacts');
  await direction.sees(/Ariane/);
});

test('the parents’ journal is linked at once, and unlinked only by the word', async () => {
  const direction = await signIn('direction');
  // Reads the table directly, so that the state shown on the card can be compared with what is
  // stored.
  const isLinked = () => !!cpe.prepare("SELECT 1 FROM _lien WHERE service = 'app'").get();
  await direction.goTo('/integration');
  const journal = direction.work
    .locator('app-carte-integration')
    .filter({ has: direction.work.getByRole('heading', { name: 'Journal de bord Tolvanex' }) });
  await journal.getByRole('button', { name: 'Activer' }).click();
  // The first button is on the card, this one confirms the choice.
  await direction.tap('Activer');
  // Without `exact`, the search would also find "Inactif", which contains the same letters.
  await journal.getByText('Actif', { exact: true }).waitFor();
  assert.ok(isLinked());
  await direction.isAccessible();

  const unlink = async (word: string) => {
    await journal.getByRole('button', { name: 'Désactiver' }).click();
    await direction.work.getByRole('textbox').fill(word);
    await direction.tap('OK');
  };
  await unlink('oui');
  await direction.sees(/n'a pas été confirmée/);
  await direction.tap('OK');
  assert.ok(isLinked());
  // The spaces around the word are deliberate: they must not prevent the confirmation.
  await unlink(' CONFIRMER ');
  await journal.getByText('Inactif', { exact: true }).waitFor();
  await until(() => !isLinked());
  assert.ok(!isLinked());
});

test('timesheets leave for the payroll service once it is linked; a failed download can be tried again', async () => {
  const direction = await signIn('direction');
  await direction.goTo('/integration');
  const payroll = direction.work
    .locator('app-carte-integration')
    .filter({ has: direction.work.getByRole('heading', { name: 'Employeur D' }) });
  await payroll.getByRole('button', { name: 'Configurer' }).click();
  const number = direction.page.getByLabel(/Numéro de compagnie/);
  // Nine digits, one more than the field accepts.
  await number.fill('123456789');
  await direction.sees(/8 caractères au maximum/);
  await number.fill('4512');
  await direction.isAccessible();
  await direction.tap('Activer');
  await direction.sees('Désactiver');
  await direction.tap('Annuler');
  await payroll.getByText('Actif', { exact: true }).waitFor();

  await direction.goTo('/gestiontemps');
  await direction.tap('Période précédente');
  await direction.tap(/^Approuvées/);
  await direction.tap('Exportation');
  await direction.sees(/transactions de feuilles de temps/);
  const address = '**/api/employeurd/download?*';
  // Just the first request fails; the second tap reaches the real server.
  await direction.intercept(address, (route) => route.fulfill({ status: 500 }), 1);
  await direction.tap('Télécharger');
  await direction.sees(/n'a pas pu être téléchargé/);
  await direction.tap('OK');
  // The wait starts together with the tap, since a download that begins sooner would be missed.
  const [file] = await Promise.all([direction.page.waitForEvent('download'), direction.tap('Télécharger')]);
  const [, start, end] = /^EmployeurD - ([\d-]{10}) - ([\d-]{10})\.xlsx$/.exec(file.suggestedFilename())!;
  // The timesheets that the file should contain, taken from the dates in its name. Both ends
  // count, and dates written year first compare correctly as text.
  const approved = cpe
    .all('presence_ft', { type_ft: typeFt.officielle, statut: statutFt.comptee, approuve_cpe: true })
    .filter(({ start_time }) => start_time!.slice(0, 10) >= start! && start_time!.slice(0, 10) <= end!);
  assert.equal(linesIn(readFileSync(await file.path())), approved.length);
  await direction.seesNo(/transactions de feuilles de temps/);
});

/** Those below the head of the only sheet in a spreadsheet. */
function linesIn(file: Buffer): number {
  // In a zip file, the lengths of the name and of the extra field are the two 16-bit numbers just
  // before the name, and the compressed data follows both. This name has 24 characters: without an
  // extra field, the data starts 24 bytes after the start of the name.
  const name = file.indexOf('xl/worksheets/sheet1.xml');
  const [length, more] = [file.readUInt16LE(name - 4), file.readUInt16LE(name - 2)];
  const sheet = inflateRawSync(file.subarray(name + length + more)).toString();
  // Four rows give 3, as the head is one of them.
  return sheet.match(/<row /g)!.length - 1;
}
