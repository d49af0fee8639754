import type { jsPDF } from 'jspdf';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { categorieDocument } from '#domain/entities/codes';
import type { Db } from './db.ts';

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

/** Inches. */
export const photo = { width: 1, height: 1.36 };

/** The last picture taken of a person. Without one, or when it can't be read, a place to glue it in. */
export function drawPhoto(pdf: jsPDF, db: Db, personne_id: string | null, x: number, y: number): void {
  const box = [x, y, photo.width, photo.height] as const;
  const picture = db.all('documents', { personne_id, categorie_id: categorieDocument.photo }).at(-1);
  try {
    if (picture?.file) return void pdf.addImage(picture.file, picture.type ?? 'PNG', ...box);
  } catch {
    // One bad file must not cost a whole list.
  }
  pdf.setFillColor('#e6eeec').rect(...box, 'F');
}

export const bytesOf = (pdf: jsPDF): Buffer => Buffer.from(pdf.output('arraybuffer'));
