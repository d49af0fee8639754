import type { jsPDF } from 'jspdf';
import type { UserOptions } from 'jspdf-autotable';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { isDrawable, pngSize } from '#domain/rules/dessins';
import { normalized } from '#kit/text/normalized';

// Loaded with the first document: the start of the server does not wait for it.
const require = createRequire(import.meta.url);
const library = (): typeof import('jspdf') => require('jspdf');
let font: string | undefined;

export const accent = '#0b6163';

/** Letter paper measured in inches, in a font that knows the letters of every name. */
export function newPdf(): jsPDF {
  const pdf = new (library().jsPDF)({ unit: 'in', format: 'letter', compress: true });
  const path = require.resolve('@expo-google-fonts/source-sans-3/400Regular/SourceSans3_400Regular.ttf');
  font ??= readFileSync(path, 'latin1');
  pdf.addFileToVFS('text.ttf', font);
  pdf.addFont('text.ttf', 'text', 'normal');
  showAllLetters(pdf.setFont('text'));
  return pdf;
}

/** Letters that the font lacks, as in Arabic names, leave a box each: the library leaves nothing, and no name. */
function showAllLetters(pdf: jsPDF): void {
  const { metadata } = pdf.getFont() as unknown as { metadata: { characterToGlyph(code: number): number } };
  const shown = (text: string) =>
    normalized(text, 'NFC').replace(/\p{L}/gu, (letter) =>
      metadata.characterToGlyph(letter.codePointAt(0)!) ? letter : '□',
    );
  const write = pdf.text.bind(pdf);
  pdf.text = (text, ...place) => write(typeof text === 'string' ? shown(text) : text.map(shown), ...place);
}

/**
 * Fails for what can't be drawn, or only by unpacking more than any picture of the applications holds: it may be whatever
 * somebody has sent as her photo. To tell the size of a PNG, the library would unpack it too.
 */
export function sizeOf(pdf: jsPDF, picture: string): { width: number; height: number; fileType: string } {
  const [width, height] = pngSize(picture) ?? [];
  if (width && height && isDrawable(picture)) return { width, height, fileType: 'PNG' };
  const isJpeg = picture.startsWith('/9j/', picture.indexOf(',') + 1);
  if (!isJpeg) throw new Error('Neither a JPEG nor a PNG that can be drawn');
  return pdf.getImageProperties(picture);
}

/** Inches. */
export const photo = { width: 1, height: 1.36 };

/** Somebody's picture. Without one, or when it can't be read, a place to glue it in. */
export function drawPhoto(pdf: jsPDF, file: string | null | undefined, x: number, y: number): void {
  try {
    if (file) {
      const { width: w, height: h, fileType } = sizeOf(pdf, file);
      // Some are wider than what the applications cut out, and a face is not to be squeezed.
      const scale = Math.min(photo.width / w, photo.height / h);
      const [width, height] = [w * scale, h * scale];
      return void pdf.addImage(file, fileType, x + (photo.width - width) / 2, y, width, height);
    }
  } catch {
    // One bad file must not cost a whole list.
  }
  pdf.setFillColor('#e6eeec').rect(x, y, photo.width, photo.height, 'F');
}

/**
 * The lines of a text that has so much room, broken between words and after their hyphens: the library breaks names
 * anywhere. A word that is wider than a line breaks between its letters.
 */
export function linesOf(pdf: jsPDF, text: string, size: number, width: number): string[] {
  pdf.setFontSize(size);
  const isWide = (line: string) => pdf.getTextWidth(line.trimEnd()) > width;
  return text.split(/\r?\n/).flatMap((paragraph) => {
    const lines = [''];
    const add = (piece: string) => {
      const last = lines.at(-1)!;
      if (last && isWide(last + piece)) lines.push(piece);
      else lines[lines.length - 1] += piece;
    };
    for (const piece of paragraph.split(/(?<= )(?! )|(?<=\p{L}-)(?=\p{L})/u)) {
      if (isWide(piece)) for (const letter of piece) add(letter);
      else add(piece);
    }
    return lines.map((line) => line.trimEnd());
  });
}

/** The size at which a text has so many lines at most: its own, or a smaller one. */
export function sizeThatFits(pdf: jsPDF, text: string, size: number, width: number, lines = 1): number {
  while (size > 4 && linesOf(pdf, text, size, width).length > lines) size -= 0.5;
  return size;
}

/** Says at the foot of pages that belong together what they are and which one it is: loose sheets get mixed up. */
export function numberPages(pdf: jsPDF, name: string, first = 1, last = pdf.getNumberOfPages()): void {
  for (let page = first; page <= last && first < last; page++) {
    pdf.setPage(page).setTextColor('#4d5f5c');
    const [left, right] = [0.75, pdf.internal.pageSize.getWidth() - 0.75];
    const y = pdf.internal.pageSize.getHeight() - 0.4;
    pdf.setFontSize(sizeThatFits(pdf, name, 8, right - left - 1)).text(name, left, y);
    pdf.setFontSize(8).text(`Page ${page - first + 1} sur ${last - first + 1}`, right, y, { align: 'right' });
  }
}

export const bytesOf = (pdf: jsPDF): Buffer => Buffer.from(pdf.output('arraybuffer'));

/** Draws a table and gives the place below it. */
export function drawTable(pdf: jsPDF, startY: number, content: UserOptions): number {
  const { autoTable } = require('jspdf-autotable') as typeof import('jspdf-autotable');
  autoTable(pdf, {
    margin: { top: 0.5, left: 0.5, right: 0.5, bottom: 0.7 },
    rowPageBreak: 'avoid',
    ...content,
    startY,
    styles: { font: 'text', fontStyle: 'normal', fontSize: 8, cellPadding: 0.04 },
    headStyles: { fillColor: accent, fontStyle: 'normal', ...content.headStyles },
  });
  return (pdf as jsPDF & { lastAutoTable: { finalY: number } }).lastAutoTable.finalY + 0.25;
}
