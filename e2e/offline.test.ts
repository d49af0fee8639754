import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day } from '../server/time.ts';
import { type Person, arrive, backend, signIn } from './app.ts';

const phone = { width: 390, height: 844, query: 'device=iphone' };

/** An educator with a phone, from which the connection is gone. */
async function workOffline(): Promise<Person> {
  const educatrice = await signIn('educatrice', phone);
  await educatrice.workOffline();
  return educatrice;
}

test('an educator goes to work without a connection, and opens the application again there', async () => {
  const educatrice = await workOffline();
  await educatrice.page.reload();
  await educatrice.sees('Présence');
  await educatrice.isAt('/presence');
  await educatrice.seesNo('Se connecter');
  await educatrice.sees('Zofia Martel', 'Arachides (EpiPen)');
});

test('attendance without a connection is that of the installation that was taken along', async () => {
  const direction = await signIn('direction', phone);
  await direction.workOffline('Installation de la Rivière');
  await direction.sees('Mamadou Désir');
  await direction.tap(/installation/);
  await direction.sees('Installation de la Rivière');
  await direction.seesNo('Installation des Érables');
});

test('what was noted without a connection waits for its house: sign-out says so, and another house hears nothing of it', async () => {
  const multi = await arrive(phone);
  const enter = async (house: string) => {
    await multi.signIn('multi');
    await multi.tap(house);
  };
  await enter('CPE La Ribambelle des Érables');
  await multi.workOffline();
  await multi.tap('Linh Nguyen-Lefebvre');
  await multi.sees('Enregistré sur cet appareil');
  await multi.connect(true);
  await multi.tap('Mode hors-connexion');
  await multi.tap('Connexion');
  await multi.sees('Nguyen-Lefebvre Linh');
  await multi.tap('Fermer');
  await multi.tap('Mon profil');
  await multi.tap('Se déconnecter');
  await multi.sees(/Cela reste sur cet appareil/);
  await multi.tap('Se déconnecter');
  await enter('Service de garde des Trois-Ruisseaux');
  await multi.sees('Présence');
  await multi.page.waitForTimeout(2000);
  await multi.seesNo(/Erreur cache locale|effectuées localement/);
  await multi.signOut();
  await enter('CPE La Ribambelle des Érables');
  await multi.sees('Nguyen-Lefebvre Linh');
});

test('two phones record one child without a connection, and one is switched off while it sends: she came once', async () => {
  const phones = [await workOffline(), await workOffline()] as const;
  for (const phone of phones) {
    await phone.tap('Léa Tremblay');
    await phone.sees('Enregistré sur cet appareil');
    await phone.connect(true);
    await phone.tap('Mode hors-connexion');
    await phone.tap('Connexion');
    await phone.sees(/Des modifications ont été effectuées localement/);
  }

  const [first, second] = phones;
  const stored = Promise.withResolvers<void>();
  await first.intercept('**/SaveChanges', (route) => route.fetch().then(() => stored.resolve()), 1);
  await first.tap('Mettre à jour');
  await stored.promise;
  await first.page.reload();
  for (const phone of phones) {
    await phone.sees(/Des modifications ont été effectuées localement/);
    await phone.tap('Mettre à jour');
    await phone.seesNo(/Des modifications ont été effectuées localement/);
    await phone.sees('Léa Tremblay', 'Présente');
  }

  // Sooner after the arrival was told, it would be a double tap.
  await second.page.waitForTimeout(1500);
  await second.tap('Léa Tremblay');
  for (const phone of phones) await phone.sees('Léa Tremblay', 'Partie');
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const punches = (type: 'presence_debuts' | 'presence_fins') =>
    cpe.all(type, { personne_id, date: day() }).length;
  assert.deepEqual([punches('presence_debuts'), punches('presence_fins')], [2, 1], 'one arrival from each');
  const stays = cpe.all('presence_histo', { personne_id }).filter(({ start_time }) => start_time! >= day());
  assert.equal(stays.length, 1);
});

test('what an educator noted without a connection is sent by the colleague who takes over her tablet', async () => {
  const tablet = await workOffline();
  await tablet.tap('Maélie Thibault');
  await tablet.sees('Enregistré sur cet appareil');
  await tablet.connect(true);
  await tablet.tap('Mode hors-connexion');
  await tablet.tap('Connexion');
  await tablet.sees(/Des modifications ont été effectuées localement/);
  await tablet.tap('Fermer');
  await tablet.signOut();
  await tablet.signIn('direction');
  await tablet.open('Présence');
  await tablet.sees(/Des modifications ont été effectuées localement/);
  // She reads the question first: a dialog takes no tap in the moment in which it opens.
  await tablet.page.waitForTimeout(500);
  await tablet.tap('Mettre à jour');
  await tablet.seesNo(/Des modifications ont été effectuées localement/);
  await tablet.sees('Maélie Thibault', 'Présente');
});

test('the network goes again before anything is sent, and the session is due at the next start: an educator still has her children', async () => {
  const educatrice = await workOffline();
  await educatrice.tap('Maélie Thibault');
  await educatrice.sees('Enregistré sur cet appareil');
  await educatrice.connect(true);
  await educatrice.tap('Mode hors-connexion');
  await educatrice.tap('Connexion');
  await educatrice.sees(/Des modifications ont été effectuées localement/);
  await educatrice.connect(false);
  await educatrice.page.clock.setSystemTime(Date.now() + 2 * 3600_000);
  await educatrice.page.reload();
  await educatrice.sees(/Le serveur est injoignable/);
  await educatrice.tap('Mode hors-connexion');
  await educatrice.sees('Maélie Thibault');
});

test('the network goes again on the way back online: she works on with the installation that she took along, and the parent who signs in after her is not offered her copies', async () => {
  const tablet = await signIn('direction', phone);
  await tablet.workOffline('Installation de la Rivière');
  const json = { executeQuery: { nbTryBeforeMessage: 1 }, http: { nbTryBeforeMessage: 1 } };
  await tablet.intercept('**/getSettings*', (route) => route.fulfill({ json }));
  let isSlow = false;
  await tablet.intercept('**/breeze/Breeze/*', (route) => {
    // Who she is, she still hears.
    if (/\/ping|document_type_defaut/.test(route.request().url())) return route.continue();
    return isSlow || route.abort();
  });
  await tablet.connect(true);
  await tablet.page.reload();
  const goOnline = async () => {
    await tablet.sees('Mamadou Désir');
    await tablet.tap('Mode hors-connexion');
    await tablet.tap('Connexion');
  };
  await goOnline();
  await tablet.sees('Réessayer');
  await tablet.tap('Mode hors-connexion');
  isSlow = true;
  await goOnline();
  await tablet.signOut();
  isSlow = false;
  await tablet.signIn('parent');
  await tablet.sees('Réessayer');
  await tablet.seesNo('Mode hors-connexion');
});
