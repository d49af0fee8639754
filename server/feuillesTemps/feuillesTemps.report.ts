import type { jsPDF } from 'jspdf';
import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { getDuree, toHH_MM } from '#domain/rules/durees';
import { nomPrenom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { rowsOf } from './feuillesTemps.ts';
import { bytesOf, drawTable, newPdf, numberPages } from '../paper/pdf.ts';
import { printed } from '../paper/press.ts';
import { day, daysBetween, timeIn } from '../time.ts';

interface Feuille {
  readonly employe: Row<'personne'>;
  readonly rows: readonly Row<'presence_ft'>[];
  readonly isApproved: boolean;
}

interface Choix {
  readonly periode: { readonly start: string; readonly end: string };
  /** One line an employee, in place of one below the other. */
  readonly asOverview: boolean;
  readonly withSignature: boolean;
}

export interface Options extends Choix {
  readonly employes: readonly Row<'personne'>[];
  readonly approvedOnly: boolean;
}

/** What stands on the paper, and the names of the numbers in its rows. */
interface Contenu extends Choix {
  readonly feuilles: readonly Feuille[];
  readonly codes: ReadonlyMap<number | null, string | null>;
  readonly places: ReadonlyMap<number | null, string | null>;
}

/** The official timesheets of a pay period on paper. */
export function feuillesTempsPdf(db: Db, { employes, approvedOnly, ...choix }: Options): Promise<Buffer> {
  const feuilles = employes
    .map((employe): Feuille => {
      const all = rowsOf(db, { ...choix.periode, personneId: employe.id! }).filter(
        ({ type_ft }) => type_ft === typeFt.officielle,
      );
      const isApproved = all.length > 0 && all.every(({ approuve_cpe }) => approuve_cpe);
      return { employe, isApproved, rows: all.filter(({ statut }) => statut === statutFt.comptee) };
    })
    .filter(({ isApproved }) => isApproved || !approvedOnly);
  return printed(import.meta.url, drawFeuilles, {
    ...choix,
    feuilles,
    codes: new Map(db.all('horairecode').map((code) => [code.id, code.description])),
    places: new Map(db.all('installation').map((place) => [place.id, place.nom])),
  });
}

export function drawFeuilles(contenu: Contenu): Buffer {
  const { start, end } = contenu.periode;
  const pdf = newPdf();
  const title = `Feuilles de temps du ${start.slice(0, 10)} au ${end.slice(0, 10)}`;
  if (contenu.asOverview) drawOverview(pdf, title, contenu);
  else drawSheets(pdf, title, contenu);
  numberPages(pdf, title);
  return bytesOf(pdf);
}

const minutesOf = ({ debut, fin, pause_non_remu }: Row<'presence_ft'>) =>
  getDuree(debut, fin, pause_non_remu);
const total = (rows: readonly Row<'presence_ft'>[]) =>
  toHH_MM(rows.reduce((sum, row) => sum + minutesOf(row), 0));

/** One employee below the other, row by row. */
function drawSheets(pdf: jsPDF, title: string, { feuilles, codes, places, withSignature }: Contenu) {
  let top = heading(pdf, title);
  const filled = feuilles.filter(({ rows }) => rows.length);
  if (!filled.length) pdf.setFontSize(11).text('Aucune heure soumise ou approuvée.', 0.5, top + 0.1);
  for (const { employe, rows, isApproved } of filled) {
    // With room for a pen.
    const place = { content: 'Signature :', colSpan: 7, styles: { minCellHeight: 0.35 } };
    const signature = withSignature ? [[place]] : [];
    top = drawTable(pdf, top, {
      // Whoever signs sees all of it, as long as it has its place on one page.
      pageBreak: rows.length < 40 ? 'avoid' : 'auto',
      head: [
        [{ content: `${nomPrenom(employe)}${isApproved ? ' – approuvée' : ''}`, colSpan: 6 }, total(rows)],
        ['Date', 'Code', 'Début', 'Fin', 'Pause', 'Installation', 'Heures'],
      ],
      body: [
        ...rows.map((row) => [
          row.start_time!.slice(0, 10),
          codes.get(row.horairecode_id) ?? '',
          timeIn(row.debut),
          timeIn(row.fin),
          row.pause_non_remu ? toHH_MM(row.pause_non_remu * 60) : '',
          places.get(row.installation_id) ?? '',
          toHH_MM(minutesOf(row)),
        ]),
        ...signature,
      ],
    });
  }
}

/** One line an employee, one column a day. */
function drawOverview(pdf: jsPDF, title: string, { feuilles, periode: { start, end } }: Contenu) {
  pdf.addPage('letter', 'landscape');
  pdf.deletePage(1);
  const dates = daysBetween(day(0, start), end);
  // A month has its place on one page in small letters only.
  const small = { fontSize: 6, cellPadding: { vertical: 0.04, horizontal: 0.015 } };
  const narrow = Object.fromEntries(dates.map((_, i) => [i + 1, { cellWidth: 0.24 }]));
  drawTable(pdf, heading(pdf, title), {
    ...(dates.length > 16 && {
      headStyles: small,
      bodyStyles: small,
      columnStyles: { ...narrow, [dates.length + 1]: { cellWidth: 0.34 } },
    }),
    head: [
      [
        'Employé',
        ...dates.map((date) => `${weekdays[date.getDay()]!.slice(0, 3)}. ${date.getDate()}`),
        'Total',
      ],
    ],
    body: feuilles.map(({ employe, rows }) => [
      nomPrenom(employe),
      ...dates.map((date) => {
        const own = rows.filter(({ start_time }) => day(0, start_time!) === day(0, date));
        return own.length ? total(own) : '';
      }),
      total(rows),
    ]),
  });
}

function heading(pdf: jsPDF, title: string): number {
  pdf.setFontSize(14).text(title, 0.5, 0.6);
  return 0.8;
}
