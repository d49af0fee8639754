import { drawingOf } from './sizing.ts';

const box = (width: number, height: number) => ({ width, height });

test.each([
  ['a wide picture keeps its middle', [1000, 500], [160, 160], { x: -80, ...box(320, 160) }],
  ['a tall one its top', [500, 1000], [1920, 1080], { x: 0, ...box(1920, 3840) }],
  ['its thumbnail the same part', [500, 1000], [192, 108], { x: 0, ...box(192, 384) }],
  ['one of the same shape everything', [3840, 2160], [1920, 1080], { x: 0, ...box(1920, 1080) }],
  ['sizes may be texts', [200, 272], ['100', '136'], { x: 0, ...box(100, 136) }],
] as const)('cut to a size: %s', (_, [w, h], [width, height], expected) =>
  expect(drawingOf(box(w, h), { width, height, crop: true })).toEqual({
    ...expected,
    sheet: box(Number(width), Number(height)),
  }),
);

test.each([
  ['a small picture is not enlarged', [1200, 800], [1200, 800]],
  ['a large one becomes smaller', [3000, 1000], [1920, 640]],
  ['a very narrow one keeps a pixel', [1, 5000], [1, 1080]],
  ['fractions are dropped', [1921, 1000], [1920, 999]],
] as const)('made to fit: %s', (_, [w, h], [width, height]) =>
  expect(drawingOf(box(w, h), { ...box(1920, 1080), crop: false }).sheet).toEqual(box(width, height)),
);
