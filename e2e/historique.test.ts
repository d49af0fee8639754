import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codeJour, typeDocument } from '#domain/entities/codes';
import { day, monday } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;

test('an educator too few shows in the analysis', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/analyse');
  await direction.tap(/^Mercredi, 10:00 : 4$/);
  await direction.fill('Éducatrices', '1');
  await direction.tap('OK');
  await direction.tap('Semaine précédente');
  const slot = direction.work.getByRole('button', {
    name: /^Mercredi, 10:00 : \d+ enfants, Éducatrices manq/,
  });
  await slot.waitFor();
  const color = await slot.evaluate((button) => getComputedStyle(button).backgroundColor);
  assert.equal(color, 'rgb(139, 26, 43)');
  await direction.isAccessible();
  await direction.page.emulateMedia({ media: 'print' });
  const evening = (await direction.work.getByRole('columnheader').last().boundingBox())!;
  assert.ok(evening.x + evening.width <= 1440, 'paper does not scroll');
  await direction.page.emulateMedia({ media: null });
  await slot.click();
  await direction.sees(/1 éducatrice pour \d+ enfants \(\d+\)/);
  await direction.tap('Fermer');
});

test('options of the analysis that could not be saved say why, and stay open for another try', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/analyse');
  await direction.tap('Options');
  await direction.tap('5 minutes');
  const refuse = { status: 400, json: { Message: 'Pas maintenant' } };
  const mend = await direction.intercept('**/SaveChanges', (route) => route.fulfill(refuse));
  await direction.tap('Fermer');
  await direction.sees('Pas maintenant');
  await direction.tap('OK');
  mend();
  await direction.tap("Âge de l'enfant");
  await direction.tap('Fermer');
  await direction.sees('Présences aux 5 minutes');
});

test('a week that could not be loaded says so in its list, until another try brings it', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  const refuse = { status: 400, json: 'Refusé' };
  const mend = await direction.intercept('**/summary_presence_histo_enfant?*', (route) =>
    route.fulfill(refuse),
  );
  await direction.goTo('/histo_presence_enfant');
  await direction.sees("La liste n'a pas pu être chargée.");
  mend();
  await direction.tap('Réessayer');
  await direction.seesNo("La liste n'a pas pu être chargée.");
  await direction.seesNo('Réessayer');

  // What the screen may do is known by now, and does not go with an answer that gets lost.
  await direction.sees('Exportation');
  await direction.intercept('**/canExportChildPresence*', (route) => route.abort());
  await Promise.all([
    direction.page.waitForResponse('**/summary_presence_histo_enfant?*'),
    direction.tap('Semaine précédente'),
  ]);
  await direction.sees('Benali-Thibault Elias');
  assert(await direction.work.getByRole('button', { name: 'Exportation' }).isVisible());
});

test('a day without attendance says that the house was closed', async () => {
  const { id } = cpe.save('ferie', { date_ferie: day(-6, monday()), description: 'Tempête' });
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/histo_presence_enfant');
  await direction.tap('Semaine précédente');
  await direction.work.getByTitle('Tempête').getByText('Férié').waitFor();
  cpe.remove('ferie', { id });
});

test('a week is corrected for twenty children, one of whom is just being exported', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/histo_presence_enfant');
  await direction.tap('Semaine précédente');
  const boxes = direction.work.getByRole('checkbox', { name: /^Sélectionner / });
  await boxes.first().waitFor();
  await direction.isAccessible();
  // Rows are drawn as they come into view.
  await direction.tap('Les Écureuils');
  await direction.tap('Tous');
  await direction.work.getByRole('checkbox', { name: 'Tous les enfants' }).check();

  const lundi = day(-7, monday());
  const records = () =>
    cpe.all('presence_histo').filter(({ start_time: time }) => time! >= lundi && time! < day(7, lundi));
  const leaving = records().find(({ personne_id, statut }) => personne_id!.length > 20 && statut === 0)!;
  const before = records().filter(({ personne_id }) => personne_id === leaving.personne_id);
  cpe.raw.prepare('UPDATE presence_histo SET imported = 1 WHERE id = ?').run(leaving.id);

  await direction.tap('Modifier');
  await direction.sees(/^\d+ enfants - \d jours$/);
  await direction.isAccessible();
  await direction.tap(/^Inscrire une maladie/);
  await direction.work.getByRole('textbox').last().fill('maladie');
  await direction.tap('OK');
  await direction.sees("Un enfant n'a pas été modifié.");
  await direction.tap('OK');
  await until(
    () => records().filter(({ horairecode_id }) => horairecode_id === codeJour.maladie).length > 20,
  );
  const after = records().filter(({ personne_id }) => personne_id === leaving.personne_id);
  assert.deepEqual(
    after.map(({ id }) => id),
    before.map(({ id }) => id),
  );
  cpe.raw.prepare('UPDATE presence_histo SET imported = 0 WHERE id = ?').run(leaving.id);
});

test('a correction for all children leaves alone those whom a column filter hides', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/histo_presence_enfant');
  await direction.tap('Semaine précédente');
  await direction.tap('Filtrer Nom');
  await direction.fill('Valeur', 'tremblay lea');
  await direction.tap('Filtrer');
  await direction.tap('Tous les enfants');
  await direction.tap('Modifier');
  await direction.sees(/^1 enfant - \d jours$/);
});

test('a stay that the office adds needs both its hours, in whatever order they are entered', async () => {
  // Who has signed the sheet of these days would be asked again.
  cpe.remove('enfant_document', { enfant_document_type_id: typeDocument.assiduite });
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/histo_presence_enfant');
  await direction.tap('Semaine précédente');
  await direction.fill('Rechercher', 'Tremblay Léa');
  await direction.tap('Tremblay Léa');
  await direction.sees('Tous (1)');
  await direction.tap('Tremblay Léa');
  await direction.tap('Ajouter');
  await direction.tap(/Présence$/);
  await direction.tap(/^lun\. le/);
  await direction.sees('Une heure de départ doit être sélectionnée.');
  await direction.fill('Départ', '08:15');
  await direction.seesNo('Une heure de départ doit être sélectionnée.');
  await direction.sees("Une heure d'arrivée doit être sélectionnée.");
  await direction.fill('Arrivée', '08:00');
  await direction.seesNo("Une heure d'arrivée doit être sélectionnée.");
  await direction.tap('Enregistrer');
  await direction.sees('08:15');
});
