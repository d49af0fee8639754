import assert from 'node:assert/strict';
import { test } from 'node:test';
import { typeDocument } from '#domain/entities/codes';
import { anneesScolaires } from '#domain/rules/anneeScolaire';
import { plusDays } from '#domain/rules/cycle';
import { writeDate } from '#kit/fields/write';
import { type Person, backend, signAsParent, signIn, until } from './app.ts';

/** Draws a few strokes on the pad that is open. */
async function draw({ page, work }: Person, pad = work.locator('canvas').last()): Promise<void> {
  // A dialog takes no touch while it opens.
  await work.locator('html:not(.dialog-moving)').waitFor({ state: 'attached' });
  const box = (await pad.boundingBox())!;
  await page.mouse.move(box.x + 20, box.y + 20);
  await page.mouse.down();
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2, { steps: 5 });
  await page.mouse.move(box.x + box.width - 20, box.y + 20, { steps: 5 });
  await page.mouse.up();
}

const incidents = () => backend.databases.cpe.all('enfant_document_incident');

test('an incident is written and signed, and the insurer gets a copy', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  const lea = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  await direction.goTo(`/enfant/${lea.id}`);
  // The menus, which go once her file is open, have signatures too.
  await direction.sees('Fréquentation');
  await direction.tap('Signatures');
  const before = incidents().length;
  await direction.tap('Nouveau');
  await direction.tap(/^Rapport d'incident/);
  await direction.fill('Description de la blessure', 'Éraflure au genou');
  await direction.isAccessible();
  await direction.holdsPage();
  await direction.tap('Identifier la blessure');
  await draw(direction);
  await direction.tap('Confirmer');
  await direction.tap('Signer');
  await draw(direction);
  await direction.tap('Signer');
  await direction.sees(/^Signature de\s:/);
  await direction.work.getByRole('button', { name: 'Ajouter', exact: true }).dblclick();
  await until(() => incidents().length > before);
  const incident = incidents().at(-1)!;
  assert.match(incident.image_emplacement!, /^data:image\/png/);
  assert.match(incident.signature_employe!, /^data:image\/png/);

  await direction.goTo('/signatures');
  const month = `${incident.date!.slice(0, 7)}-01`;
  const reports = direction.work.getByRole('grid', { name: "Rapport d'incident" });
  await reports.getByText(`${month} au`).click();
  await direction.sees('Tremblay Léa', 'Non envoyé');
  await direction.isAccessible();
  await direction.tap('Plus');
  await direction.tap("Envoyer à la compagnie d'assurance");
  await direction.sees(/sinistres@assureur.example/);
  await direction.tap('OK');
  await direction.sees('Tremblay Léa', /Envoyé/);
  const copies = backend.outbox
    .all('email')
    .filter(({ recipient }) => recipient === 'sinistres@assureur.example');
  assert.equal(copies.length, 1);
  assert.equal(incidents().length, before + 1);

  const { id: employe_id } = backend.databases.cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  backend.databases.cpe.save('enfant_document_incident', { id: incident.id, employe_id });
  await direction.tap('Plus');
  await direction.tap('Actualiser');
  await direction.tap('Modifier le rapport de Tremblay Léa');
  await direction.sees('Une autre personne a signé ce rapport.');
  await direction.tap('Enregistrer');
  await direction.sees(/sa signature sera retirée/);
  await direction.tap('Annuler');
  assert.ok(incidents().at(-1)!.signature_employe);
  await direction.tap('Enregistrer');
  await direction.tap('Enregistrer sans signature');
  await until(() => !incidents().at(-1)!.signature_employe);
  assert.equal(incidents().at(-1)!.signature_employe, null);
});

test("a parent's signature changes the dashboard's count", async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/signatures');
  const row = direction.work.getByRole('row', { name: /insectifuge/ });
  const unsigned = async () =>
    Number(await row.getByRole('gridcell').or(row.locator('td')).last().innerText());
  await row.waitFor();
  await direction.isAccessible();
  const before = await unsigned();
  assert.ok(before > 0);

  await row.locator('td').last().click();
  const page = direction.page.context().waitForEvent('page');
  await direction.work
    .getByRole('button', { name: /^Ouvrir le document de/ })
    .first()
    .click();
  // Her telephone has lost the connection for a moment.
  const parent = await page;
  await parent.getByText('Signez ici').waitFor();
  await parent.context().setOffline(true);
  const signed = signAsParent(parent);
  await parent.getByText('Le serveur est injoignable').waitFor();
  await parent.context().setOffline(false);
  await parent.getByRole('button', { name: 'Signer' }).click();
  await signed;

  await direction.tap('Fermer');
  await direction.work
    .getByRole('row', { name: /insectifuge/ })
    .filter({ hasText: new RegExp(`\\D${before - 1}\\s*$`) })
    .waitFor();
});

test('marked as signed on paper is what shows and is ticked, and nothing else', async () => {
  const { cpe } = backend.databases;
  const unsigned = cpe.all('enfant_document', { enfant_document_type_id: typeDocument.photos }).slice(0, 3);
  for (const { id } of unsigned) cpe.save('enfant_document', { id, signature: null });
  const documents = () =>
    new Map(cpe.all('enfant_document').map((row) => [row.id!, `${row.signature} ${row.date}`]));
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/signatures');
  await direction.tap(/photo/i);
  await direction.tap(/^Non-signé/);
  const rows = direction.work.getByRole('row').filter({ has: direction.page.getByRole('checkbox') });
  await rows.nth(1).getByRole('checkbox').click();
  const shown = (await rows.allInnerTexts()).slice(2).map((text) => text.trim().split('\n').at(-1)!);
  const before = documents();
  await direction.tap('Plus');
  // It closes the menu, and leaves the list open.
  await direction.page.keyboard.press('Escape');
  await direction.tap('Plus');
  await direction.tap('Marquer comme signé papier');
  await direction.sees(`Documents concernés : ${shown.length}`);
  await direction.tap('Signer');
  const changed = () => [...documents()].filter(([id, text]) => before.get(id) !== text).map(([id]) => id);
  await until(() => changed().length > 0);
  const names = cpe.all('enfant_document', { id: changed() }).map(({ personne_id }) => {
    const { nom, prenom } = cpe.one('personne', { id: personne_id })!;
    return `${nom} ${prenom}`;
  });
  assert.deepEqual(names.sort(), shown.sort());
});

test('what was written stays when the server refuses the report, or says nothing', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/signatures');
  await direction.page.route('**/ficheprotocole/add?*', (route) =>
    route.fulfill({ status: 400, json: { Message: 'Le serveur est en entretien.' } }),
  );
  await direction.tap("Ajouter un rapport d'incident");
  await direction.fill('Sélectionner un enfant', 'léa trem');
  await direction.tap(/Tremblay/);
  await direction.fill('Description de la blessure', 'Éraflure au genou');
  await direction.tap('Ajouter');
  await direction.sees(/Le serveur est en entretien/);
  await direction.tap('OK');
  const text = direction.work.getByLabel('Description de la blessure');
  assert.equal(await text.inputValue(), 'Éraflure au genou');
  await direction.page.route('**/ficheprotocole/add?*', (route) => route.abort());
  await direction.tap('Ajouter');
  await direction.sees(/l'a peut-être faite/);
  await direction.tap('OK');
  assert.equal(await text.inputValue(), 'Éraflure au genou');
});

test('a type of document whose activation the server refuses stays as it was, and says why', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/signatures');
  await direction.tap('Paramètres');
  const refuse = { status: 400, json: { Message: 'Pas maintenant' } };
  await direction.intercept('**/SaveChanges', (route) => route.fulfill(refuse));
  await direction.tap(/^(Activer|Désactiver)$/);
  await direction.sees('Pas maintenant');
});

test('a new period of attendance sheets is shown once it is made, also from a past school year', async () => {
  const direction = await signIn('direction');
  await direction.open('Signatures', 'Enfant');
  const [annee, avant] = anneesScolaires(new Date());
  await direction.tap(annee!.description);
  await direction.tap(avant!.description);
  await direction.tap('Ajouter une période');
  const debut = new Date(`${await direction.work.getByLabel('Début', { exact: true }).inputValue()}T00:00`);
  const fin = writeDate(plusDays(debut, 5));
  await direction.fill('Fin', fin);
  await direction.tap('Signer');
  await draw(direction);
  await direction.tap('Signer');
  await direction.tap('OK');
  await direction.tap('Accepter');
  await direction.sees(`${writeDate(debut)} au ${fin}`);
});
