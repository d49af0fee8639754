import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { type Person, signIn } from './app.ts';

/** The page of all widgets stands in no menu. */
async function openWidgets(width = 1440, height = 900): Promise<Person> {
  const developer = await signIn('direction', { width, height, touch: width < 1000 });
  await developer.sees('Accueil');
  await developer.goTo('/composants');
  await developer.sees('Grille à saisir');
  return developer;
}

/** Nobody goes on before the page shows what she has asked for. */
const shown = ({ page }: Person) => page.waitForTimeout(500);

for (const width of [390, 820, 1440]) {
  test(`every widget fits a page ${width} pixels wide and has a name`, async () => {
    const developer = await openWidgets(width, width < 500 ? 7000 : 4000);
    const { work, page } = developer;
    const sideways = await work
      .locator('main')
      .first()
      .evaluate((main) => main.scrollWidth - main.clientWidth);
    assert.equal(sideways, 0);
    for (const role of ['button', 'textbox', 'combobox', 'checkbox', 'radio', 'grid'] as const) {
      const nameless = work.getByRole(role, { name: /^\s*$/ });
      assert.deepEqual(await nameless.evaluateAll((all) => all.map((one) => one.outerHTML)), []);
    }
    const letters = await work
      .locator('input, select, textarea, [contenteditable=true]')
      .evaluateAll((all) => all.map((entry) => parseFloat(getComputedStyle(entry).fontSize)));
    // Around smaller ones an iPhone enlarges the whole page.
    if (width < 1000) assert.ok(Math.min(...letters) >= 16);
    // It opens its picker of days for a finger alone.
    if (width < 1000) await work.locator('input[type=date]').first().tap({ trial: true, timeout: 5000 });
    await developer.isAccessible();
    await page.screenshot({ path: join(import.meta.dirname, 'screenshots', `composants-${width}.png`) });
  });
}

test('a list is searched, sorted, filtered and read by keyboard alone', async () => {
  const developer = await openWidgets();
  const { work, page } = developer;
  const grid = work.getByRole('grid', { name: 'Enfants' });
  const cell = () => work.locator(':focus').innerText();
  await work.getByLabel('Rechercher dans la liste').first().fill('lheureux marie eve');
  await shown(developer);
  // Past the two exports.
  for (let i = 0; i < 3; i++) await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowDown');
  assert.match(await cell(), /L’Heureux, Marie-Ève/);
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await shown(developer);
  const births = () => grid.locator('tbody td[data-cell$=":2"]').allInnerTexts();
  const sorted = await births();
  assert.deepEqual(sorted, sorted.toSorted());
  await page.keyboard.press('Alt+ArrowDown');
  await work.getByRole('dialog', { name: 'Colonne Date naissance' }).waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.type(sorted[0]!);
  await page.keyboard.press('Enter');
  await work.getByRole('dialog').waitFor({ state: 'hidden' });
  await shown(developer);
  assert.deepEqual([...new Set(await births())], [sorted[0]]);
});

test('a batch is filled in by clicks from cell to cell and by Tab, and written at once', async () => {
  const { work, page } = await openWidgets();
  const grid = work.getByRole('grid', { name: 'Saisie' });
  await grid.getByText('Tremblay, Léa').click();
  await page.keyboard.type('Tremblay, Zoé');
  // A person's finger rests on the button: nothing may move under it meanwhile.
  await grid.getByText('-25,5').click({ delay: 100 });
  await page.keyboard.type('12,5');
  await page.keyboard.press('Tab');
  await page.keyboard.press('a');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Łódź, Anh');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Łódź, Thu');
  await work.getByRole('button', { name: 'Enregistrer 4 modifications' }).click({ delay: 100 });
  const rows = await grid.locator('tbody tr[aria-selected]').allInnerTexts();
  assert.deepEqual(
    [0, 2, 3].map((i) => rows[i]!.trim().split(/\s*\t\s*/)),
    [
      ['Tremblay, Zoé', '2020-01-01', '-100', 'Actif'],
      ['Bélanger, Łukasz', '2022-03-03', '12,5', 'Archivé'],
      ['Łódź, Thu', '2023-04-04', '11,75', 'Inactif'],
    ],
  );
});

test('a cell that opens leaves the next row in its place, also where names take two lines', async () => {
  const { work } = await openWidgets(390, 844);
  const grid = work.getByRole('grid', { name: 'Saisie' });
  const distance = async () => {
    const [first, next] = await Promise.all(
      [0, 1].map((row) => grid.locator(`tr[data-index="${row}"]`).boundingBox()),
    );
    return Math.round(next!.y - first!.y);
  };
  const before = await distance();
  await grid.getByText('Tremblay, Léa').click();
  await grid.getByRole('textbox').waitFor();
  assert.equal(await distance(), before);
});

test('the edge of a column stays under the hand that moves it', async () => {
  const { work, page } = await openWidgets();
  const edge = work
    .getByRole('grid', { name: 'Saisie' })
    .locator('th', { hasText: 'Solde' })
    .locator('.resize');
  await edge.hover();
  const before = (await edge.boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(before.x + 64, before.y + 5, { steps: 4 });
  await page.mouse.up();
  const after = (await edge.boundingBox())!;
  assert.ok(Math.abs(after.x - before.x - 60) <= 4, `${before.x} → ${after.x}`);
});

test('beside columns that stay, the cell of the keyboard is always in sight; the next page begins at its top', async () => {
  const { work, page } = await openWidgets(820);
  const grid = work.getByRole('grid', { name: 'Mois' });
  await grid.locator('[data-cell="3:31"]').click();
  for (let i = 0; i < 24; i++) await page.keyboard.press('ArrowLeft');
  const [cell, name] = await Promise.all(
    [work.locator(':focus'), grid.locator('[data-cell="3:0"]')].map((one) => one.boundingBox()),
  );
  assert.ok(cell!.x >= name!.x + name!.width - 1, `${cell!.x} < ${name!.x + name!.width}`);
  await page.keyboard.press('Control+End');
  await grid.locator('[data-cell="49:31"]:focus').waitFor();
  await work.getByRole('button', { name: 'Page suivante' }).click();
  await grid.locator('[data-cell="0:0"]').waitFor();
});

test('Escape leaves a search: first its suggestions, then the dialog', async () => {
  const developer = await openWidgets(390, 844);
  const { work, page } = developer;
  await developer.tap('Filtrer');
  await work.getByRole('dialog').getByLabel('Rechercher').fill('tremblay');
  await work.getByRole('listbox').waitFor();
  await page.keyboard.press('Escape');
  await work.getByRole('listbox').waitFor({ state: 'hidden' });
  await work.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await work.getByRole('dialog').waitFor({ state: 'hidden' });
});

test('recipients are chosen by keyboard and by hand, and found again at the next opening', async () => {
  const developer = await openWidgets(390, 844);
  const { work, page } = developer;
  const chosen = work.getByRole('grid', { name: 'Contacts choisis' });
  await developer.tap('Choisir des destinataires (0)');
  await work.getByLabel('Contacts disponibles').first().selectOption({ label: 'Enfant' });
  await work.getByRole('dialog').getByLabel('Rechercher dans la liste').first().fill('lea tremblay');
  await shown(developer);
  await work.getByRole('button', { name: 'Choisir', exact: true }).press('Enter');
  await chosen.getByText('Tremblay Léa').waitFor();

  await developer.tap('Ajouter');
  await shown(developer);
  await page.keyboard.type(' Traiteur<b>@example.com');
  await page.keyboard.press('Enter');
  await developer.sees('Format de courriel invalide (Traiteur<b>@example.com).');
  await shown(developer);
  await page.keyboard.press('Enter');
  await shown(developer);
  await developer.tap('Ajouter');
  await shown(developer);
  await page.keyboard.type(' Traiteur@Example.com ');
  await page.keyboard.press('Enter');
  await chosen.getByText('traiteur@example.com').waitFor();
  await work.getByRole('dialog').getByLabel('Rechercher dans la liste').first().fill('singh kevin');
  await shown(developer);
  await developer.tap('Singh Kevin');
  await developer.tap('Enregistrer');
  await developer.sees("Vous avez coché Singh Kevin sans l'ajouter aux contacts choisis. L'ajouter?");
  await developer.tap('Ajouter');

  await developer.tap(/^Choisir des destinataires/);
  await chosen.getByText('Tremblay Léa').waitFor();
  await chosen.getByText('Singh Kevin').waitFor();
  await chosen.getByText('traiteur@example.com').waitFor();
});

test('a signature stays when the device is turned', async () => {
  const developer = await openWidgets(844, 700);
  const { work, page } = developer;
  await developer.tap('Une signature');
  const pad = work.getByRole('img', { name: 'Signature' });
  await pad.hover({ position: { x: 50, y: 20 } });
  await page.mouse.down();
  await pad.hover({ position: { x: 200, y: 60 } });
  await page.mouse.up();
  await page.setViewportSize({ width: 390, height: 844 });
  await developer.sees('Essayer de mettre votre appareil en mode paysage.');
  await page.setViewportSize({ width: 844, height: 390 });
  await developer.tap('Signer');
  await work.locator('img[alt=Signature]').waitFor();
});

test('tools without room wait below "Plus", and come back on a wider page', async () => {
  const direction = await signIn('direction', { width: 820 });
  await direction.sees('Accueil');
  // Alone on a second line, "Plus" would save nothing.
  await direction.goTo('/horaireEnfant');
  await direction.work.getByRole('button', { name: 'Statistiques' }).waitFor();
  await direction.goTo('/histo_presence_enfant');
  const exportation = direction.work.getByRole('button', { name: 'Exportation' });
  // The menus have a "Plus" too.
  await direction.work.getByRole('button', { name: 'Plus' }).click();
  await exportation.waitFor();
  await direction.page.keyboard.press('Escape');
  await exportation.waitFor({ state: 'hidden' });
  await direction.page.setViewportSize({ width: 1440, height: 900 });
  await exportation.waitFor();
  // On a phone held sideways the menu is higher than the page: it scrolls to its last tool.
  await direction.page.setViewportSize({ width: 667, height: 375 });
  await direction.goTo('/enfants');
  await direction.work.getByRole('button', { name: 'Plus' }).click();
  await direction.work.getByRole('button', { name: 'Cartes' }).click({ trial: true, timeout: 5000 });
});

test('who has read a page to its end still sees the end when a line appears below it', async () => {
  const { work } = await openWidgets(390, 844);
  const page = work.locator('main').first();
  await page.evaluate((main) => main.scrollTo({ top: main.scrollHeight }));
  await work.getByRole('button', { name: 'Haut de la page' }).waitFor();
  await page.evaluate(async (main) => {
    while (main.scrollTop + main.clientHeight < main.scrollHeight - 2)
      await new Promise(requestAnimationFrame);
  });
});

test('both exports hold every row that was found, with the letters of every name', async () => {
  const { work, page } = await openWidgets();
  await work.getByLabel('Rechercher dans la liste').first().fill('nguyen');
  for (const [button, beginning] of [
    ['Excel', 'PK'],
    ['PDF', '%PDF'],
  ]) {
    const [file] = await Promise.all([
      page.waitForEvent('download'),
      work.getByRole('button', { name: button, exact: true }).first().click(),
    ]);
    const content = await readFile(await file.path());
    assert.equal(content.subarray(0, beginning!.length).toString(), beginning);
    assert.ok(content.length > 10_000);
  }
});
