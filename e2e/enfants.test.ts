import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from './app.ts';

test('the direction finds a child by name, in its group, and through its father', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.fill('Rechercher', 'personne de ce nom');
  await direction.sees('Aucun résultat.');
  await direction.fill('Rechercher', 'tremblay lea');
  await direction.tap('Léa Tremblay');
  const children = direction.work.getByRole('grid').locator('tr[aria-selected]');
  await children.nth(1).waitFor({ state: 'hidden' });
  assert.equal(await children.count(), 1);
  await direction.isAccessible();

  await direction.tap('Les Poussins');
  await direction.sees('Léa Tremblay');
  assert.ok((await children.count()) > 1);

  await direction.tap('Recherche avancée');
  await direction.fill(
    'Recherche par enfant, parent, contact, courriel, no. dossier, no. puce',
    'marc andre',
  );
  await direction.tap('Léa Tremblay - Marc-André Tremblay');
  const lea = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  await direction.isAt(`/enfant/${lea.id}`);
});

test('the shortcut for printing prints the whole list, and not the lines that show', async () => {
  const before = () => {
    window.print = () => {
      dispatchEvent(new Event('beforeprint'));
      document.title = `${document.querySelectorAll('tr[aria-selected]').length} lignes`;
      dispatchEvent(new Event('afterprint'));
    };
  };
  const direction = await signIn('direction', { height: 500, before });
  await direction.open('Liste', 'Enfant');
  await direction.tap('Tous');
  await direction.sees('Alice Kim');
  const list = direction.work.getByRole('grid');
  const all = Number(await list.getAttribute('aria-rowcount')) - 1;
  assert.ok((await list.locator('tr[aria-selected]').count()) < all);
  // The menus have the focus.
  await direction.page.keyboard.press('Control+p');
  assert.equal(await direction.work.locator('body').evaluate(() => document.title), `${all} lignes`);
  assert.ok((await list.locator('tr[aria-selected]').count()) < all);
});

test("the browser's own menu prints the whole list too: on paper its frame is as long", async () => {
  const direction = await signIn('direction', { height: 500 });
  await direction.open('Liste', 'Enfant');
  await direction.tap('Tous');
  await direction.sees('Alice Kim');
  const { page, work } = direction;
  const list = work.getByRole('grid');
  const all = Number(await list.getAttribute('aria-rowcount')) - 1;
  await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
  await page.emulateMedia({ media: 'print' });
  assert.equal(await list.locator('tr[aria-selected]').count(), all);
  assert.ok(await list.evaluate((table) => table.getBoundingClientRect().bottom <= innerHeight));
  await page.evaluate(() => dispatchEvent(new Event('afterprint')));
  await page.emulateMedia({ media: null });
  await list
    .locator('tr[aria-selected]')
    .nth(all - 1)
    .waitFor({ state: 'detached' });
});

test('who goes on while the file of a new child is on its way stays where she is', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.page.route('**/createEnfant*', async (route) => {
    await direction.isAt('/presence');
    await route.continue();
  });
  const created = direction.page.waitForResponse('**/createEnfant*');
  await direction.tap('Ajouter');
  await direction.open('Présence');
  await created;
  await direction.sees('Les Poussins');
  await direction.page.waitForTimeout(500);
  await direction.isAt('/presence');
});
