import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { droit } from '#domain/entities/codes';
import { arrive, backend, replaceVersion, signIn, until } from './app.ts';

const { cpe } = backend.databases;

test('the menus lead to the screens, and the last screen opens again', async () => {
  const direction = await signIn('direction');
  await direction.isAt('/accueil');
  await direction.open('Liste', 'Enfant');
  await direction.sees('Recherche avancée');
  await direction.page.reload();
  await direction.sees('Recherche avancée');
});

test('on a phone some entries stand behind a button', async () => {
  const direction = await signIn('direction', { width: 390, height: 844 });
  await direction.open('Signatures', 'Enfant');
  await direction.isAt('/signatures');
});

test('on a phone "Back" closes the dialog first, then leaves the screen; the menus rest meanwhile', async () => {
  const direction = await signIn('direction', { width: 390, height: 844 });
  await direction.isAt('/accueil');
  await direction.open('Présence');
  await direction.tap(/^Heures d/);
  const dialog = direction.work.getByRole('dialog');
  const back = () => direction.page.evaluate(() => history.back());
  await dialog.waitFor();
  await direction.isAccessible();
  await back();
  await dialog.waitFor({ state: 'hidden' });
  await direction.isAt('/presence');
  // The menus of the page around it, too.
  await direction.tap('Menu');
  await back();
  await direction.seesNo('À propos');
  await direction.isAt('/presence');
  await back();
  await direction.isAt('/accueil');
});

test('"Back" closes a dialog before a TV page, then leads to the screen behind that page', async () => {
  const direction = await signIn('direction');
  await direction.isAt('/accueil');
  await direction.open('Présence');
  await direction.isAt('/presence');
  await direction.open('Messages', 'TV');
  await direction.tap('Ajouter');
  await direction.fill('Texte du message', 'Sortie demain');
  const back = () => direction.page.evaluate(() => history.back());
  const dialog = direction.page.getByRole('dialog');
  await back();
  await dialog.waitFor({ state: 'hidden' });
  await direction.sees('Sortie demain');
  await back();
  await direction.seesNo('Sortie demain');
  await direction.isAt('/presence');
  await back();
  await direction.isAt('/accueil');
});

test('on a TV page a parent disturbs nobody; what is asked there comes before it, and a refused arrival too', async () => {
  const direction = await signIn('direction', { width: 820, height: 1180, query: 'device=android' });
  await direction.open('Présence');
  await direction.sees('Léa Tremblay');
  await direction.open('Menus', 'TV');
  await direction.sees('Semaine 1');
  const enfant = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!.id;
  await backend.app.inject({ method: 'POST', url: '/demo/parents', payload: { scene: 'arrivee', enfant } });
  await direction.work.locator('#ButtonPresenceHophop b').waitFor({ state: 'attached' });
  await direction.sees('Semaine 1');
  await direction.connect(false);
  await direction.tap('Mode hors-connexion');
  await direction.sees(/Une connexion Internet est requise/);
  await direction.connect(true);
  await direction.tap('Annuler');
  await direction.sees('Semaine 1');
  await direction.tap('Auj.');
  await direction.sees('Notifications');

  const { promise: isGone, resolve: refuse } = Promise.withResolvers<void>();
  const refusal = { status: 400, json: { Message: 'La journée est fermée.' } };
  await direction.intercept('**/SaveChanges*', (route) => isGone.then(() => route.fulfill(refusal)), 1);
  await direction.tap('Présent');
  await direction.open('Menus', 'TV');
  await direction.sees('Semaine 1');
  refuse();
  await direction.sees(/^À refaire/);
  await direction.sees(/Léa Tremblay.*La journée est fermée/);
  cpe.remove('presence_arrivee_depart', { personne_id: enfant });
});

test('who looks after the TV screens alone reads of a new version first, then finds her page, from her account too', async () => {
  const { id: personne_id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  const roles = cpe.all('role_personne', { personne_id });
  cpe.remove('role_personne', { personne_id });
  cpe.save('role_personne', { role_id: droit.ecransTv, personne_id });
  const cuisine = await arrive({ width: 390, height: 844 });
  const version = { courante: false, message: 'Mettez Tolvanex à jour.' };
  await cuisine.intercept('**/Version/getVersion*', (route) => route.fulfill({ json: version }));
  await cuisine.signIn('educatrice');
  await cuisine.tap('OK');
  await cuisine.tap('Ajouter');
  await cuisine.sees('Texte du message');
  await cuisine.tap('Retour');
  await cuisine.tap('Mon profil');
  await cuisine.tap('Mon compte');
  await cuisine.tap('Retour');
  await cuisine.sees('Ajouter');
  cpe.remove('role_personne', { personne_id });
  for (const role of roles) cpe.save('role_personne', role);
});

test('without a network, TV pages keep nobody from attendance, and what was changed there is saved later', async () => {
  const direction = await arrive({ width: 820, height: 1180 });
  const quick = { timeBeforeRetry: 200 };
  const settings = { http: quick, executeQuery: quick, saveChanges: quick };
  await direction.intercept('**/NetworkManager/getSettings', (route) => route.fulfill({ json: settings }));
  await direction.signIn('direction');
  await direction.open('Présence');
  await direction.sees('Maélie Thibault');
  await direction.open('Anniversaires', 'TV');
  const screen = cpe.one('screen', { description: 'Entrée principale' })!;
  await direction.sees('Entrée principale');
  await direction.page.context().setOffline(true);
  await direction.tap(/anniversaires des enfants/);
  await direction.tap('Enregistrer plus tard');
  await direction.tap('Maélie Thibault');
  await direction.sees('Maélie Thibault', 'Présente');
  await direction.open('Menus', 'TV');
  await direction.sees("Les écrans n'ont pas pu être chargés.");
  await direction.page.context().setOffline(false);
  await direction.tap('Réessayer');
  await direction.sees('Semaine 1');
  await until(() => cpe.one('screen', { id: screen.id })!.anniversaire !== screen.anniversaire);
  assert.notEqual(cpe.one('screen', { id: screen.id })!.anniversaire, screen.anniversaire);

  // What the server refuses then is told at attendance, from where its user finds her text again.
  await direction.open('Messages', 'TV');
  await direction.tap('Ajouter');
  await direction.fill('Texte du message', 'Soirée pyjama');
  await direction.page.context().setOffline(true);
  await direction.tap('Retour');
  await direction.tap('Enregistrer plus tard');
  await direction.sees('Maélie Thibault', 'Présente');
  await direction.intercept('**/SaveChanges', (route) => route.fulfill({ status: 400 }), 1);
  await direction.page.context().setOffline(false);
  await direction.tap('Revenir à mes modifications');
  await direction.sees(/est revenu/);
  assert.equal(
    await direction.page.getByLabel('Texte du message', { exact: true }).inputValue(),
    'Soirée pyjama',
  );
});

test('a phone held sideways shows children, and all that can be recorded of one', async () => {
  const educatrice = await signIn('educatrice', { width: 844, height: 390 });
  const devtools = await educatrice.page.context().newCDPSession(educatrice.page);
  const camera = 59;
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: camera, right: camera } });
  const card = educatrice.work.getByRole('button', { name: 'Léa Tremblay', exact: true });
  await card.waitFor();
  const first = (await educatrice.work.locator('app-carte').first().boundingBox())!;
  assert.ok(first.y < 200, `The first child stands ${first.y} px down.`);
  assert.ok(first.x >= camera, `The first child stands ${first.x} px from the edge, below the camera.`);
  await educatrice.isAccessible();
});

test('choosing another installation with the keyboard alone', async () => {
  const direction = await signIn('direction');
  const { keyboard } = direction.page;
  await direction.tap('Installation des Érables');
  await direction.sees('Installation de la Rivière');
  await keyboard.press('Escape');
  await direction.seesNo('Installation de la Rivière');
  await direction.tap('Installation des Érables');
  await direction.sees('Installation de la Rivière');
  // The close button, the current installation, the other one.
  for (const key of ['Tab', 'Tab', 'Tab', 'Enter']) await keyboard.press(key);
  await direction.seesNo('Installation des Érables');
  await direction.sees('Installation de la Rivière');
});

test('a frame that stayed open while a new version was installed still opens new screens', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence des enfants');
  await replaceVersion(direction, '**/assets/sub/*.js');
  await direction.work.locator('body').evaluate(() => (performance.now = () => 120_000));
  await direction.open('Liste', 'Enfant');
  await direction.sees('Recherche avancée');
});

test('a frame that loads itself anew every night leaves nothing of the old one in memory', async () => {
  const tablet = await signIn('educatrice', { query: 'device=android' });
  await tablet.open('Présence');
  await tablet.sees('Attente');
  const browser = await tablet.page.context().newCDPSession(tablet.page);
  await browser.send('Performance.enable');
  const documents = async () => {
    await browser.send('HeapProfiler.collectGarbage');
    const { metrics } = await browser.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'Documents')!.value;
  };
  let before = 0;
  // What the page reads ahead, while nobody taps, makes documents of its own.
  for (let now = await documents(); now > before; now = await documents()) {
    before = now;
    await pause(2000);
  }
  const loaded = tablet.page.waitForEvent('framenavigated');
  await tablet.work.locator('body').evaluate(() => location.reload());
  await loaded;
  await tablet.sees('Attente');
  let left = 0;
  for (let i = 0; i < 10 && (left = await documents()) > before; i++) await pause(500);
  assert.ok(left <= before, `${left} documents in place of ${before}`);
});

test('a dialog whose file is lost loads the page anew, also just after its start, but never under what is being typed', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  const body = direction.work.locator('body');
  const askForDialog = () =>
    body.evaluate((body) => {
      body.classList.add('former');
      body.dispatchEvent(new Event('click'));
      const gone = '/assets/sub/chunk-AAAAAAAA.js';
      void import(gone);
    });
  const isNew = () => direction.work.locator('body:not(.former) main').waitFor();
  await direction.fill('Rechercher', 'Léa');
  await askForDialog();
  await direction.sees(/Terminez ce que vous avez commencé/);
  await direction.open('Allergies');
  await isNew();
  await direction.sees('Allergies');
  await askForDialog();
  await isNew();
  await direction.sees('Allergies');
  await direction.page.context().setOffline(true);
  await askForDialog();
  await direction.sees(/Vérifiez votre connexion/);
});

test('a page that the user may not see says so, and the menus stay', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.goTo('/users');
  await educatrice.sees("Vous n'avez pas accès à cette page.");
  await educatrice.open('Présence');
  await educatrice.isAt('/presence');
});

test('a screen asked for while the connection is gone opens once it is back', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence des enfants');
  await direction.page.context().setOffline(true);
  await direction.open('Liste', 'Enfant');
  await direction.sees("Cette page n'a pas pu être chargée.");
  await direction.page.context().setOffline(false);
  await direction.tap('Réessayer');
  await direction.sees('Date naissance');
});

test('a TV page asked for while the connection is gone says so, and opens once it is back', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence des enfants');
  await direction.page.context().setOffline(true);
  await direction.open('Messages', 'TV');
  await direction.sees('Le serveur est injoignable.');
  await direction.page.context().setOffline(false);
  await direction.tap('Réessayer');
  // A browser that remembers the failure of a file gets it only with the whole page.
  const refused = direction.page.getByText('Cette partie de Tolvanex');
  const add = direction.page.getByRole('button', { name: 'Ajouter' });
  await refused.or(add).first().waitFor();
  if (await refused.isVisible()) {
    await direction.tap('Actualiser');
    await direction.sees('Présence des enfants');
    await direction.open('Messages', 'TV');
  }
  await direction.tap('Ajouter');
  await direction.sees('Texte du message');
});

test('a server that fails at the start costs nobody the session', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence des enfants');
  await direction.intercept('**/Token', (route) => route.fulfill({ status: 500 }), 1);
  await direction.intercept('**/Account/Roles?*', (route) => route.fulfill({ status: 500 }), 1);
  await direction.page.reload();
  await direction.sees("La session n'a pas pu être ouverte.");
  await direction.tap('Réessayer');
  await direction.sees('Présence des enfants');
});

test('a lost connection takes no icon away, and a dialog that needs it says so', async () => {
  // The sign-in has brought what tells of it; a page that has just opened does so after a second.
  const direction = await arrive({ width: 390, height: 844 });
  await direction.signIn('direction');
  await direction.sees('Présence');
  await direction.page.context().setOffline(true);
  await direction.open('Allergies');
  const empty = await direction.page
    .locator('app-icon:visible use')
    .evaluateAll((icons) => icons.filter((icon) => !(icon as SVGUseElement).getBBox().width).length);
  assert.equal(empty, 0);
  await direction.tap('Menu');
  await direction.tap(/^À propos/);
  await direction.sees('Le serveur est injoignable.');
});

test('on a phone a failure is told before the dialog that fills the page', async () => {
  const direction = await signIn('direction', { width: 390, height: 844 });
  await direction.tap(/Anniversaires de la semaine/);
  await direction.sees('Échéance');
  await direction.work.locator('body').evaluate(() => void Promise.reject(new Error('Serveur en panne')));
  await direction.work.getByText('Serveur en panne').first().click();
  await direction.work.getByText('Derniers messages').waitFor();
});
