import { saveInBrowser } from '../files/save.ts';
import { type GridColumn, type Kind, textOf, valueOf } from './column.ts';

/** What a grid shows, ready for paper: groups stand as lines of their own. */
export interface Sheet<T> {
  readonly fileName: string;
  readonly columns: readonly {
    readonly column: GridColumn<T>;
    readonly width: number;
    readonly kind: Kind;
  }[];
  readonly lines: readonly ({ readonly row: T } | { readonly group: string })[];
}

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
  const [{ jsPDF }, { default: autoTable }, font] = await Promise.all([
    import('jspdf'),
    import('jspdf-autotable'),
    // The fonts of the PDF format know French, but not the letters of Łukasz, Şirin or Nguyễn.
    load('fonts/SourceSans3_400Regular.ttf'),
  ]);
  const pdf = new jsPDF({
    format: 'letter',
    unit: 'cm',
    compress: true,
    orientation: columns.length > 7 ? 'landscape' : 'portrait',
  });
  pdf.addFileToVFS('text.ttf', font);
  pdf.addFont('text.ttf', 'text', 'normal');
  pdf.setFont('text');
  const { width, height } = pdf.internal.pageSize as unknown as { width: number; height: number };
  const wide = columns.reduce((sum, column) => sum + column.width, 0);
  autoTable(pdf, {
    head: [columns.map(({ column }) => column.title)],
    body: lines.map((line) =>
      'row' in line
        ? columns.map(({ column }) => textOf(column, valueOf(column, line.row)))
        : [{ content: line.group, colSpan: columns.length, styles: { fillColor: '#edf2f1' } }],
    ),
    margin: { top: 2, left: 1, right: 1, bottom: 1.2 },
    styles: { font: 'text', fontSize: 8, cellPadding: 0.1, lineColor: '#dbe3e1', lineWidth: 0.01 },
    headStyles: { fontStyle: 'normal', fillColor: '#0b6163', textColor: '#ffffff' },
    columnStyles: Object.fromEntries(
      columns.map((column, i) => [
        i,
        {
          cellWidth: (column.width / wide) * (width - 2),
          halign: column.kind === 'number' ? 'right' : 'left',
        },
      ]),
    ),
  });
  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page++) {
    pdf
      .setPage(page)
      .setFont('text')
      .setFontSize(12)
      .text(fileName.replace(/\.pdf$/, ''), 1, 1.4);
    pdf.setFontSize(8).text(`Page ${page} de ${pages}`, width - 1, height - 0.6, { align: 'right' });
  }
  saveInBrowser(pdf.output('blob'), fileName);
}

async function load(address: string): Promise<string> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  let text = '';
  for (const byte of new Uint8Array(await answer.arrayBuffer())) text += String.fromCharCode(byte);
  return text;
}
