import { allowSound, beep } from './sound.ts';

test('what plays is what the first tap has loaded: Safari refuses any other sound', () => {
  const loaded: unknown[] = [];
  const played: unknown[] = [];
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(function (this: unknown) {
    loaded.push(this);
  });
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: unknown) {
    played.push(this);
  });
  allowSound([window]);
  document.body.click();
  beep();
  beep();
  expect(loaded).toHaveLength(1);
  expect(played).toEqual([loaded[0], loaded[0]]);
});
