import type { Demo } from '../../demo.ts';
import { canvas } from './png.ts';

const [width, height] = [1200, 400];
/** Half as wide as the line, in pixels. */
const pen = 4;
const ink = [24, 36, 72];

/** A few loops of a pen, with its soft edges, as the pad of a phone gives them. */
function draw(loops: number, tall: number, phase: number): string {
  const pixels = new Uint8Array(width * height * 4);
  for (let t = 0; t < 1; t += 0.0005) {
    const x = 100 + t * 950 + Math.sin(t * loops * 6.3 + phase) * 70;
    const y = 210 + Math.cos(t * loops * 6.3 + phase) * tall * (1 - t * 0.6);
    for (let row = Math.round(y - pen); row <= y + pen; row++) {
      for (let column = Math.round(x - pen); column <= x + pen; column++) {
        const place = (row * width + column) * 4;
        const shade = 255 * Math.min(1, Math.max(0, pen - Math.hypot(column - x, row - y)));
        pixels.set([...ink, Math.max(pixels[place + 3]!, shade)], place);
      }
    }
  }
  return `data:image/png;base64,${canvas(width, pixels).toString('base64')}`;
}

/** Drawn when first needed, by their loops: each costs as much time as a hundred rows. */
const drawn = new Map<number, string>();

export function signature({ random }: Pick<Demo, 'random'>): string {
  const loops = 3 + Math.floor(random() * 8) / 2;
  const [tall, phase] = [70 + random() * 50, random() * 6];
  const image = drawn.get(loops) ?? draw(loops, tall, phase);
  drawn.set(loops, image);
  return image;
}

/** The director's, on every attendance sheet. */
export const signatureDirection = draw(5.4, 100, 3.6);
