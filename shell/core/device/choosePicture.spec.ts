import { choosePicture } from './choosePicture.ts';

test('a picture is chosen in the page, where an iPhone tells of it, and nothing stays there', async () => {
  const asked = choosePicture('library');
  const entry = document.body.querySelector<HTMLInputElement>('input[type=file]')!;
  const photo = new File([], 'lea.jpg');
  Object.defineProperty(entry, 'files', { value: [photo] });
  entry.dispatchEvent(new Event('change'));
  expect(await asked).toBe(photo);
  expect(entry.isConnected).toBe(false);
});
