/*
 * Checks that a tap on a child's card shows at once and ends as exactly one stored arrival,
 * whatever happens to the network, the page or the session in between. A test takes names from
 * `awaited`, taps them, follows the card with `isThere` and the database with `areStored`, and
 * then counts rows with `arrivalsOf`. Cards and rows are matched by full name through `idOf`. The
 * tests share one database, so those that change an option or add a note undo it at their end, and
 * the last test must stay last.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import type { SimulatedDevice } from '#bridge/device';
import { sql } from '../server/sql.ts';
import { day } from '../server/time.ts';
import { type Person, backend, openTab, signIn, until } from './app.ts';

const { cpe } = backend.databases;

/** Each journey finds the same children awaited: only the boards at the doors have recorded arrivals. */
beforeEach(() => void cpe.remove('presence_debuts', sql`date >= ${day()} AND puce_id IS NULL`));

/** Children who are awaited, as their cards name them. */
async function awaited(person: Person): Promise<string[]> {
  // `evaluateAll` doesn't wait and would return an empty list on a page that is still loading; a
  // child known to be there shows that the cards stand.
  await person.sees('Léa Tremblay');
  const cards = person.work.locator('app-carte.attente > .carte');
  return cards.evaluateAll((buttons) => buttons.map((button) => button.getAttribute('aria-label')!));
}

/** A card shortens long names; its button has them whole. */
const card = ({ work }: Person, enfant: string) =>
  work.locator('app-carte').filter({ has: work.locator(`[aria-label="${enfant}"]`) });
/** A tap shows at once; a page that loads may take longer. */
const isThere = (person: Person, enfant: string, timeout = 1000) =>
  card(person, enfant)
    .filter({ hasText: /Présente?/ })
    .waitFor({ timeout });

/** Pixels from the top of the screen's content, wherever it is scrolled to. */
const placeOf = (person: Person, enfant: string) =>
  card(person, enfant).evaluate(
    (element) => element.getBoundingClientRect().top + element.closest('main')!.scrollTop,
  );

/**
 * The name must be first name, space, last name, as on the card's label. An unknown name throws
 * here instead of giving a count of zero.
 */
const idOf = (name: string) =>
  cpe.all('personne', { personne_type_id: -1 }).find(({ prenom, nom }) => `${prenom} ${nom}` === name)!.id;

async function tellParents(scene: string, enfant: string): Promise<void> {
  // The request is injected into the server directly, so it gets through whatever the state of the
  // browser's network.
  const answer = await backend.app.inject({
    method: 'POST',
    url: '/demo/parents',
    payload: { scene, enfant: idOf(enfant) },
  });
  assert.equal(answer.statusCode, 200);
}

/** A device whose clock is fast may be in the next day already. */
const arrivalsOf = (name: string) =>
  cpe.all('presence_debuts', { personne_id: idOf(name) }).filter(({ date }) => date! >= day()).length;
/**
 * A count of 0 keeps the wait going, but 2 would end it as well as 1. That is why the tests still
 * compare the exact counts afterwards.
 */
const areStored = (...enfants: string[]) => until(() => enfants.every(arrivalsOf));

test('the network is cut in the middle of ten taps: every card changes at once, and every arrival is there once', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const enfants = (await awaited(educatrice)).slice(0, 10);
  assert.equal(enfants.length, 10);
  // The tenth card is measured before the first tap. If cards moved as they change, the nine taps
  // above it would shift it.
  const before = await placeOf(educatrice, enfants[9]!);
  for (const [i, enfant] of enfants.entries()) {
    // Taps 0 to 3 go out with a network. The cut comes before the fifth, which leaves six arrivals
    // waiting: the 6 shown after the loop and the six zeros counted further down.
    if (i === 4) {
      await areStored(...enfants.slice(0, i));
      // Their answers are back too.
      await pause(500);
      await educatrice.page.context().setOffline(true);
    }
    await educatrice.tap(enfant);
    await isThere(educatrice, enfant);
  }
  await educatrice.sees('Pas encore enregistré : 6');
  // Cards that move are tapped in place of others.
  assert.equal(await placeOf(educatrice, enfants[9]!), before);
  // Whoever asks for the latest now must not be held up by it.
  await educatrice.tap('Actualiser');
  await educatrice.sees('Pas de connexion. Vous pouvez continuer.');
  // French elides before a vowel, so the label may read `Heures de Léa` or `Heures d’Alice`.
  await educatrice.tap(new RegExp(`^Heures d(e |’)${enfants[0]}`));
  await educatrice.sees('Arrivée', 'Application');
  await educatrice.tap('Fermer');
  await educatrice.tap('Mon profil');
  await educatrice.tap('Se déconnecter');
  await educatrice.sees(/seront envoyées à la prochaine connexion/);
  await educatrice.tap('Annuler');
  // Neither the refresh nor the cancelled sign-out has sent or dropped anything: the six are still
  // on the device alone.
  assert.deepEqual(enfants.slice(4).map(arrivalsOf), [0, 0, 0, 0, 0, 0]);
  await educatrice.page.context().setOffline(false);
  await educatrice.seesNo(/Pas encore enregistré/);
  // The first four must not be sent a second time along with the six that waited.
  assert.deepEqual(
    enfants.map(arrivalsOf),
    enfants.map(() => 1),
  );
});

test('an educator looks something up while the network is gone, and finds her cards again', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Journal de bord');
  await educatrice.sees('Tremblay');
  await educatrice.open('Présence');
  await awaited(educatrice);
  // Both screens have been opened once before the cut, so what follows depends on what the page
  // has kept from them.
  await educatrice.page.context().setOffline(true);
  await educatrice.open('Journal de bord');
  await educatrice.isAt('/journaux');
  await educatrice.open('Présence');
  await educatrice.tap('Léa Tremblay');
  await isThere(educatrice, 'Léa Tremblay');
  // Long enough for the journals to ask about the network.
  await pause(30_000);
  await educatrice.seesNo('Réessayer');
  await educatrice.page.context().setOffline(false);
  await areStored('Léa Tremblay');
  assert.equal(arrivalsOf('Léa Tremblay'), 1);
});

test("a parent's note stays on the card of an educator who has read her own schedule before the network goes", async () => {
  const {
    id: personne_id,
    bc_id,
    mf_id,
    installation_id,
  } = cpe.one('personne', { id: idOf('Léa Tremblay') })!;
  const enfant = { personne_id, bc_id, mf_id, installation_id };
  // The note covers today, from the start of this day to the start of the next.
  const jour = { start_time: day(), end_time: day(1), type: 0, mod: 1 };
  const { id } = cpe.save('horaire', { ...enfant, ...jour, note_employe: 'Sa tante vient la chercher.' });
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  await educatrice.sees('Léa Tremblay', 'Note');
  await educatrice.open('Horaire', 'Employé');
  await educatrice.sees(/Heures totales/);
  await educatrice.page.context().setOffline(true);
  await educatrice.open('Présence');
  await educatrice.sees('Léa Tremblay', 'Note');

  // So it does for a director who has planned her staff, or looked at the children's next weeks.
  for (const path of ['/listeRappel', '/horaireEnfant']) {
    // A new sign-in for each path, so that the second round doesn't profit from what the first has
    // loaded.
    const direction = await signIn('direction');
    await direction.open('Présence');
    await direction.sees('Léa Tremblay', 'Note');
    await direction.goTo(path);
    // The second tap waits for what the first has loaded.
    await direction.tap('Semaine suivante');
    await direction.tap('Semaine suivante');
    await direction.page.context().setOffline(true);
    await direction.open('Présence');
    await direction.sees('Léa Tremblay', 'Note');
  }
  // Other tests use the same child, and her card would go on showing the note.
  cpe.remove('horaire', { id });
});

test('the network goes as soon as the cards stand, and the session is due: nothing covers them, and children arrive', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  await educatrice.page.context().setOffline(true);
  // Each frame has a `Date` of its own, so the clock is moved in all of them. The bound original
  // keeps the replacement from calling itself. It runs 3,590 seconds ahead, ten short of an hour;
  // `new Date()` without arguments still gives the real time.
  for (const frame of educatrice.page.frames()) {
    await frame.evaluate(() => {
      const now = Date.now.bind(Date);
      Date.now = () => now() + 3_590_000;
    });
  }
  await educatrice.tap('Actualiser');
  // Long enough for a call that is stuck to ask about the network.
  await pause(15_000);
  await educatrice.tap(enfant!);
  await isThere(educatrice, enfant!);
  await educatrice.page.context().setOffline(false);
  await areStored(enfant!);
  assert.equal(arrivalsOf(enfant!), 1);
});

test('the browser is killed while the network is silent: every arrival is there once, whichever tab opens first', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const enfants = (await awaited(educatrice)).slice(0, 4);
  // The first one is stored, but its answer gets lost.
  await educatrice.page.route('**/SaveChanges', (route) => void route.fetch());
  for (const enfant of enfants) {
    await educatrice.tap(enfant);
    await isThere(educatrice, enfant);
  }
  // The count is 4 although one arrival is already in the database: without an answer the page
  // can't know that. The other three wait behind it, hence 1, 0, 0, 0 below.
  await educatrice.sees('Pas encore enregistré : 4');
  await areStored(enfants[0]!);
  assert.deepEqual(enfants.map(arrivalsOf), [1, 0, 0, 0]);
  // The route was set on this page alone and goes with it. The tabs opened next reach the server
  // normally.
  await educatrice.page.close();

  // Both tabs open at the same time and find the same four arrivals waiting. One of these is
  // stored already, so sending it again must not add a row, and neither must two tabs sending at
  // once.
  const tabs = await Promise.all([openTab(educatrice), openTab(educatrice)]);
  for (const tab of tabs) {
    await tab.open('Présence');
    await tab.sees('Léa Tremblay');
    for (const enfant of enfants)
      await card(tab, enfant)
        .filter({ hasText: /Présente?/ })
        .waitFor();
    await tab.seesNo(/Pas encore enregistré/);
  }
  await areStored(...enfants);
  assert.deepEqual(enfants.map(arrivalsOf), [1, 1, 1, 1]);
});

test('what waits at the sign-out is sent by the colleague who takes the tablet over', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  // Just the saves fail; the sign-out and the next sign-in still reach the server. Calling `mend`
  // lifts the block.
  const mend = await educatrice.intercept('**/SaveChanges', (route) => route.abort());
  await educatrice.tap(enfant!);
  await educatrice.sees('Pas encore enregistré : 1');
  await educatrice.signOut();
  mend();
  // Mending the network is not enough while nobody is signed in: the arrival goes out after the
  // colleague has signed in.
  assert.equal(arrivalsOf(enfant!), 0);
  await educatrice.signIn('direction');
  await educatrice.open('Présence');
  await card(educatrice, enfant!)
    .filter({ hasText: /Présente?/ })
    .waitFor();
  await areStored(enfant!);
  assert.equal(arrivalsOf(enfant!), 1);
});

test('a double tap records one arrival', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  await educatrice.work.getByRole('button', { name: enfant, exact: true }).dblclick();
  await isThere(educatrice, enfant!);
  await areStored(enfant!);
  // A second save would come a little after the first. Counting at once could find 1 too early.
  await pause(500);
  assert.equal(arrivalsOf(enfant!), 1);
});

test('who chooses in the popup goes on to the next child at once; a double tap on the choice reaches no card behind it', async () => {
  const { id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  // With this option at 0 a tap on a card opens the popup instead of recording the arrival
  // directly. It is set before the sign-in and put back to 1 at the end for the tests that follow.
  cpe.save('user_option', { id, presence_click_simple: 0 });
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  // The second card in the list is tapped first, and the first card is the next child.
  const [next, first] = await awaited(educatrice);
  const { page, work } = educatrice;
  await educatrice.tap(first!);
  const choice = work.getByRole('button', { name: 'P Présent' });
  // She has read it by then.
  await choice.click({ trial: true });
  // Both places are measured beforehand, because the clicks must hit fixed points on the screen
  // whatever lies there by then. A locator would look for the button again and wait for it.
  const { x, y } = (await choice.boundingBox())!;
  const nextCard = (await card(educatrice, next!).boundingBox())!;
  await page.mouse.click(x + 30, y + 30);
  await pause(100);
  // The popup's button was here 100 ms ago. This second half of a double tap must be swallowed,
  // while the click right after it, on the next card, must count and open that child's popup.
  await page.mouse.click(x + 30, y + 30);
  await page.mouse.click(nextCard.x + 30, nextCard.y + 30);
  await educatrice.tap('P Présent');
  for (const enfant of [first!, next!]) await isThere(educatrice, enfant);
  cpe.save('user_option', { id, presence_click_simple: 1 });
});

test('a tap counts when its card goes from the screen at once, and a page that closes then asks first', async () => {
  const direction = await signIn('direction');
  await direction.open('Présence');
  const [first, second, third] = await awaited(direction);
  await direction.tap(first!);
  // Dismissing the question keeps the page open. The handler has to stand before the reload, which
  // asks from inside the call below.
  direction.page.once('dialog', (question) => question.dismiss());
  const button = (enfant: string) => direction.work.getByRole('button', { name: enfant, exact: true });
  // In one go: nobody's fingers are as fast as the rows are made here, but a cheap tablet takes longer.
  await button(second!).evaluate((element: HTMLElement) => {
    element.click();
    // The cards may live in a frame, so it is the top window that reloads.
    top!.location.reload();
  });
  await isThere(direction, second!, 5000);
  // The filter is looked up beforehand, so that one call in the page can click the card and then
  // the filter with nothing in between. The filter takes the children's cards off the screen.
  const employes = await direction.work.getByRole('button', { name: 'Employés' }).elementHandle();
  await button(third!).evaluate((element: HTMLElement, filter) => {
    element.click();
    (filter as HTMLElement).click();
  }, employes);
  await areStored(first!, second!, third!);
  assert.deepEqual([first!, second!, third!].map(arrivalsOf), [1, 1, 1]);
});

test('an arrival that the server refuses for good leaves the card, and the educator learns it', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  // Here the server does answer, and with an error from its database. An aborted request leaves
  // the arrival waiting for another try; this one must be given up and the card set back to
  // awaited.
  await educatrice.page.route('**/SaveChanges', (route) =>
    route.fulfill({
      status: 500,
      json: { InnerException: { ExceptionType: 'System.Data.Entity.Infrastructure.DbUpdateException' } },
    }),
  );
  await educatrice.tap(enfant!);
  await educatrice.sees(/Recharger/);
  // The message names the child and the choice that was lost, so that she can enter it again.
  await educatrice.sees(`${enfant}, « Présent »`);
  await card(educatrice, enfant!)
    .filter({ hasText: /Attendue?/ })
    .waitFor();
  assert.equal(arrivalsOf(enfant!), 0);
});

test('two children spend the day in another group, which then goes home at once', async () => {
  const direction = await signIn('direction');
  await direction.open('Présence');
  const enfants = (await awaited(direction)).slice(0, 2);
  const tap = (enfant: string, modifiers?: ['Control']) =>
    direction.work.getByRole('button', { name: enfant, exact: true }).click({ modifiers });
  for (const enfant of enfants) await tap(enfant);
  // The tap with Control begins a selection; the plain tap after it adds the second child instead
  // of acting on the card.
  await tap(enfants[0]!, ['Control']);
  await tap(enfants[1]!);
  await direction.tap('Déplacer');
  await direction.tap('Les Poussins');
  await direction.tap('Tous');
  // The same name is tapped for two purposes: first as the group the children move to, then, after
  // `Tous`, as the group to show.
  await direction.tap('Les Poussins');
  for (const enfant of enfants) await isThere(direction, enfant);
  await direction.tap('Arrivée/Départ en lot');
  await direction.tap('Départ en lot');
  await direction.sees('Tous les enfants du groupe Les Poussins ont quittés ?');
  await direction.tap('Oui');
  for (const enfant of enfants) {
    await card(direction, enfant)
      .filter({ hasText: /Partie?/ })
      .waitFor();
  }
  // Who had not come does not leave.
  await direction.sees('Léa Tremblay', 'Attendue');
  const fins = () => cpe.all('presence_fins', { personne_id: enfants.map(idOf), date: day() });
  await until(() => fins().length === 2);
  assert.equal(fins().length, 2);
});

test("a parent's notice arrives with its sound, and the answer records the arrival", async () => {
  const educatrice = await signIn('educatrice', { width: 820, height: 1180, query: 'device=iphone' });
  // The function is sent to the page as source text and run there, so it can use its argument but
  // no variable from this file.
  const device = <T>(read: (device: SimulatedDevice) => T) =>
    educatrice.page.evaluate(`(${read.toString()})(window.device)`) as Promise<T>;
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  // Nothing beeps in the first moments of the screen.
  await pause(3000);
  await tellParents('arrivee', enfant!);
  await educatrice.sees('Notifications');
  await educatrice.sees("L'enfant est arrivé");
  // One notice, one beep: a screen that fetches the notice again must not sound again.
  assert.equal(await device(({ script }) => script.beeps), 1);
  await educatrice.tap('Présent');
  await educatrice.seesNo('Notifications');
  await isThere(educatrice, enfant!);
  await areStored(enfant!);
  assert.equal(arrivalsOf(enfant!), 1);
  const avis = cpe.all('presence_arrivee_depart').at(-1)!;
  // The answer must close the notice as well as record the arrival.
  assert.equal(avis.presence_arrivee_depart_status_id, 2);
});

test('a morning without a connection: every arrival is on the device, and then on the server once', async () => {
  const educatrice = await signIn('educatrice', { width: 390, height: 844, query: 'device=iphone' });
  await educatrice.workOffline();

  const enfants = (await awaited(educatrice)).slice(0, 5);
  for (const enfant of enfants.slice(0, 3)) {
    await educatrice.tap(enfant);
    await isThere(educatrice, enfant);
  }
  // Time for the device to write the three arrivals down before the reload throws the page's
  // memory away.
  await pause(1000);
  await educatrice.page.reload();
  await educatrice.sees('Léa Tremblay');
  for (const enfant of enfants.slice(0, 3)) await isThere(educatrice, enfant);
  // Two more follow after the reload, so the update must send arrivals from both before and after
  // it.
  for (const enfant of enfants.slice(3)) {
    await educatrice.tap(enfant);
    await isThere(educatrice, enfant);
  }
  await pause(1000);
  // Nothing has reached the server yet. Without this check the ones at the end could have come
  // from an ordinary save.
  assert.deepEqual(enfants.map(arrivalsOf), [0, 0, 0, 0, 0]);

  await educatrice.connect(true);
  await educatrice.tap('Mode hors-connexion');
  await educatrice.tap('Connexion');
  await educatrice.sees('Des modifications ont été effectuées localement depuis la dernière connexion.');
  await educatrice.tap('Mettre à jour');
  await educatrice.sees('Léa Tremblay');
  for (const enfant of enfants) await isThere(educatrice, enfant, 30_000);
  assert.deepEqual(enfants.map(arrivalsOf), [1, 1, 1, 1, 1]);
});

// Its notices stay for everybody else: it comes last.
test('a double tap answers one notice, and not the next one, which takes its place', async () => {
  const educatrice = await signIn('educatrice', { width: 390, height: 844 });
  const enfants = (await awaited(educatrice)).slice(0, 2);
  for (const enfant of enfants) await tellParents('arrivee', enfant);
  await educatrice.sees('Effacer tout');
  // This locator would find the next notice as soon as the first is gone, so the taps below go to
  // a point on the screen, as a finger does.
  const present = educatrice.work.getByRole('button', { name: 'Présent', exact: true }).first();
  await present.click({ trial: true });
  const { x, y } = (await present.boundingBox())!;
  const tap = () => educatrice.page.mouse.click(x + 20, y + 20);
  await tap();
  // Long enough for the next notice to move up under the finger, short enough for a double tap.
  await pause(150);
  await tap();
  await educatrice.seesNo('Effacer tout');
  // The test counts on the first child's notice standing on top. The second child must still have
  // no arrival after the pause.
  await areStored(enfants[0]!);
  await pause(500);
  assert.deepEqual(enfants.map(arrivalsOf), [1, 0]);
});
