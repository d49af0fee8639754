import type { jsPDF } from 'jspdf';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

// Loaded with the first document: the start of the server does not wait for it.
const require = createRequire(import.meta.url);
const library = (): typeof import('jspdf') => require('jspdf');
let font: string | undefined;

/** Letter paper measured in inches, in a font that knows the letters of every name. */
export function newPdf(): jsPDF {
  const pdf = new (library().jsPDF)({ unit: 'in', format: 'letter', compress: true });
  const path = require.resolve('@expo-google-fonts/source-sans-3/400Regular/SourceSans3_400Regular.ttf');
  font ??= readFileSync(path, 'latin1');
  pdf.addFileToVFS('text.ttf', font);
  pdf.addFont('text.ttf', 'text', 'normal');
  return pdf.setFont('text');
}

/** False: the picture can't be read, and the place stays empty. One bad file must not cost a whole list. */
export function drawPicture(
  pdf: jsPDF,
  { file, type }: { readonly file: string | null; readonly type: string | null },
  box: readonly [x: number, y: number, width: number, height: number],
): boolean {
  try {
    if (!file) return false;
    pdf.addImage(file, type ?? 'PNG', ...box);
    return true;
  } catch {
    return false;
  }
}

export const bytesOf = (pdf: jsPDF): Buffer => Buffer.from(pdf.output('arraybuffer'));
