import { colours, Sheet } from './sheet.ts';

const [width, height] = [960, 540];

/** One ellipse: its colour in the palette, its middle and its radii; with a last number only what lies below it. */
type Shape = readonly [colour: number, cx: number, cy: number, rx: number, ry: number, below?: number];

const rays = (colour: number, cx: number, cy: number, far: number, count = 12): Shape[] =>
  Array.from({ length: count }, (_, i) => {
    const angle = (i * 2 * Math.PI) / count;
    return [colour, cx + far * Math.cos(angle), cy + far * Math.sin(angle), 16, 16];
  });

/** Small drawn pictures, as an image bank offers them. */
const scenes = {
  Pommes: [
    'eaf4df c8382e e05a4b 6b4430 5a8f5c',
    [
      [1, 430, 290, 130, 150],
      [1, 540, 290, 130, 150],
      [2, 400, 240, 36, 52],
      [3, 488, 120, 9, 52],
      [4, 548, 105, 56, 22],
    ],
  ],
  Soupe: [
    'f7e9d7 d8b98e 3c7a9e e08a3c c8553d 5a8f5c f3efe6',
    [
      [1, 480, 470, 430, 60],
      [2, 480, 260, 260, 200, 260],
      [6, 480, 260, 260, 56],
      [3, 480, 264, 232, 44],
      [4, 400, 258, 26, 10],
      [5, 500, 276, 22, 9],
      [4, 580, 260, 26, 10],
      [6, 420, 130, 12, 54],
      [6, 490, 100, 12, 60],
      [6, 560, 130, 12, 54],
    ],
  ],
  Spaghettis: [
    'dff1ee ffffff e3e7e6 f2cf63 c8382e 5a8f5c',
    [
      [2, 480, 290, 360, 190],
      [1, 480, 280, 350, 182],
      [2, 480, 280, 250, 128],
      [3, 480, 262, 220, 110],
      [4, 480, 232, 130, 60],
      [5, 452, 214, 22, 10],
      [5, 520, 236, 22, 10],
    ],
  ],
  Soleil: [
    'bfe3f5 ffc04d 7fb069 5a8f5c ffffff',
    [
      ...rays(1, 700, 160, 130),
      [1, 700, 160, 92, 92],
      [4, 250, 140, 90, 36],
      [4, 310, 116, 70, 40],
      [2, 250, 620, 520, 230],
      [3, 800, 640, 480, 210],
    ],
  ],
  'Bonhomme de neige': [
    'a9cfe8 ffffff 33261f e08a3c c8382e e8f1f7',
    [
      [5, 480, 620, 700, 180],
      [1, 480, 420, 130, 120],
      [1, 480, 260, 92, 86],
      [1, 480, 140, 64, 62],
      [2, 458, 128, 7, 8],
      [2, 502, 128, 7, 8],
      [3, 498, 148, 30, 7],
      [4, 480, 200, 74, 15],
      [2, 480, 250, 8, 8],
      [2, 480, 290, 8, 8],
      ...rays(1, 480, 250, 400, 16),
    ],
  ],
  Ballons: [
    'e0effa c8382e ffc04d 3c7a9e 5a8f5c 7a5c99 56605f',
    [
      [6, 250, 400, 2, 130],
      [6, 400, 380, 2, 150],
      [6, 560, 400, 2, 130],
      [6, 710, 390, 2, 140],
      [1, 250, 200, 80, 96],
      [2, 400, 160, 80, 96],
      [3, 560, 210, 80, 96],
      [5, 710, 170, 80, 96],
    ],
  ],
} as const satisfies Record<string, readonly [palette: string, shapes: readonly Shape[]]>;

export type SceneName = keyof typeof scenes;

export function scene(name: SceneName): Buffer {
  const [palette, shapes] = scenes[name] as readonly [string, readonly Shape[]];
  const sheet = new Sheet(width, height);
  for (const [index, cx, cy, rx, ry, below = 0] of shapes)
    sheet.ellipse(index, cx, cy, rx, ry, (_, y) => y >= below);
  return sheet.toPng(colours(palette));
}
