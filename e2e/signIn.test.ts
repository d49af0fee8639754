import assert from 'node:assert/strict';
import { test } from 'node:test';
import { accountsOf } from '../server/accounts/accounts.ts';
import { arrive, backend, signIn } from './app.ts';

const phone = { width: 390, height: 844 };

test('a wrong password is explained, and the address stays for the next try', async () => {
  const direction = await arrive();
  await direction.signIn('direction', 'soleil');
  await direction.sees("L'adresse courriel ou le mot de passe est incorrect.");
  await direction.tap('OK');
  assert.equal(await direction.page.getByLabel('Adresse courriel').inputValue(), 'direction@demo.example');
  await direction.fill('Mot de passe', 'demo');
  await direction.tap('Se connecter');
  await direction.sees('Présence');
});

test('a locked account, a dead network and a server that answers nonsense are told apart', async () => {
  const educatrice = await arrive(phone);
  await educatrice.page.route('**/token', (route) => route.fulfill({ body: '<h1>Maintenance</h1>' }));
  await educatrice.signIn('educatrice');
  await educatrice.sees('Le serveur a donné une réponse inattendue.');
  await educatrice.tap('OK');
  await educatrice.page.unroute('**/token');

  await educatrice.page.context().setOffline(true);
  await educatrice.tap('Se connecter');
  await educatrice.sees('Le serveur est injoignable.');
  await educatrice.tap('OK');
  await educatrice.page.context().setOffline(false);

  accountsOf(backend.common).save('educatrice@demo.example', { blocked_until: Date.now() + 60_000 });
  await educatrice.tap('Se connecter');
  await educatrice.sees('Ce compte est verrouillé');
});

test('someone with several profiles chooses one; without a choice she is signed out', async () => {
  const multi = await arrive();
  await multi.signIn('multi');
  await multi.sees('Choisissez votre profil');
  await multi.tap('Fermer');
  await multi.sees('Bienvenue');

  await multi.signIn('multi');
  await multi.tap("Service de garde de l'École des Tilleuls");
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

  await direction.tap('Mon profil');
  await direction.tap('Se déconnecter');
  await direction.tap('Se déconnecter');
  await direction.sees('Bienvenue');
  await direction.page.goto(new URL('/menu/sub', direction.page.url()).href);
  await direction.sees('Bienvenue');
});
