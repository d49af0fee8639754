import type { Demo } from '../../demo.ts';
import type { Sexe } from './names.ts';
import type { Colour } from './png.ts';
import { colour, colours, Sheet } from './sheet.ts';

const width = 166;
const height = 226;

const grounds = colours('dcebf5 e6f0dc f7e9d7 eee3f3 f9e2e2 dff1ee f3efd6');
const shirts = colours('3c7a9e c8553d 5a8f5c d9a441 7a5c99 2f5d62 b0476b 4f6d8f');
/** Skin, and the shade of its cheeks. */
const skins = [
  'f3d3bd e8b39b',
  'ecc19c dda07a',
  'd9a47a c78960',
  'b87d55 a36741',
  '8a5a3c 774a30',
  '6b4430 5b3826',
].map(colours);
const hairs = colours('1c1a1a 2b1d16 4a2f1d 6f4a2a 9c6b3b c99a56 8c4a2b');
const ink = colour('33261f');

/** A small drawn face: enough to tell the cards of a group apart, and nobody's picture. */
export function portrait(
  { random, pick }: Pick<Demo, 'random' | 'pick'>,
  { sexe, teint, adult }: { sexe: Sexe; teint: number; adult: boolean },
): Buffer {
  const [skin, cheek] = skins[teint] as [Colour, Colour];
  const hairColour = pick(hairs.slice(0, [7, 4, 3, 2, 2, 2][teint]));
  const palette = [pick(grounds), pick(shirts), skin, cheek, hairColour, ink, colour('ffffff')];
  const [, shirt, face, blush, hair, line, white] = palette.keys();
  const sheet = new Sheet(width, height);
  const long = sexe === 'F' ? random() < 0.75 : random() < 0.08;
  const middle = width / 2;
  const [cy, rx, ry] = adult ? [98, 38, 50] : [106, 46, 50];

  if (long) sheet.ellipse(hair!, middle, cy + 18, rx + 13, ry + (adult ? 34 : 18));
  sheet.ellipse(shirt!, middle, height + 14, adult ? 76 : 62, adult ? 66 : 58);
  sheet.ellipse(face!, middle, cy + ry + 4, adult ? 16 : 14, 20);
  for (const side of [-1, 1]) sheet.ellipse(face!, middle + side * rx, cy + 4, 7, 10);
  sheet.ellipse(hair!, middle, cy - 8, rx + 6, ry + 4, (_, y) => y < cy + 4);
  const parting = middle + (random() - 0.5) * 50;
  const fringe = cy - ry * (0.35 + random() * 0.3);
  sheet.ellipse(face!, middle, cy, rx, ry, (x, y) => y > fringe + Math.abs(x - parting) * 0.18);
  if (!long && sexe === 'F')
    for (const side of [-1, 1]) sheet.ellipse(hair!, middle + side * (rx + 12), cy - 22, 13, 14);

  for (const side of [-1, 1]) {
    const eye = middle + side * rx * 0.42;
    sheet.ellipse(line!, eye, cy + 4, 4.4, 5.6);
    sheet.ellipse(white!, eye + 1.5, cy + 2, 1.6, 1.6);
    sheet.ellipse(blush!, middle + side * rx * 0.58, cy + 20, 8, 5);
  }
  const smile = cy + (adult ? 25 : 23);
  sheet.ellipse(line!, middle, smile, 12, 8, (_, y) => y > smile);
  sheet.ellipse(white!, middle, smile, 9, 4, (_, y) => y > smile);
  return sheet.toPng(palette);
}
