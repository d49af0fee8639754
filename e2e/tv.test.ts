import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day, now } from '../server/time.ts';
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
  const { cpe } = backend.databases;
  const screen_id = cpe.one('screen', { description: 'Cuisine' })!.id;
  const [first, second] = cpe.all('installation');
  for (const { id } of [first!, second!]) cpe.save('screen_installation', { screen_id, installation_id: id });
  await direction.open('Anniversaires', 'TV');
  await direction.tap(new RegExp(`^Installations .*${second!.nom}`));
  await direction.tap(second!.nom!);
  await direction.tap('OK');
  const shown = () => cpe.all('screen_installation', { screen_id }).map((row) => row.installation_id);
  await until(() => shown().length < 2);
  assert.deepEqual(shown(), [first!.id]);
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

test("whoever looks at a menu and goes back deletes neither a colleague's empty one nor one whose weeks come late", async () => {
  const { cpe } = backend.databases;
  const source_id = cpe.one('source', { description: 'Menu' })!.id;
  const kept = cpe.all('source_detail', { source_id });
  const begun = cpe.save('source_detail', { source_id, date_debut: day() });
  for (const { id } of cpe.all('screen'))
    cpe.save('source_detail_screen', { source_detail_id: begun.id, screen_id: id });
  const direction = await signIn('direction');
  await direction.intercept('**/source_detail_calendrier*', (route) => route.fulfill({ json: [] }), 1);
  await direction.open('Menus', 'TV');
  for (const date of [day(), String(kept[0]!.date_debut)]) {
    await direction.tap(`À partir du ${date.slice(0, 10)}`);
    await direction.tap('Retour');
    await direction.seesNo('Ajouter une semaine');
  }
  await direction.sees('Semaine 1');
  assert.equal(cpe.all('source_detail', { source_id }).length, kept.length + 1);
  cpe.remove('source_detail', { id: begun.id });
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

test('a wall shows the hour of the house, goes on without a connection, and takes in a new version by itself', async () => {
  const { cpe } = backend.databases;
  const screen = cpe.one('screen', { description: 'Entrée principale' })!;
  const [missing] = cpe.all('source_detail_image');
  cpe.save('photo', { id: missing!.photo_id!, photo1: null });
  // One text ends today, the other does not.
  const source_id = cpe.one('source', { description: 'Alerte' })!.id;
  for (const [message, date_fin] of [
    ['Fermé cet après-midi', day()],
    ['Travaux au stationnement', day(1)],
  ] as const) {
    const detail = cpe.save('source_detail', { source_id, message, date_debut: day(), date_fin });
    cpe.save('source_detail_screen', { source_detail_id: detail.id, screen_id: screen.id });
  }
  cpe.save('screen', { id: screen.id, arrivee: true });
  const enfant = cpe.one('personne', { personne_type_id: -1, statut: 208 })!;
  const annonce = { presence_arrivee_depart_action_id: 100, presence_arrivee_depart_status_id: 1 };
  cpe.save('presence_arrivee_depart', { ...annonce, personne_id: enfant.id, date: now() });
  const mur = await arrive({ width: 1080, height: 1920, timezoneId: 'Asia/Tokyo' });
  const { page } = mur;
  await page.clock.install({ time: '2020-02-02T02:02:00' });
  await page.goto(new URL(`/tele?code=${screen.register_id}`, page.url()).href);
  const photo = page.locator('#photo img');
  await photo.waitFor();
  await mur.sees(new RegExp(`^${new Date().getHours()} h`));

  const textsOf = async (zone: string) => {
    const texts: (string | null)[] = [];
    for (let turn = 0; turn < 4; turn++) {
      await page.clock.runFor(8000);
      texts.push(await page.locator(zone).textContent());
    }
    return texts.join('\n');
  };

  await page.context().setOffline(true);
  assert.match(await textsOf('#message'), /Arrivées prévues/);
  await page.clock.fastForward('01:00:00');
  assert.doesNotMatch(await textsOf('#message'), /Arrivées prévues/);
  for (let turn = 0; turn < 3; turn++) {
    await page.clock.runFor(8000);
    assert.ok(await photo.evaluate((picture: HTMLImageElement) => picture.naturalWidth));
  }
  // The menu of yesterday is not that of today.
  await mur.sees('Au menu');
  await page.clock.fastForward('24:00:00');
  await mur.seesNo('Au menu');
  const alertes = await textsOf('#alerte');
  assert.match(alertes, /Travaux au stationnement/);
  assert.doesNotMatch(alertes, /Fermé cet après-midi/);
  await page.context().setOffline(false);

  await mur.intercept('**/tele*', async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ body: `${await answer.text()}<p>Nouvelle version</p>`, contentType: 'text/html' });
  });
  await page.clock.fastForward('01:00:00');
  await mur.sees('Nouvelle version');
});
