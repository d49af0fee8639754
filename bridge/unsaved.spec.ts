import { keepUnsaved, takeUnsaved } from './unsaved.ts';

beforeEach(() => localStorage.clear());

test('on a tablet that several people use, each finds her own last text once', async () => {
  await keepUnsaved('Chute', 'lea', 'unsavedHidden');
  await keepUnsaved('Fièvre', 'zoe', 'unsavedHidden');
  await keepUnsaved('Chute, bosse au front', 'lea', 'unsavedHidden');
  const take = (key: string) => takeUnsaved(key, 'unsavedHidden');
  expect(await take('tom')).toBeUndefined();
  expect([await take('zoe'), await take('lea')]).toEqual(['Fièvre', 'Chute, bosse au front']);
  expect([await take('zoe'), await take('lea')]).toEqual([undefined, undefined]);
  expect(localStorage).toHaveLength(0);
});
