import type { jsPDF } from 'jspdf';
import { statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { getDuree, toHH_MM } from '#domain/rules/durees';
import { nomPrenom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { rowsOf } from './feuillesTemps.ts';
import { bytesOf, drawTable, newPdf, numberPages } from '../paper/pdf.ts';
import { day, daysBetween, timeIn } from '../time.ts';

interface Feuille {
  readonly employe: Row<'personne'>;
  readonly rows: readonly Row<'presence_ft'>[];
  readonly isApproved: boolean;
}

export interface Options {
  readonly periode: { readonly start: string; readonly end: string };
  readonly employes: readonly Row<'personne'>[];
  /** One line an employee, in place of one below the other. */
  readonly asOverview: boolean;
  readonly approvedOnly: boolean;
  readonly withSignature: boolean;
}

/** The official timesheets of a pay period on paper. */
export function feuillesTempsPdf(db: Db, { periode, employes, ...given }: Options): Buffer {
  const feuilles = employes
    .map((employe): Feuille => {
      const all = rowsOf(db, { ...periode, personneId: employe.id! }).filter(
        ({ type_ft }) => type_ft === typeFt.officielle,
      );
      const isApproved = all.length > 0 && all.every(({ approuve_cpe }) => approuve_cpe);
      return { employe, isApproved, rows: all.filter(({ statut }) => statut === statutFt.comptee) };
    })
    .filter(({ isApproved }) => isApproved || !given.approvedOnly);
  const pdf = newPdf();
  const title = `Feuilles de temps du ${periode.start.slice(0, 10)} au ${periode.end.slice(0, 10)}`;
  if (given.asOverview) drawOverview(pdf, title, feuilles, periode);
  else drawSheets(pdf, db, title, feuilles, given.withSignature);
  numberPages(pdf, title);
  return bytesOf(pdf);
}

const minutesOf = ({ debut, fin, pause_non_remu }: Row<'presence_ft'>) =>
  getDuree(debut, fin, pause_non_remu);
const total = (rows: readonly Row<'presence_ft'>[]) =>
  toHH_MM(rows.reduce((sum, row) => sum + minutesOf(row), 0));

/** One employee below the other, row by row. */
function drawSheets(pdf: jsPDF, db: Db, title: string, feuilles: readonly Feuille[], withSignature: boolean) {
  const codes = new Map(db.all('horairecode').map((code) => [code.id, code.description]));
  const places = new Map(db.all('installation').map((place) => [place.id, place.nom]));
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
function drawOverview(
  pdf: jsPDF,
  title: string,
  feuilles: readonly Feuille[],
  { start, end }: { readonly start: string; readonly end: string },
) {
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
