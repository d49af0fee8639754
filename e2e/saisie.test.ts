import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { day } from '../server/time.ts';
import { type Person, backend, signIn } from './app.ts';

const { cpe } = backend.databases;

/** Children who are awaited, as their cards name them. */
async function awaited(person: Person): Promise<string[]> {
  await person.sees('Léa Tremblay');
  const cards = person.work.locator('app-carte.attente > .carte');
  return cards.evaluateAll((buttons) => buttons.map((button) => button.getAttribute('aria-label')!));
}

/** A card shortens long names; its button has them whole. */
const card = ({ work }: Person, enfant: string) =>
  work.locator('app-carte').filter({ has: work.locator(`[aria-label="${enfant}"]`) });
const isThere = (person: Person, enfant: string) =>
  card(person, enfant)
    .filter({ hasText: /Présente?/ })
    .waitFor({ timeout: 1000 });

const arrivalsOf = (name: string) => {
  const enfant = cpe
    .all('personne', { personne_type_id: -1 })
    .find(({ prenom, nom }) => `${prenom} ${nom}` === name);
  return cpe.all('presence_debuts', { personne_id: enfant!.id }).filter(({ date }) => date === day()).length;
};

test('the network is cut in the middle of ten taps: every card changes at once, and every arrival is there once', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const enfants = (await awaited(educatrice)).slice(0, 10);
  assert.equal(enfants.length, 10);
  for (const [i, enfant] of enfants.entries()) {
    if (i === 4) await educatrice.page.context().setOffline(true);
    await educatrice.tap(enfant);
    await isThere(educatrice, enfant);
  }
  await educatrice.sees('Pas encore enregistré : 6');
  assert.deepEqual(enfants.slice(4).map(arrivalsOf), [0, 0, 0, 0, 0, 0]);
  await educatrice.page.context().setOffline(false);
  await educatrice.seesNo(/Pas encore enregistré/);
  assert.deepEqual(
    enfants.map(arrivalsOf),
    enfants.map(() => 1),
  );
});

test('a double tap records one arrival', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  await educatrice.work.getByRole('button', { name: enfant, exact: true }).dblclick();
  await pause(500);
  await isThere(educatrice, enfant!);
  assert.equal(arrivalsOf(enfant!), 1);
});

test('an arrival that the server refuses for good leaves the card, and the educator learns it', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  const [enfant] = await awaited(educatrice);
  await educatrice.page.route('**/SaveChanges', (route) =>
    route.fulfill({
      status: 500,
      json: { InnerException: { ExceptionType: 'System.Data.Entity.Infrastructure.DbUpdateException' } },
    }),
  );
  await educatrice.tap(enfant!);
  await educatrice.sees(`${enfant}, « Présent »`);
  await educatrice.sees(/Recharger/);
  await card(educatrice, enfant!)
    .filter({ hasText: /Attendue?/ })
    .waitFor();
  assert.equal(arrivalsOf(enfant!), 0);
});
