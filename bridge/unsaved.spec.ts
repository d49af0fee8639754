import { UnsavedText } from './unsaved.ts';

beforeEach(() => localStorage.clear());

test('on a tablet that several people use, each finds her own last text once', async () => {
  const texts = new UnsavedText('app');
  const keep = (text: string, key: string) => texts.keep(text, key, 'unsavedHidden');
  await keep('Chute', 'lea');
  await keep('Fièvre', 'zoe');
  await keep('Chute, bosse au front', 'lea');
  const take = (key: string) => texts.take(key, 'unsavedHidden');
  expect(await take('tom')).toBeUndefined();
  expect([await take('zoe'), await take('lea')]).toEqual(['Fièvre', 'Chute, bosse au front']);
  expect([await take('zoe'), await take('lea')]).toEqual([undefined, undefined]);
  expect(localStorage).toHaveLength(0);
});

test('the two applications keep and take their texts at once, and neither touches those of the other', async () => {
  const both = [new UnsavedText('app'), new UnsavedText('shell')];
  await Promise.all(both.map((texts, i) => texts.keep(`${i}`, 'lea', 'unsavedHidden')));
  expect(await Promise.all(both.map((texts) => texts.take('lea', 'unsavedHidden')))).toEqual(['0', '1']);
});
