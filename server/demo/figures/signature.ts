import type { Demo } from '../../demo.ts';
import { png } from './png.ts';

const width = 240;
const height = 80;

/** A few loops of a pen, as a signature pad gives them. */
export function signature({ random }: Pick<Demo, 'random'>): string {
  const pixels = new Uint8Array(width * height);
  const loops = 3 + random() * 4;
  const tall = 14 + random() * 10;
  const phase = random() * 6;
  for (let t = 0; t < 1; t += 0.0008) {
    const x = 20 + t * 190 + Math.sin(t * loops * 6.3 + phase) * 14;
    const y = 42 + Math.cos(t * loops * 6.3 + phase) * tall * (1 - t * 0.6);
    for (const [dx, dy] of [
      [0, 0],
      [1, 0],
      [0, 1],
      [1, 1],
    ] as const)
      pixels[Math.round(y + dy) * width + Math.round(x + dx)] = 1;
  }
  const picture = png(
    width,
    [
      [255, 255, 255],
      [24, 36, 72],
    ],
    pixels,
  );
  return `data:image/png;base64,${picture.toString('base64')}`;
}

/** The director's, on every attendance sheet. */
export const signatureDirection = signature({ random: () => 0.6 });
