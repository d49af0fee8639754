import { reponseLisible } from '../domain/rules/rapports.ts';
import type { Db } from './db.ts';
import { bytesOf, newPdf } from './pdf.ts';

const [left, right, bottom] = [0.75, 7.75, 10.2];

/** A visit or inspection report as it is filed: the answers by category, then the signatures. */
export function rapportVisitePdf(db: Db, id: string): Buffer {
  const rapport = db.one('rapport_visite_resultat', { id })!;
  const owner = rapport.mf_id
    ? db.one('milieu_familial', { id: rapport.mf_id })
    : db.one('installation', { id: rapport.installation_id });
  const author = db.one('personne', { id: rapport.personne_id });
  const answers = db
    .all('rapport_visite_resultat_detail', { rapport_visite_resultat_id: id })
    .sort((a, b) => a.categorie_ordre! - b.categorie_ordre! || a.detail_ordre! - b.detail_ordre!);

  const pdf = newPdf();
  let y = 0.9;
  const write = (text: string, size: number, colour = '#1f2a29', x = left) => {
    const lines = pdf.setFontSize(size).splitTextToSize(text, right - x) as string[];
    const height = (lines.length * size * 1.2) / 72;
    if (y + height > bottom) {
      pdf.addPage();
      y = 0.9;
    }
    pdf.setTextColor(colour).text(lines, x, y);
    y += height;
  };
  write(rapport.rapport_description ?? '', 18, '#0b6163');
  write(`${owner?.nom ?? ''}, le ${(rapport.date_rapport ?? '').slice(0, 16).replace('T', ' à ')}`, 11);
  write(`Complété par ${author?.prenom ?? ''} ${author?.nom ?? ''}`, 11);
  let categorie: string | null = null;
  for (const answer of answers) {
    if (answer.categorie_description !== categorie) {
      categorie = answer.categorie_description;
      y += 0.15;
      write(categorie ?? '', 13, '#0b6163');
    }
    write(`${answer.detail_code ?? ''} ${answer.detail_description ?? ''}`, 9);
    write(
      [reponseLisible(answer.text_value), answer.note].filter(Boolean).join('. '),
      9,
      '#4d5f5c',
      left + 0.3,
    );
  }
  const signatures = [rapport.signature, rapport.signature2].filter((image) => image?.startsWith('data:'));
  if (signatures.length && y + 0.9 > bottom) {
    pdf.addPage();
    y = 0.9;
  }
  for (const [i, image] of signatures.entries()) pdf.addImage(image!, 'PNG', left + i * 3, y, 2.4, 0.8);
  return bytesOf(pdf);
}
