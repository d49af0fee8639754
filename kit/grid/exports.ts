import type { jsPDF } from 'jspdf';
import { saveInBrowser } from '../files/save.ts';
import { type GridColumn, isPicture, textOf, valueOf } from './column.ts';
import type { Sheet } from './sheet.ts';

export async function saveAsExcel<T>({ fileName, columns, lines }: Sheet<T>): Promise<void> {
  const { default: write } = await import('write-excel-file/browser');
  const bold = { fontWeight: 'bold' } as const;
  const cell = (column: GridColumn<T>, row: T) => {
    const value = valueOf(column, row);
    return Number.isFinite(value) && !column.values ? { value, type: Number } : cellOf(textOf(column, value));
  };
  const sheet = [
    columns.map(({ column }) => ({ value: column.title, type: String, ...bold, backgroundColor: '#edf2f1' })),
    ...lines.map((line) =>
      'row' in line
        ? columns.map(({ column }) => cell(column, line.row))
        : [{ value: line.group, type: String, ...bold }, ...columns.slice(1).map(() => null)],
    ),
  ];
  const file = write(sheet as never, {
    stickyRowsCount: 1,
    columns: columns.map(({ width }) => ({ width: Math.round(width / 8) })),
  });
  saveInBrowser(await file.toBlob(), fileName);
}

/** How spreadsheets write what lists write so. */
const formats = [
  [/^(19|20)\d\d-\d\d-\d\d$/, 'yyyy-mm-dd'],
  [/^(19|20)\d\d-\d\d-\d\d \d\d:\d\d$/, 'yyyy-mm-dd hh:mm'],
  [/^(19|20)\d\d-\d\d-\d\d \d\d:\d\d:\d\d$/, 'yyyy-mm-dd hh:mm:ss'],
  // Times from one hour to another stand so, too: their sum goes beyond a day.
  [/^([01]\d|2[0-3]):[0-5]\d$/, '[hh]:mm'],
  [/^\d+h([0-5]\d)?$/, '[h]"h"mm'],
] as const;

/** Excel finds a file damaged where a cell has more letters. */
const longest = 32_767;

/**
 * A text of a list for a spreadsheet: a day, a moment and a number of hours are values there, which can be filtered by
 * month and added up. All else stays a text, also what begins like a formula or with a zero.
 */
export function cellOf(text: string) {
  if (!text) return null;
  const format = formats.find(([pattern]) => pattern.test(text))?.[1];
  if (format?.startsWith('y')) {
    // The library writes dates as they are in Greenwich.
    const date = new Date(text.length > 10 ? `${text.replace(' ', 'T')}Z` : text);
    if (!isNaN(date.getTime()) && date.toISOString().startsWith(text.slice(0, 10)))
      return { value: date, type: Date, format };
  } else if (format) {
    const [hours, minutes] = text.split(/[h:]/).map(Number);
    return { value: (hours! + (minutes ?? 0) / 60) / 24, type: Number, format };
  }
  return { value: text.slice(0, longest), type: String, ...(text.includes('\n') && { wrap: true }) };
}

/** Letter paper, the headings on every page. */
export async function saveAsPdf<T>({ fileName, columns, lines }: Sheet<T>): Promise<void> {
  const [pdf, { default: autoTable }] = await Promise.all([
    newPdf(columns.length > 7 ? 'landscape' : 'portrait'),
    import('jspdf-autotable'),
  ]);
  const pictures = await picturesOf(
    lines.flatMap((line) => ('row' in line ? columns.map(({ column }) => valueOf(column, line.row)) : [])),
  );
  const pictureAt = (line: (typeof lines)[number] | undefined, column: GridColumn<T>) =>
    line && 'row' in line ? pictures.get(valueOf(column, line.row)) : undefined;
  const { width, height } = pdf.internal.pageSize as unknown as { width: number; height: number };
  const texts = columns.map(({ column }) => [
    column.title,
    ...lines.flatMap((line) => ('row' in line ? textOf(column, valueOf(column, line.row)) : [])),
  ]);
  pdf.setFontSize(fontSize);
  const widths = widthsOf(
    columns.map((column) => column.width),
    texts.map((own) => Math.max(...longestWords(own).map((word) => pdf.getTextWidth(word))) + 0.25),
    width - 2,
  );
  const drawn = new WeakMap<object, ReturnType<typeof drawText>>();
  autoTable(pdf, {
    head: [columns.map(({ column }) => column.title)],
    // A head alone looks like a failure.
    body: (lines.length ? lines : [{ group: 'Aucune donnée.' }]).map((line) =>
      'row' in line
        ? columns.map(({ column }) => ({
            content: textOf(column, valueOf(column, line.row)),
            ...(pictureAt(line, column) && { styles: { minCellHeight: pictureHeight + 0.2 } }),
          }))
        : [{ content: line.group, colSpan: columns.length, styles: { fillColor: '#edf2f1' } }],
    ),
    willDrawCell: ({ section, cell }) => {
      if (section !== 'body' || !cell.text.some((line) => lacksLetters(pdf, line))) return;
      drawn.set(cell, drawText(cell.text));
      cell.text = [];
    },
    didDrawCell: ({ section, row, column, cell }) => {
      const text = drawn.get(cell);
      if (text) {
        const scale = Math.min(1, (cell.width - 0.2) / text.width);
        pdf.addImage(text.data, 'PNG', cell.x + 0.1, cell.y + 0.1, text.width * scale, text.height * scale);
      }
      const picture = section === 'body' && pictureAt(lines[row.index], columns[column.index]!.column);
      if (!picture) return;
      const scale = Math.min((cell.width - 0.2) / picture.width, pictureHeight / picture.height);
      const size = [picture.width * scale, picture.height * scale] as const;
      pdf.addImage(picture.data, 'JPEG', cell.x + 0.1, cell.y + 0.1, ...size);
    },
    margin: { top: 2, left: 1, right: 1, bottom: 1.2 },
    styles: { font: 'text', fontSize, cellPadding: 0.1, lineColor: '#dbe3e1', lineWidth: 0.01 },
    headStyles: { fontStyle: 'normal', fillColor: '#0b6163', textColor: '#ffffff' },
    columnStyles: Object.fromEntries(
      columns.map((column, i) => [
        i,
        {
          cellWidth: widths[i]!,
          halign: column.kind === 'number' ? 'right' : 'left',
        },
      ]),
    ),
  });
  const title = fileName.replace(/\.pdf$/, '');
  const titleSize = Math.min(12, (12 * (width - 2)) / pdf.setFontSize(12).getTextWidth(title));
  const drawnTitle = lacksLetters(pdf, title) && drawText([title]);
  pdf.setProperties({ title });
  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page).setFont('text').setFontSize(titleSize);
    if (drawnTitle) {
      const size = [drawnTitle.width, drawnTitle.height].map((one) => (one * titleSize) / fontSize);
      pdf.addImage(drawnTitle.data, 'PNG', 1, 1, size[0]!, size[1]!);
    } else pdf.text(title, 1, 1.4);
    pdf.setFontSize(8).text(`Page ${page} sur ${pages}`, width - 1, height - 0.6, { align: 'right' });
  }
  saveInBrowser(pdf.output('blob'), fileName);
}

async function newPdf(orientation: 'landscape' | 'portrait') {
  const [{ jsPDF }, font] = await Promise.all([
    import('jspdf'),
    // The fonts of the PDF format know French, but not the letters of Łukasz, Şirin or Nguyễn.
    load('fonts/SourceSans3_400Regular.ttf'),
  ]);
  const pdf = new jsPDF({ format: 'letter', unit: 'cm', compress: true, orientation });
  pdf.addFileToVFS('text.ttf', font);
  pdf.addFont('text.ttf', 'text', 'normal');
  return pdf.setFont('text');
}

/** Centimetres. */
const pictureHeight = 0.9;
const fontSize = 8;

/** The font of the file knows no Arabic or Chinese names, and no signs such as hearts. */
function lacksLetters(pdf: jsPDF, text: string): boolean {
  const { metadata } = pdf.getFont() as unknown as {
    metadata: { characterToGlyph: (code: number) => number };
  };
  return [...text].some((letter) => letter.trim() && !metadata.characterToGlyph(letter.codePointAt(0)!));
}

/** Some lines as the browser writes them, which finds a font for every letter; centimetres. */
function drawText(lines: readonly string[]) {
  const canvas = document.createElement('canvas');
  const pen = canvas.getContext('2d')!;
  const [sharpness, lineHeight] = [4, 1.15];
  const font = `${fontSize * sharpness}px 'Source Sans 3', sans-serif`;
  pen.font = font;
  canvas.width = Math.max(1, ...lines.map((line) => pen.measureText(line).width));
  canvas.height = lines.length * lineHeight * fontSize * sharpness;
  // Another size has cleared the pen as well.
  Object.assign(pen, { font, fillStyle: '#505050', textBaseline: 'top' });
  for (const [i, line] of lines.entries()) pen.fillText(line, 0, i * lineHeight * fontSize * sharpness);
  const [width, height] = [canvas.width, canvas.height].map((size) => (size / sharpness / 72) * 2.54);
  return { data: canvas.toDataURL(), width: width!, height: height! };
}

/** The words that may be the widest one: letters differ, and to measure all would take long. */
function longestWords(texts: readonly string[]): string[] {
  const words = new Set(texts.flatMap((text) => text.split(/\s+/)));
  return [...words].sort((a, b) => b.length - a.length).slice(0, 40);
}

/**
 * Shares the width of a page as the columns share the screen, but breaks no word in two: a column takes what its longest
 * one needs from the others. Only words that fill a quarter of the page, such as addresses, may break.
 */
export function widthsOf(shares: readonly number[], needed: readonly number[], page: number): number[] {
  const least = needed.map((width) => Math.min(width, page / 4));
  const all = least.reduce((sum, width) => sum + width, 0);
  if (all >= page) return least.map((width) => (width / all) * page);
  const tight = new Set<number>();
  for (;;) {
    const held = (ofTight: boolean, widths: readonly number[]) =>
      widths.reduce((sum, width, i) => (tight.has(i) === ofTight ? sum + width : sum), 0);
    const scale = (page - held(true, least)) / held(false, shares);
    const found = shares.findIndex((share, i) => !tight.has(i) && share * scale < least[i]!);
    if (found < 0) return shares.map((share, i) => (tight.has(i) ? least[i]! : share * scale));
    tight.add(found);
  }
}

/** The pictures among some values, as the PDF format takes them; one that can't be read is left out. */
async function picturesOf(values: readonly unknown[]) {
  const drawn = [...new Set(values.filter(isPicture))].map(async (address) => {
    const image = new Image();
    image.src = address;
    await image.decode();
    const canvas = document.createElement('canvas');
    const scale = Math.min(1, 480 / image.naturalWidth);
    canvas.width = image.naturalWidth * scale;
    canvas.height = image.naturalHeight * scale;
    const pen = canvas.getContext('2d')!;
    pen.fillStyle = '#ffffff';
    pen.fillRect(0, 0, canvas.width, canvas.height);
    pen.drawImage(image, 0, 0, canvas.width, canvas.height);
    const { width, height } = canvas;
    return [address as unknown, { data: canvas.toDataURL('image/jpeg', 0.85), width, height }] as const;
  });
  const found = await Promise.allSettled(drawn);
  return new Map(found.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : [])));
}

async function load(address: string): Promise<string> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  let text = '';
  for (const byte of new Uint8Array(await answer.arrayBuffer())) text += String.fromCharCode(byte);
  return text;
}
