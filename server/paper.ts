import type { jsPDF } from 'jspdf';
import type { UserOptions } from 'jspdf-autotable';
import { createRequire } from 'node:module';
import { bytesOf, newPdf } from './pdf.ts';

const require = createRequire(import.meta.url);
const [left, right, top, bottom] = [0.75, 7.75, 0.9, 10.2];
const [ink, quiet, accent] = ['#1f2a29', '#4d5f5c', '#0b6163'];

/** Letter paper that is written from top to bottom and goes on with the next page by itself. */
export class Paper {
  readonly #pdf = newPdf();
  #y = top;

  /** The first one also names the document in a viewer. */
  title(text: string): this {
    if (this.#y === top && this.#pdf.getNumberOfPages() === 1) this.#pdf.setProperties({ title: text });
    return this.#write(text, 18, accent);
  }

  heading(text: string): this {
    this.#y += 0.15;
    return this.#write(text, 13, accent);
  }

  text(text: string, size = 11): this {
    return this.#write(text, size, ink);
  }

  /** An answer below its question. */
  answer(text: string): this {
    return this.#write(text, 9, quiet, left + 0.3);
  }

  table(head: readonly string[], body: readonly (readonly (string | number | null | undefined)[])[]): this {
    this.#y = drawTable(this.#pdf, this.#y + 0.05, {
      head: [[...head]],
      body: body.map((row) => row.map((cell) => String(cell ?? ''))),
      margin: { left, right: 8.5 - right, bottom: 11 - bottom, top },
    });
    return this;
  }

  /** Pictures side by side, each as a data address; those that are missing leave no hole. */
  pictures(images: readonly (string | null | undefined)[], width: number, height: number): this {
    const shown = images.filter((image): image is string => !!image?.startsWith('data:image/'));
    if (!shown.length) return this;
    this.#room(height);
    for (const [i, image] of shown.entries()) {
      const type = image.startsWith('data:image/png') ? 'PNG' : 'JPEG';
      this.#pdf.addImage(image, type, left + i * (width + 0.6), this.#y, width, height);
    }
    this.#y += height + 0.15;
    return this;
  }

  nextPage(): this {
    this.#pdf.addPage();
    this.#y = top;
    return this;
  }

  bytes(): Buffer {
    return bytesOf(this.#pdf);
  }

  #room(height: number): void {
    if (this.#y + height > bottom) this.nextPage();
  }

  #write(text: string, size: number, colour: string, x = left): this {
    const lines = this.#pdf.setFontSize(size).splitTextToSize(text, right - x) as string[];
    const height = (lines.length * size * 1.2) / 72;
    this.#room(height);
    this.#pdf.setFontSize(size).setTextColor(colour).text(lines, x, this.#y);
    this.#y += height;
    return this;
  }
}

/** Draws a table and gives the place below it. */
export function drawTable(pdf: jsPDF, startY: number, content: UserOptions): number {
  const { autoTable } = require('jspdf-autotable') as typeof import('jspdf-autotable');
  autoTable(pdf, {
    margin: 0.5,
    ...content,
    startY,
    styles: { font: 'text', fontStyle: 'normal', fontSize: 8, cellPadding: 0.04 },
    headStyles: { fillColor: accent, fontStyle: 'normal' },
  });
  return (pdf as jsPDF & { lastAutoTable: { finalY: number } }).lastAutoTable.finalY + 0.25;
}
