import type { jsPDF } from 'jspdf';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { bytesOf, drawPhoto, linesOf, newPdf, sizeThatFits } from '../paper/pdf.ts';
import { photoOf } from '../files/pictures.ts';
import { printed } from '../paper/press.ts';

/** As bank cards, ten on a sheet. */
const card = { width: 3.375, height: 2, left: 0.75, top: 0.5, columns: 2, perPage: 10 };

export interface Porteur {
  readonly personne: Row<'personne'>;
  /** What stands below the name. */
  readonly lines: readonly (string | null | undefined)[];
}

/** Identity cards to cut out, in the order of the list. */
export function cartesPdf(db: Db, porteurs: readonly Porteur[]): Promise<Buffer> {
  const client = db.one('bureau_coord', {})?.nom ?? '';
  const cartes = porteurs.map(({ personne, lines }) => ({
    client,
    texts: [prenomNom(personne), lines.filter((line) => !!line).join('\n')] as const,
    photo: photoOf(db, personne.id),
  }));
  return printed(import.meta.url, drawCartes, cartes);
}

interface Carte {
  readonly client: string;
  readonly texts: readonly [name: string, below: string];
  readonly photo: string | null | undefined;
}

export function drawCartes(cartes: readonly Carte[]): Buffer {
  const pdf = newPdf();
  for (const [i, carte] of cartes.entries()) {
    const place = i % card.perPage;
    if (i && !place) pdf.addPage();
    const x = card.left + (place % card.columns) * (card.width + 0.25);
    const y = card.top + Math.floor(place / card.columns) * card.height;
    drawTexts(pdf, x, y, carte);
    drawPhoto(pdf, carte.photo, x + 0.15, y + 0.4);
  }
  return bytesOf(pdf);
}

function drawTexts(pdf: jsPDF, x: number, y: number, { client, texts }: Carte): void {
  pdf.setDrawColor('#9fb3b0').setLineWidth(0.01).rect(x, y, card.width, card.height);
  pdf
    .setFontSize(sizeThatFits(pdf, client, 8, card.width - 0.3))
    .setTextColor('#0b6163')
    .text(client, x + 0.15, y + 0.25)
    .setTextColor('#1f2a29');
  const width = card.width - 1.45;
  // Long names take smaller letters: what runs over the edge is cut off with the scissors.
  for (let scale = 1; ; scale -= 0.05) {
    const parts = [13 * scale, 9 * scale].map((size, i) => {
      const lines = linesOf(pdf, texts[i]!, size, width);
      return { size, lines, height: (lines.length * size * 1.15) / 72 };
    });
    if (scale > 0.5 && parts.reduce((sum, { height }) => sum + height, 0.45) > card.height) continue;
    let top = y + 0.55;
    for (const { size, lines, height } of parts) {
      pdf.setFontSize(size).text(lines, x + 1.3, top);
      top += height;
    }
    return;
  }
}
