import { saveInBrowser } from '../files/save.ts';
import { type GridColumn, isPicture, textOf, valueOf } from './column.ts';
import type { Sheet } from './sheet.ts';

export async function saveAsExcel<T>({ fileName, columns, lines }: Sheet<T>): Promise<void> {
  const { default: write } = await import('write-excel-file/browser');
  const bold = { fontWeight: 'bold' } as const;
  const cell = (column: GridColumn<T>, row: T) => {
    const value = valueOf(column, row);
    if (value instanceof Date && !column.format) {
      // The library writes dates as they are in Greenwich.
      const day = new Date(Date.UTC(value.getFullYear(), value.getMonth(), value.getDate()));
      return { value: day, type: Date, format: 'yyyy-mm-dd' };
    }
    if (typeof value === 'number' && !column.values) return { value, type: Number };
    const text = textOf(column, value);
    return text ? { value: text, type: String } : null;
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
  autoTable(pdf, {
    head: [columns.map(({ column }) => column.title)],
    body: lines.map((line) =>
      'row' in line
        ? columns.map(({ column }) => ({
            content: textOf(column, valueOf(column, line.row)),
            ...(pictureAt(line, column) && { styles: { minCellHeight: pictureHeight + 0.2 } }),
          }))
        : [{ content: line.group, colSpan: columns.length, styles: { fillColor: '#edf2f1' } }],
    ),
    didDrawCell: ({ section, row, column, cell }) => {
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
  pdf.setProperties({ title });
  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf.setPage(page).setFont('text').setFontSize(12).text(title, 1, 1.4);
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
