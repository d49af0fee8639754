import type { jsPDF } from 'jspdf';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  accent,
  bytesOf,
  drawPhoto,
  drawTable,
  linesOf,
  newPdf,
  numberPages,
  photo,
  sizeOf,
  sizeThatFits,
} from './pdf.ts';

const [left, right, top, bottom] = [0.75, 7.75, 0.9, 10.2];
const [ink, quiet] = ['#1f2a29', '#4d5f5c'];

/** Letter paper that is written from top to bottom and goes on with the next page by itself. */
export class Sheet {
  readonly #pdf = newPdf();
  #y = top;
  /** Down to where a photo stands at the right. */
  #photoEnd = 0;
  /** What a table belongs to, said again where it goes on. */
  #heading = '';
  /** What begins on which page. */
  readonly #parts: { readonly name: string; readonly page: number }[] = [];

  /**
   * Begins a document, and says whose it is or of when: the foot of its pages repeats both. The first one also names the
   * file in a viewer.
   */
  title(text: string, of = '', size = 11): this {
    if (!this.#parts.length) this.#pdf.setProperties({ title: text });
    this.#parts.push({ name: [text, of].filter(Boolean).join(' – '), page: this.#pdf.getNumberOfPages() });
    this.#heading = '';
    this.#write(text, 18, accent);
    return of ? this.#write(of, size, ink) : this;
  }

  /** Stays on one page with what stands below it, which is so many inches high. */
  heading(text: string, below = 1): this {
    this.#room(0.4 + below);
    this.#y += 0.15;
    this.#heading = text;
    return this.#write(text, 13, accent);
  }

  /** Whose paper it is, in the margin above the first line. */
  letterhead(name: string, place: string, logo?: string | null): this {
    const indent = logo ? left + drawLogo(this.#pdf, logo, left, 0.2, 0.4) : left;
    this.#pdf.setFontSize(9).setTextColor(ink).text(name, indent, 0.38);
    this.#pdf.setTextColor(quiet).text(place, indent, 0.53);
    return this;
  }

  text(text: string, size = 11): this {
    return this.#write(text, size, ink);
  }

  /** A question, and on the same page its answer or the beginning of it. */
  answered(question: string, answer: string): this {
    this.#room(0.9);
    return this.#write(question, 9, ink).#write(answer, 9, quiet, left + 0.3);
  }

  /** Without a row it says so: on the first of a month, a head alone looks like a failure. */
  table(
    head: readonly string[],
    body: readonly (readonly (string | number | null | undefined)[])[],
    fontSize = 8,
  ): this {
    if (!body.length) return this.#write('Aucune donnée.', 11, quiet);
    this.#y = drawTable(this.#pdf, Math.max(this.#y + 0.05, this.#photoEnd), {
      head: [[...head]],
      body: body.map((row) => row.map((cell) => String(cell ?? ''))),
      margin: { left, right: 8.5 - right, bottom: 11 - bottom, top },
      bodyStyles: { fontSize },
      didDrawPage: ({ pageNumber }) => {
        if (pageNumber === 1 || !this.#heading) return;
        this.#pdf
          .setFontSize(9)
          .setTextColor(quiet)
          .text(`${this.#heading} (suite)`, left, top - 0.1);
      },
    });
    return this;
  }

  /** Pictures side by side, each as a data address; those that are missing leave no hole. */
  pictures(images: readonly (string | null | undefined)[], width: number, height: number): this {
    const shown = images.filter(isDrawing);
    if (!shown.length) return this;
    this.#room(height);
    for (const [i, image] of shown.entries()) {
      this.#draw(image, left + i * (width + 0.6), width, height);
    }
    this.#y += height + 0.15;
    return this;
  }

  /** The places where people have signed, side by side, each with its name; one that was left empty says so. */
  signatures(
    places: readonly { readonly image: string | null | undefined; readonly name: string }[],
    date: string,
  ): this {
    const [width, height] = [2.8, 0.9];
    const names = places.map(({ name }) => linesOf(this.#pdf, name, 9, width));
    const below = Math.max(...names.map(({ length }) => length)) * 0.15;
    this.#room(height + below + 0.35);
    this.#y += 0.2;
    for (const [i, { image }] of places.entries()) {
      const x = left + i * (width + 0.6);
      const line = this.#y + height;
      if (isDrawing(image)) this.#draw(image, x, width, height);
      this.#pdf
        .setDrawColor(quiet)
        .setLineWidth(0.01)
        .line(x, line, x + width, line);
      const words = isDrawing(image) ? `Signé le ${date}` : 'Sans signature';
      this.#pdf
        .setFontSize(9)
        .setTextColor(ink)
        .text(names[i]!, x, line + 0.17);
      this.#pdf.setTextColor(quiet).text(words, x, line + below + 0.18);
    }
    this.#y += height + below + 0.3;
    return this;
  }

  /** Somebody's picture at the right of the lines that follow. */
  photo(file: string | null | undefined): this {
    drawPhoto(this.#pdf, file, right - photo.width, this.#y - 0.2);
    this.#photoEnd = this.#y - 0.1 + photo.height;
    return this;
  }

  /** Pictures in rows, each above its name. */
  photos(persons: readonly { readonly file: string | null | undefined; readonly name: string }[]): this {
    const columns = 5;
    const width = (right - left + 0.2) / columns;
    for (let first = 0; first < persons.length; first += columns) {
      // With two lines for long names.
      this.#room(photo.height + 0.45);
      for (const [i, { file, name }] of persons.slice(first, first + columns).entries()) {
        const x = left + i * width;
        drawPhoto(this.#pdf, file, x, this.#y);
        const size = sizeThatFits(this.#pdf, name, 10, width - 0.15, 2);
        const lines = linesOf(this.#pdf, name, size, width - 0.15);
        this.#pdf.setTextColor(ink).text(lines, x, this.#y + photo.height + 0.17);
      }
      this.#y += photo.height + 0.55;
    }
    return this;
  }

  /** A drawing over the outline of a body, as it was made. */
  body(drawing: string): this {
    const [width, height] = [1.1, 1.1 * 3.25];
    this.#room(height);
    drawOutline(this.#pdf, left, this.#y, width);
    this.#draw(drawing, left, width, height);
    this.#y += height + 0.25;
    return this;
  }

  nextPage(): this {
    this.#pdf.addPage();
    this.#y = top;
    this.#photoEnd = 0;
    return this;
  }

  bytes(): Buffer {
    const ends = [...this.#parts.slice(1).map(({ page }) => page - 1), this.#pdf.getNumberOfPages()];
    for (const [i, { name, page }] of this.#parts.entries()) numberPages(this.#pdf, name, page, ends[i]!);
    return bytesOf(this.#pdf);
  }

  /** In its own proportions, on the line below: people sign on phones and on large screens. */
  #draw(image: string, x: number, width: number, height: number): void {
    try {
      const { width: w, height: h, fileType } = sizeOf(this.#pdf, image);
      const scale = Math.min(width / w, height / h);
      const y = this.#y + height - h * scale;
      this.#pdf.addImage(image, fileType, x, y, w * scale, h * scale, undefined, 'FAST');
    } catch {
      // One damaged picture must not keep a whole file from being printed.
      this.#pdf.setFontSize(9).text('Image illisible', x, this.#y + height / 2);
    }
  }

  #room(height: number): void {
    if (this.#y + height > bottom) this.nextPage();
  }

  /** What is longer than some lines goes on with the next page. */
  #write(text: string, size: number, colour: string, x = left): this {
    const beside = this.#y < this.#photoEnd ? photo.width + 0.15 : 0;
    const lines = linesOf(this.#pdf, text, size, right - x - beside);
    const height = (size * 1.2) / 72;
    this.#room(Math.min(lines.length, 4) * height);
    for (const line of lines) {
      this.#room(height);
      this.#pdf.setFontSize(size).setTextColor(colour).text(line, x, this.#y);
      this.#y += height;
    }
    return this;
  }
}

/** A signature pad that stayed empty leaves a GIF of one pixel. */
const isDrawing = (image: string | null | undefined): image is string =>
  /^data:image\/(png|jpe?g)/.test(image ?? '');

/** Draws a logo in its own proportions and gives the width that it takes, with the blank after it. */
function drawLogo(pdf: jsPDF, file: string, x: number, y: number, height: number): number {
  try {
    const { width: w, height: h, fileType } = sizeOf(pdf, file);
    const width = Math.min((height * w) / h, 2);
    pdf.addImage(file, fileType, x, y, width, (width * h) / w);
    return width + 0.12;
  } catch {
    // A report without its logo is still a report.
    return 0;
  }
}

/** The picture on which the applications let people draw: outlines of quadratic curves, and two heads. */
function drawOutline(pdf: jsPDF, x: number, y: number, width: number): void {
  const picture = readFileSync(
    join(import.meta.dirname, '..', '..', 'kit', 'pads', 'silhouette.svg'),
    'utf8',
  );
  const scale = width / 125;
  pdf.setDrawColor('#8a9896').setLineWidth(0.01);
  for (const [, outline] of picture.matchAll(/<path fill="#[^>]* d="([^"]+)"/g)) {
    const numbers = outline!.match(/[\d.]+/g)!.map(Number);
    const start = numbers.slice(0, 2) as [number, number];
    let [fromX, fromY] = start;
    const curves: number[][] = [];
    for (let i = 2; i < numbers.length; i += 4) {
      const [bendX, bendY, toX, toY] = numbers.slice(i, i + 4) as [number, number, number, number];
      const towards = (a: number, bend: number) => a + (2 / 3) * (bend - a);
      curves.push([
        towards(fromX, bendX) - fromX,
        towards(fromY, bendY) - fromY,
        towards(toX, bendX) - fromX,
        towards(toY, bendY) - fromY,
        toX - fromX,
        toY - fromY,
      ]);
      [fromX, fromY] = [toX, toY];
    }
    pdf.lines(curves, x + start[0] * scale, y + start[1] * scale, [scale, scale], 'S', true);
  }
  for (const [, cx, cy, rx, ry] of picture.matchAll(
    /cx="([\d.]+)" cy="([\d.]+)" rx="([\d.]+)" ry="([\d.]+)"/g,
  )) {
    pdf.ellipse(x + Number(cx) * scale, y + Number(cy) * scale, Number(rx) * scale, Number(ry) * scale, 'S');
  }
}

/** What can be drawn, apart from the end of the file. */
type Drawing = Exclude<keyof Sheet, 'bytes'>;
export type Step = { [K in Drawing]: readonly [K, ...Parameters<Sheet[K]>] }[Drawing];

export function draw(steps: readonly Step[]): Buffer {
  const sheet = new Sheet();
  for (const [name, ...given] of steps) (sheet[name] as (...given: unknown[]) => Sheet)(...given);
  return sheet.bytes();
}
