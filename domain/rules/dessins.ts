/** A signature from edge to edge of the largest screens has 5 million. */
const mostPixels = 8_000_000;

/** Width and height of a PNG, in Base64 or as a data address: it says them in its first bytes. */
export function pngSize(picture: string): readonly [width: number, height: number] | undefined {
  const start = picture.indexOf(',') + 1;
  const [head] = /^iVBORw0KGgoAAAANSUhEU[a-z\d+/]{11}/i.exec(picture.slice(start, start + 32)) ?? [];
  if (!head) return undefined;
  const numbers = new DataView(Uint8Array.from(atob(head), (sign) => sign.charCodeAt(0)).buffer);
  return [numbers.getUint32(16), numbers.getUint32(20)];
}

/** A few kilobytes may hold hundreds of millions of pixels, each of which is unpacked to draw it on paper. */
export function isDrawable(picture: string): boolean {
  const [width, height] = pngSize(picture) ?? [0, 0];
  return width * height <= mostPixels;
}

export const tooManyPixels = `Ce dessin est trop grand : ${mostPixels / 1e6} millions de points au plus`;
