import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { accountsOf } from '../server/accounts/accounts.ts';
import { application, devicesOf } from '../server/accounts/devices.ts';
import { codeAt, newSecret } from '../server/accounts/totp.ts';
import { beginGuess, forgetGuesses } from '../server/accounts/tries.ts';
import { arrive, backend, openTab, replaceVersion, signIn } from './app.ts';

const phone = { width: 390, height: 844 };
const { cpe } = backend.databases;
const devices = devicesOf(backend.common);
const codesForAdministrators = 68;
const codesForParents = 70;

afterEach(() => {
  devices.enforce('cpe', application, false);
  for (const { id } of cpe.all('client_option', { option_id: codesForAdministrators }))
    cpe.remove('client_option', { id });
});

test('a wrong password is explained, and the address stays for the next try', async () => {
  const direction = await arrive();
  await direction.signIn('direction', 'soleil');
  await direction.sees("L'adresse courriel ou le mot de passe est incorrect.");
  await direction.isAccessible();
  await direction.page.keyboard.press('Escape');
  assert.equal(await direction.page.getByLabel('Adresse courriel').inputValue(), 'direction@demo.example');
  await direction.fill('Mot de passe', 'demo');
  await direction.tap('Se connecter');
  await direction.sees('Présence');
});

test('a double tap on the first button opens the sign-in, and nothing in it', async () => {
  const educatrice = await arrive(phone);
  const button = educatrice.page.locator('#btnConnectWithEmail');
  const { x, y } = (await button.boundingBox())!;
  await educatrice.page.waitForTimeout(1000); // the dialog is there at the first tap
  // "Mot de passe oublié?" comes to lie there.
  await educatrice.page.mouse.click(x + 40, y + 30);
  await educatrice.page.waitForTimeout(150);
  await educatrice.page.mouse.click(x + 40, y + 30);
  await educatrice.page.keyboard.type('marie@');
  assert.equal(await educatrice.page.getByLabel('Adresse courriel').inputValue(), 'marie@');
});

test('a locked account, a dead network and a server that answers nonsense are told apart', async () => {
  const educatrice = await arrive(phone);
  const mend = await educatrice.intercept('**/token', (route) =>
    route.fulfill({ body: '<h1>Maintenance</h1>' }),
  );
  await educatrice.signIn('educatrice');
  await educatrice.sees('Le serveur a donné une réponse inattendue.');
  await educatrice.tap('OK');
  mend();

  await educatrice.page.context().setOffline(true);
  await educatrice.tap('Se connecter');
  await educatrice.sees('Le serveur est injoignable.');
  await educatrice.tap('OK');
  await educatrice.page.context().setOffline(false);

  const email = 'educatrice@demo.example';
  for (let n = 0; n < 30; n++) beginGuess(backend.common, { email, ip: `203.0.113.${n}`, device_id: '' });
  await educatrice.tap('Se connecter');
  await educatrice.sees('Ce compte est verrouillé');
  forgetGuesses(backend.common, email);
});

test('someone with several profiles chooses one; without a choice she is signed out', async () => {
  const multi = await arrive();
  await multi.signIn('multi');
  await multi.sees('Choisissez votre profil');
  await multi.tap('Fermer');
  await multi.sees('Bienvenue');

  await multi.signIn('multi');
  await multi.tap('Service de garde des Trois-Ruisseaux');
  await multi.sees('Présence');
});

test('on a phone the menus are tabs, and those without a place stand behind "Plus"', async () => {
  const direction = await signIn('direction', phone);
  await direction.open('Allergies');
  await direction.open('Liste', 'Enfant');

  await direction.tap('Menu');
  await direction.page.getByRole('switch', { name: 'Nouveau menu' }).click();
  await direction.tap('Employé');
  await direction.sees('Horaire');
});

test('the next day the session goes on without a password, until she signs out', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence');
  // A closed tab takes its session storage along, and the night the access token.
  await direction.page.evaluate(async () => {
    sessionStorage.clear();
    const { result } = await new Promise<IDBOpenDBRequest>((done) => {
      const request = indexedDB.open('session');
      request.onsuccess = () => done(request);
    });
    result.transaction('values', 'readwrite').objectStore('values').delete('id_token');
  });
  await direction.page.reload();
  await direction.sees('Présence');

  await direction.signOut();
  await direction.page.goto(new URL('/menu/sub', direction.page.url()).href);
  await direction.sees('Bienvenue');
});

test('a partner account signs in too, and signing out ends its session', async () => {
  const direction = await arrive();
  await direction.tap('Se connecter avec un compte partenaire');
  await direction.fill('Courriel', 'direction@demo.example');
  await direction.fill('Mot de passe', 'demo');
  await direction.tap('Se connecter');
  await direction.sees('Présence');
  // From another tab, also after the one that had signed in: the next person at this computer starts from nothing.
  const other = await openTab(direction);
  await other.sees('Présence');
  await other.signOut();
  await direction.sees('Bienvenue');
  await direction.page.reload();
  await direction.sees('Bienvenue');
  await direction.tap('Se connecter avec un compte partenaire');
  await direction.fill('Mot de passe', 'demo');
});

test('a service that asks for codes enrols a telephone once, then asks for its code', async () => {
  cpe.save('client_option', { client_id: 1, option_id: codesForAdministrators, value: 'true' });
  const direction = await arrive();
  await direction.signIn('direction');
  await direction.tap('Je ne peux pas balayer le code');
  const key = await direction.page.getByLabel('Clé de configuration').inputValue();
  const code = (later = 0) => codeAt(key.replaceAll(' ', ''), Date.now() + later);
  await direction.tap('Retour');
  await direction.fill('Code de vérification', code());
  await direction.tap('Se connecter');
  await direction.sees('Présence');

  await direction.signOut();
  await direction.signIn('direction');
  await direction.fill('Code de vérification', '000000');
  await direction.tap('Se connecter');
  await direction.sees("Ce code n'est pas valide");
  await direction.tap('OK');
  await direction.tap('Se connecter');
  // The one before has been used.
  await direction.fill('Code de vérification', code(30_000));
  await direction.tap('Se connecter');
  await direction.sees('Présence');
});

test('a parent who has lost her telephone comes in again once the house has reset her codes', async () => {
  const { id } = cpe.save('client_option', { client_id: 1, option_id: codesForParents, value: 'true' });
  accountsOf(backend.common).setOtp('parent@demo.example', newSecret());
  const [parent, direction] = await Promise.all([arrive(phone), signIn('direction')]);
  await parent.signIn('parent');
  await parent.sees('Code de vérification');
  await parent.seesNo('Je ne peux pas balayer le code');

  await direction.sees('Présence');
  await direction.goTo(`/enfant/${cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!.id}`);
  await direction.tap('Contacts');
  await direction.tap(/Marc-André/);
  await direction.tap('Réinitialiser la connexion multi-facteurs');
  await direction.tap('Réinitialiser');
  await direction.sees('a été réinitialisée avec succès');

  await parent.page.reload();
  await parent.signIn('parent');
  await parent.sees('Je ne peux pas balayer le code');
  cpe.remove('client_option', { id });
});

test('one wrong code in a sign-in by a partner is asked for again, without going back to the partner', async () => {
  const email = 'direction@demo.example';
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  accountsOf(backend.common).save(email, { otp: secret });
  cpe.save('client_option', { client_id: 1, option_id: codesForAdministrators, value: 'true' });
  const direction = await arrive(phone);
  await direction.tap('Se connecter avec un compte partenaire');
  await direction.fill('Courriel', email);
  await direction.fill('Mot de passe', 'demo');
  await direction.tap('Se connecter');
  await direction.fill('Code de vérification', '000000');
  await direction.tap('Se connecter');
  await direction.sees("Ce code n'est pas valide");
  await direction.tap('OK');
  await direction.fill('Code de vérification', codeAt(secret, Date.now()));
  await direction.tap('Se connecter');
  await direction.sees('Présence');
  accountsOf(backend.common).save(email, { otp: null });
});

test('where new devices wait for an approval, a director comes in by a code that her telephone receives', async () => {
  devices.enforce('cpe', application, true);
  const direction = await arrive(phone);
  await direction.signIn('direction');
  await direction.sees("Cet appareil n'est pas encore autorisé.");
  await direction.tap('SMS');
  await direction.sees('Nous venons de vous envoyer un code par SMS.');
  const { content } = backend.outbox.all('sms').at(-1)!;
  await direction.fill('Code de vérification', /\d{6}/.exec(String(content))![0]);
  await direction.tap('Se connecter');
  await direction.sees('Présence');
});

test('a new account is made, confirmed by e-mail and gets another password', async () => {
  const parent = await arrive(phone);
  const address = 'nouvelle.mere@famille.example';
  await parent.tap("conditions d'utilisation");
  await parent.sees('Conditions');
  await parent.isAccessible();
  await parent.tap('Fermer');
  await parent.tap('Créer un compte');
  await parent.fill('Adresse courriel', address);
  await parent.fill('Mot de passe', 'Soleil12!');
  await parent.fill('Confirmation', 'Soleil12!');
  await parent.page.getByRole('checkbox').check();
  // Impatient, and yet one account.
  await parent.page.getByRole('dialog').getByRole('button', { name: 'Créer un compte' }).dblclick();
  await parent.sees('Confirmez votre adresse courriel');
  await parent.tap('Annuler');
  await parent.tap('Mot de passe oublié?');
  await parent.tap('Envoyer le courriel');
  await parent.sees('Un courriel vient de vous être envoyé.');
  const letters = backend.outbox.all('email').filter(({ recipient }) => recipient === address);
  assert.equal(letters.length, 2);
});

test('a page that stayed open while a new version was installed still signs in', async () => {
  const direction = await arrive();
  await direction.page.clock.install();
  await direction.page.reload();
  await direction.signIn('direction', 'soleil');
  await direction.tap('OK');
  await direction.page.clock.runFor('02:00');
  await replaceVersion(direction, '**/*.js');
  await direction.fill('Mot de passe', 'demo');
  await direction.tap('Se connecter');
  await direction.sees('Présence');
});

test('a page whose file gets lost at the start comes by itself a moment later', async () => {
  const educatrice = await arrive(phone);
  const { page } = educatrice;
  await educatrice.sees('Bienvenue');
  const file = await page.evaluate(async () => {
    const names = performance.getEntriesByType('resource').map(({ name }) => name);
    const texts = await Promise.all(names.map((name) => fetch(name).then((answer) => answer.text())));
    return names[texts.findIndex((text) => text.includes('btnConnectWithEmail'))]!;
  });
  await educatrice.intercept(file, (route) => route.abort(), 1);
  await page.reload();
  await educatrice.sees('Bienvenue');
  // One that stays away does not make the page load itself for ever.
  const bring = await educatrice.intercept(file, (route) => route.abort());
  await page.reload();
  await educatrice.tap('Actualiser');
  await educatrice.sees("Cette page n'a pas pu être chargée.");
  bring();
  await educatrice.tap('Actualiser');
  await educatrice.sees('Bienvenue');
});

test('on a phone "Back" closes the message first, then the sign-in, and stays on the page', async () => {
  const educatrice = await arrive(phone);
  const dialogs = educatrice.page.locator('[role=dialog], [role=alertdialog]');
  await educatrice.signIn('educatrice', 'soleil');
  await educatrice.sees('OK');
  await educatrice.page.goBack();
  await dialogs.nth(1).waitFor({ state: 'hidden' });
  assert.equal(await dialogs.count(), 1);
  await educatrice.page.goBack();
  await dialogs.waitFor({ state: 'hidden' });
  await educatrice.signIn('educatrice');
  await educatrice.sees('Présence');
  // Nothing lies behind the work.
  await educatrice.page.goBack();
  assert.equal(educatrice.page.url(), 'about:blank');
});

test('"Back" at the question whether to return to the session returns to it', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.page.goto(new URL('/login', educatrice.page.url()).href);
  await educatrice.sees('Une session est déjà ouverte');
  await educatrice.page.goBack();
  await educatrice.sees('Présence');
});

test('the work whose files did not come while she typed is there all the same', async () => {
  const educatrice = await arrive();
  const files = '**/assets/sub/*.js';
  let isCut = true;
  await educatrice.page.route(files, (route) => (isCut ? route.abort() : route.continue()));
  await educatrice.work.locator('body').waitFor({ state: 'attached' });
  await educatrice.signIn('educatrice');
  await educatrice.page.getByRole('button', { name: 'Mon profil' }).waitFor();
  isCut = false;
  await educatrice.sees('Léa Tremblay');

  // While they stay away she reads why there is nothing.
  isCut = true;
  await educatrice.page.reload();
  await educatrice.sees("Cette page n'a pas pu être chargée");
  isCut = false;
  await educatrice.tap('Actualiser');
  await educatrice.sees('Léa Tremblay');
});

test('the work gets ready while she types, waits for her session, and is that of whoever signs in', async () => {
  const educatrice = await arrive();
  const work = educatrice.work.locator('body');
  const prepare = async () => {
    await work.waitFor({ state: 'attached' });
    await work.evaluate(() => (document.body.dataset['mark'] = 'prepared'));
  };
  const asked: string[] = [];
  educatrice.page.on('request', (request) => asked.push(request.url()));
  await prepare();
  await educatrice.signIn('educatrice');
  await educatrice.sees('Léa Tremblay');
  assert.equal(await work.evaluate(() => document.body.dataset['mark']), 'prepared');
  assert.ok(asked.some((url) => url.endsWith('/Metadata')));

  await educatrice.signOut();
  asked.length = 0;
  await prepare();
  await educatrice.signIn('ecole');
  await educatrice.sees('École des Trois-Ruisseaux');
  await educatrice.seesNo('Léa Tremblay');
  assert.equal(await work.evaluate(() => document.body.dataset['mark']), 'prepared');
  // The device has kept what it needs before the first question.
  assert.ok(!asked.some((url) => url.endsWith('/Metadata')));
});
