import { Turns } from './turns.ts';

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** Places by name, in the order in which their turns came. */
function newLine(...places: (readonly [name: string, about?: readonly string[]])[]) {
  const turns = new Turns();
  const taken: string[] = [];
  const all = Object.fromEntries(places.map(([name, about]) => [name, { about }]));
  const take = (name: string) => turns.take(all[name]!).then(() => taken.push(name));
  for (const [name] of places) {
    turns.join(all[name]!);
    void take(name);
  }
  return { turns, taken, place: all, take };
}

test('who is stuck lets those pass that have nothing to do with it, and keeps its place', async () => {
  const { turns, taken, place, take } = newLine(
    ['Léa arrives', ['Léa']],
    ['Léa leaves', ['Léa']],
    ['Zoé arrives', ['Zoé']],
    ['a form'],
    ['Noé arrives', ['Noé']],
  );
  await settle();
  expect(taken).toEqual(['Léa arrives']);
  turns.stepAside(place['Léa arrives']!);
  await settle();
  expect(taken.slice(1)).toEqual(['Zoé arrives']);
  turns.leave(place['Zoé arrives']!);
  await settle();
  expect(taken.slice(2)).toEqual(['a form']);
  expect(turns.held()).toEqual([place['Léa arrives'], place['Léa leaves']]);
  void take('Léa arrives');
  for (const name of ['a form', 'Léa arrives', 'Léa leaves']) {
    turns.leave(place[name]!);
    await settle();
  }
  expect(taken.slice(3)).toEqual(['Léa arrives', 'Léa leaves', 'Noé arrives']);
});

test('a form waits for another one that is stuck: both send all that is pending', async () => {
  const { turns, taken, place } = newLine(['a form'], ['the next form']);
  await settle();
  turns.stepAside(place['a form']!);
  await settle();
  expect(taken).toEqual(['a form']);
  turns.leave(place['a form']!);
  await settle();
  expect(taken).toEqual(['a form', 'the next form']);
});

test('what comes from elsewhere holds up nothing here once it is stuck', async () => {
  const turns = new Turns();
  const [left, form] = [{ origin: 'yesterday' }, {}];
  turns.join(left);
  turns.join(form);
  await turns.take(left);
  const taken = turns.take(form);
  turns.stepAside(left);
  await taken;
});

test('work that must not meet a turn runs before the next one begins, and holds up nothing when it fails', async () => {
  const { turns, taken, place } = newLine(['a', ['a']], ['b', ['b']]);
  await settle();
  const failure = new Error('no such row');
  const report = vi.fn();
  vi.stubGlobal('reportError', report);
  turns.betweenTurns(() => {
    throw failure;
  });
  turns.betweenTurns(() => taken.push('work'));
  turns.leave(place['a']!);
  await settle();
  expect(taken).toEqual(['a', 'work', 'b']);
  expect(report).toHaveBeenCalledWith(failure);
});
