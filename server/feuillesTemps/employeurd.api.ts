import writeExcel from 'write-excel-file/node';
import { etat, exportation } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { getDuree } from '#domain/rules/durees';
import { api, check, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { dueForPayroll } from './feuillesTemps.ts';
import { sendFile } from '../files.ts';
import { lienAvec, lier } from '../partenaires/liens.ts';
import { forManagers, isManager } from './feuillesTemps.rules.ts';
import { administratorsOnly } from '../session.ts';

/** The payroll service Employeur D, which takes approved timesheets as a spreadsheet. */
export default api((app) => {
  /**
   * The hours in the last file of each manager, with what payroll had of them before. A file may be lost on its way:
   * asked for again before anything else is looked up, it holds the same once more.
   */
  const sent = new Map<string, ReadonlyMap<number, Ft | null>>();

  app.get('/api/employeurd/isActive', ({ db }) => !!lienAvec(db, 'employeurd')?.active);
  app.get('/api/employeurd/getConfiguration', ({ db, user }) => {
    administratorsOnly(user);
    return { cie_number: lienAvec(db, 'employeurd')?.cie_number ?? '' };
  });
  app.post('/api/employeurd/save', ({ db, body, user }) => {
    administratorsOnly(user);
    const cie_number = check(body, { cie_number: 'text' }).cie_number.trim();
    if (!cie_number || cie_number.length > 8) return false;
    lier(db, 'employeurd', { cie_number, active: !!lienAvec(db, 'employeurd')?.active });
    return true;
  });
  for (const [path, active] of [
    ['activate', true],
    ['deactivate', false],
  ] as const) {
    app.get(`/api/employeurd/${path}`, ({ db, user }) => {
      administratorsOnly(user);
      const lien = lienAvec(db, 'employeurd');
      if (!lien) return false;
      lier(db, 'employeurd', { ...lien, active });
      return true;
    });
  }

  app.post('/api/employeurd/validateExport', ({ db, body, user }) => {
    if (!isManager(db, user)) refuse(forManagers);
    sent.delete(user.key);
    const feuilles = approved(db, body);
    return {
      affectedEmployees: feuilles.length,
      affectedTransactions: feuilles.reduce((sum, { rows }) => sum + rows.length, 0),
      errorList: errorsOf(feuilles).map((value) => ({ value })),
    };
  });
  app.post('/api/employeurd/download', async ({ db, body, user, reply }) => {
    if (!isManager(db, user)) refuse(forManagers);
    const { cie_number, active } = lienAvec(db, 'employeurd') ?? { cie_number: '', active: false };
    if (!active) refuse("L'intégration avec Employeur D n'est pas active.");
    const again = sent.get(user.key);
    const feuilles = approved(db, body, again);
    const [error] = errorsOf(feuilles);
    if (error) refuse(error);
    // Before the file is written: of two managers at the same moment only one gets them.
    const before = new Map(
      feuilles
        .flatMap(({ rows }) => rows)
        .map((row) => [row.id!, again?.has(row.id!) ? again.get(row.id!)! : paidOf(db, row)]),
    );
    db.atomic(() => {
      for (const id of before.keys()) db.save('presence_ft', { id, export: exportation.faite });
    });
    sent.set(user.key, before);
    return sendFile(reply, 'EmployeurD.xlsx', 'xlsx', await sheetOf(db, cie_number, feuilles, before));
  });
});

type Ft = Row<'presence_ft'>;
interface Feuille {
  readonly employe: Row<'personne'>;
  readonly rows: readonly Ft[];
}

/** The approved hours of the period that payroll lacks, employee by employee. Those who have none are left out. */
function approved(db: Db, body: unknown, again?: ReadonlyMap<number, unknown>): Feuille[] {
  const { employeeIds, startDate, endDate } = check(body, {
    employeeIds: ['text'],
    startDate: 'date',
    endDate: 'date',
  });
  return db
    .all('personne', sql`id IN ${employeeIds} AND statut IS NOT ${etat.supprime} ORDER BY nom, prenom`)
    .map((employe) => ({
      employe,
      rows: dueForPayroll(db, { personneId: employe.id!, start: startDate, end: endDate }, again),
    }))
    .filter(({ rows }) => rows.length);
}

function errorsOf(feuilles: readonly Feuille[]): string[] {
  if (!feuilles.length) {
    return [
      "Aucune feuille de temps approuvée de cette période n'est à exporter. Pour exporter de nouveau, annulez d'abord l'exportation.",
    ];
  }
  return feuilles
    .filter(({ employe }) => !employe.import_key)
    .map(({ employe }) => `${nameOf(employe)} : le numéro de dossier manque.`);
}

const nameOf = ({ nom, prenom }: Row<'personne'>) => [nom, prenom].filter(Boolean).join(' ');

/** What payroll has of a row that was changed since. */
function paidOf(db: Db, row: Ft): Ft | null {
  if (row.export !== exportation.changeeDepuis) return null;
  const found = db.prepare('SELECT valeurs FROM _paye WHERE ligne = ?').get(row.id!);
  return found ? (JSON.parse(found['valeurs'] as string) as Ft) : null;
}

/** One line a transaction. A changed day goes out whole: what payroll has of it already is taken back, and paid once. */
function sheetOf(
  db: Db,
  compagnie: string,
  feuilles: readonly Feuille[],
  before: ReadonlyMap<number, Ft | null>,
): Promise<Buffer> {
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description]));
  const head = ['Compagnie', 'Employé', 'Nom', 'Date', 'Code', 'Heures'];
  const lines = feuilles.flatMap(({ employe, rows }) => {
    const lineOf = (row: Ft, sign: 1 | -1) => [
      compagnie,
      employe.import_key,
      nameOf(employe),
      row.start_time!.slice(0, 10),
      codes.get(row.horairecode_id) ?? '',
      (sign * Math.round((getDuree(row.debut, row.fin, row.pause_non_remu) / 60) * 100)) / 100,
    ];
    return rows.flatMap((row) => {
      const paid = before.get(row.id!);
      return paid ? [lineOf(paid, -1), lineOf(row, 1)] : [lineOf(row, 1)];
    });
  });
  return writeExcel([head.map((value) => ({ value, fontWeight: 'bold' as const })), ...lines]).toBuffer();
}
