import { crc32, deflateSync } from 'node:zlib';

export type Colour = readonly [red: number, green: number, blue: number];

function chunk(type: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type, 'latin1'), content]);
  const framed = Buffer.alloc(named.length + 8);
  framed.writeUInt32BE(content.length);
  named.copy(framed, 4);
  framed.writeUInt32BE(crc32(named), named.length + 4);
  return framed;
}

/** A PNG of few colours: `pixels` holds one palette index a pixel, row after row. */
export const png = (width: number, palette: readonly Colour[], pixels: Uint8Array): Buffer =>
  file(width, 3, pixels, [chunk('PLTE', Buffer.from(palette.flat()))]);

/** A PNG as a canvas gives it: red, green, blue and opacity of each pixel. */
export const canvas = (width: number, pixels: Uint8Array): Buffer => file(width, 6, pixels);

function file(width: number, kind: 3 | 6, pixels: Uint8Array, more: readonly Buffer[] = []): Buffer {
  const row = width * (kind === 6 ? 4 : 1);
  const height = pixels.length / row;
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, kind, 0, 0, 0], 8);
  const rows = Buffer.alloc((row + 1) * height);
  for (let y = 0; y < height; y++) rows.set(pixels.subarray(y * row, (y + 1) * row), y * (row + 1) + 1);
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    ...more,
    // As small as more effort would make them, nine times as fast: every start draws hundreds.
    chunk('IDAT', deflateSync(rows, { level: 3 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
