import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arrive, backend, signIn, until } from './app.ts';

test('a screen that was just hung up shows the menu of the day and a photo', async () => {
  const mur = await arrive({ width: 1920, height: 1080 });
  await mur.page.goto(new URL('/tele', mur.page.url()).href);
  const code = await mur.page.locator('main b').innerText();

  const direction = await signIn('direction');
  await direction.open('Écrans', 'TV');
  await direction.tap('Ajouter');
  await direction.fill("Code de l'écran *", code);
  await direction.fill("Nom de l'écran *", 'Cuisine');
  await direction.tap('Ajouter');
  await direction.sees("Modèle d'affichage");
  await direction.tap('Retour');
  await direction.seesNo("Modèle d'affichage");

  await direction.open('Menus', 'TV');
  await direction.page.getByLabel('Écran', { exact: true }).selectOption('Cuisine');
  await direction.tap('Ajouter');
  await direction.tap('Ajouter une semaine');
  await direction.isAccessible();
  const today = new Date().toLocaleDateString('fr-CA', { weekday: 'long' });
  await direction.fill(today[0]!.toUpperCase() + today.slice(1), 'Tourtière de Noël');
  await direction.tap('Retour');
  await direction.sees('Tourtière de Noël');
  await direction.isAccessible();
  await mur.sees('Tourtière de Noël');

  // Whoever moves on at once has changed the look all the same.
  await direction.tap('Affichage');
  await direction.page.getByLabel('Opacité').fill('40');
  await direction.open('Photos', 'TV');
  await until(() => backend.databases.cpe.one('screen', { description: 'Cuisine' })?.menu_opacity === 40);
  assert.equal(backend.databases.cpe.one('screen', { description: 'Cuisine' })?.menu_opacity, 40);
  await direction.tap('Ajouter');
  await direction.tap('Ajouter une photo');
  await direction.tap("Banque d'images");
  await direction.tap('Repas et collations');
  await direction.tap('Image 2');
  await direction.sees(/Dimensions|partie choisie/);
  await direction.isAccessible();
  await direction.tap('OK');
  await direction.page.getByAltText('Photo 1').waitFor();
  await direction.tap('Retour');
  await mur.page.locator('#photo').waitFor({ state: 'visible' });
});

test('a finger pulls the list of screens down below its cards, and has it read anew', async () => {
  const direction = await signIn('direction', { width: 820, height: 1180, touch: true });
  await direction.open('Écrans', 'TV');
  await direction.sees('Entrée principale');
  backend.databases.cpe.save('screen', { description: 'Vestiaire' });
  const finger = await direction.page.context().newCDPSession(direction.page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', { x: 400, y: 700 });
  for (let y = 720; y <= 940; y += 20) await touch('touchMove', { x: 400, y });
  await touch('touchEnd');
  await direction.sees('Vestiaire');
});
