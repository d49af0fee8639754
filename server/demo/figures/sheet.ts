import { type Colour, png } from './png.ts';

type Area = (x: number, y: number) => boolean;

export const colour = (hex: string): Colour =>
  [0, 2, 4].map((at) => parseInt(hex.slice(at, at + 2), 16)) as never;
export const colours = (text: string) => text.split(' ').map(colour);

/** A picture of few colours, drawn from ellipses. It starts filled with the first colour of its palette. */
export class Sheet {
  readonly width: number;
  readonly height: number;
  readonly pixels: Uint8Array;

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
    this.pixels = new Uint8Array(width * height);
  }

  /** Fills an ellipse, or the part of it that lies in an area. */
  ellipse(index: number, cx: number, cy: number, rx: number, ry: number, within?: Area): void {
    const { width, height } = this;
    for (let y = Math.max(0, Math.ceil(cy - ry)); y <= Math.min(height - 1, cy + ry); y++) {
      const half = rx * Math.sqrt(1 - ((y - cy) / ry) ** 2);
      for (let x = Math.max(0, Math.ceil(cx - half)); x <= Math.min(width - 1, cx + half); x++) {
        if (!within || within(x, y)) this.pixels[y * width + x] = index;
      }
    }
  }

  toPng(palette: readonly Colour[]): Buffer {
    return png(this.width, palette, this.pixels);
  }
}
