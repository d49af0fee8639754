import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day } from '../server/time.ts';
import { type Device, backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;

/** An iPad that ended at iOS 16: whatever came to Safari later is taken away. */
const oldIpad: Device = {
  width: 820,
  height: 1180,
  touch: true,
  userAgent:
    'Mozilla/5.0 (iPad; CPU OS 16_7 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/16.6 Mobile/15E148 Safari/604.1',
  before: () => {
    const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values())) as object;
    const later: readonly (readonly [object, readonly string[]])[] = [
      [AbortSignal, ['any']],
      [Error, ['isError']],
      [FileSystemFileHandle.prototype, ['createWritable']],
      [iterator, ['drop', 'every', 'filter', 'find', 'flatMap', 'forEach', 'map', 'reduce', 'some']],
      [iterator, ['take', 'toArray']],
      [Map, ['groupBy']],
      [Map.prototype, ['getOrInsert', 'getOrInsertComputed']],
      [Math, ['sumPrecise']],
      [Object, ['groupBy']],
      [Promise, ['try', 'withResolvers']],
      [RegExp, ['escape']],
      [
        Set.prototype,
        ['difference', 'intersection', 'isDisjointFrom', 'isSubsetOf', 'isSupersetOf', 'union'],
      ],
      [Uint8Array, ['fromBase64', 'fromHex']],
      [Uint8Array.prototype, ['toBase64', 'toHex']],
      [URL, ['canParse', 'parse']],
    ];
    for (const [owner, names] of later) for (const name of names) Reflect.deleteProperty(owner, name);
    Reflect.deleteProperty(window, 'requestIdleCallback');
  },
};

test("an educator's morning on an old iPad: a child arrives, and her parents read how she slept", async () => {
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const note = 'Elle a dormi une heure.';
  const hasNote = () => cpe.all('journal', { personne_id: lea.id }).some((journal) => journal.note === note);
  const educatrice = await signIn('educatrice', oldIpad);
  await educatrice.open('Présence');
  await educatrice.tap('Léa Tremblay');
  await educatrice.sees('Léa Tremblay', 'Présente');
  await until(() => cpe.all('presence_debuts', { personne_id: lea.id, date: day() }).length === 1);
  await educatrice.open('Journal de bord');
  await educatrice.tap(/Léa/);
  await educatrice.fill('Note', note);
  await educatrice.tap('Enregistrer');
  await until(hasNote);
  assert.ok(hasNote());
});

test('an iPad, whose frames show only the first page of a report, opens it beside the application', async () => {
  const direction = await signIn('direction', oldIpad);
  await direction.sees('Accueil');
  await direction.goTo('/cumul');
  await direction.tap('Ouvrir le rapport');
  await until(() => direction.page.context().pages().length === 2);
  assert.equal(direction.page.context().pages().length, 2);
});
