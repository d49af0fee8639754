import writeExcel from 'write-excel-file/node';
import { etat, exportation, statutFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { getDuree } from '#domain/rules/durees';
import { nomPrenom } from '#domain/rules/noms';
import { api, check, refuse, sql, droit } from '../api.ts';
import type { Db } from '../db.ts';
import { keepWords } from '../entity-service/former.ts';
import {
  type Demande,
  dernierFichier,
  dueForPayroll,
  garderFichier,
  type LignePaie,
  paidOf,
} from './paie.ts';
import { sendFile } from '../files/sendFile.ts';
import { lienAvec, lier } from '../partenaires/liens.ts';
import { forManagers, isManager } from './feuillesTemps.rules.ts';

/** The payroll service Employeur D, which takes approved timesheets as a spreadsheet. */
export default api((app) => {
  /** The file that each manager's dialog offers once more, or has given her; none: hours that payroll lacks. */
  const offered = new Map<string, number | null>();

  const managers = app.for(droit.gererFeuillesTemps);
  const administration = app.for(droit.administration);

  app
    .for(droit.feuillesTemps, droit.bureau)
    .get('/api/employeurd/isActive', ({ db }) => !!lienAvec(db, 'employeurd')?.active);
  administration.get('/api/employeurd/getConfiguration', ({ db }) => {
    return { cie_number: lienAvec(db, 'employeurd')?.cie_number ?? '' };
  });
  administration.post('/api/employeurd/save', ({ db, body }) => {
    const cie_number = check(body, { cie_number: 'text' }).cie_number.trim();
    if (!cie_number || cie_number.length > 8) return false;
    keepWords(body, { cie_number: lienAvec(db, 'employeurd')?.cie_number ?? '' });
    lier(db, 'employeurd', { cie_number, active: !!lienAvec(db, 'employeurd')?.active });
    return true;
  });
  for (const [path, active] of [
    ['activate', true],
    ['deactivate', false],
  ] as const) {
    administration.get(`/api/employeurd/${path}`, ({ db }) => {
      const lien = lienAvec(db, 'employeurd');
      if (!lien) return false;
      lier(db, 'employeurd', { ...lien, active });
      return true;
    });
  }

  /** Hours leave once. Where payroll has them all, the last file is there again, as it was: it may have been lost. */
  managers.post('/api/employeurd/validateExport', ({ db, body, user }) => {
    if (!isManager(db, user)) refuse(forManagers);
    const demande = demandeOf(body);
    const feuilles = approved(db, demande);
    const last = feuilles.length ? undefined : dernierFichier(db, demande);
    offered.set(user.key, last?.id ?? null);
    const counted =
      last?.lignes ??
      feuilles.flatMap(({ rows }) => rows.map(({ personne_id }) => ({ personneId: personne_id })));
    return {
      affectedEmployees: new Set(counted.map(({ personneId }) => personneId)).size,
      affectedTransactions: counted.length,
      errorList: last ? [] : errorsOf(feuilles).map((value) => ({ value })),
      lastExport: last?.date ?? null,
    };
  });
  managers.post('/api/employeurd/download', async ({ db, body, user, reply }) => {
    if (!isManager(db, user)) refuse(forManagers);
    const { cie_number, active } = lienAvec(db, 'employeurd') ?? { cie_number: '', active: false };
    if (!active)
      refuse(
        "L'intégration avec Employeur D n'est pas active. Activez-la dans « Réglages », « Intégrations ».",
      );
    const demande = demandeOf(body);
    const feuilles = approved(db, demande);
    const last = dernierFichier(db, demande);
    const isAgain =
      last && (offered.get(user.key) === last.id || (!feuilles.length && last.par === user.personneId));
    if (isAgain) return sendFile(reply, 'EmployeurD.xlsx', 'xlsx', await sheetOf(last.lignes));
    const [error] = errorsOf(feuilles);
    if (error) refuse(error);
    // Before the file is written: of two managers at the same moment only one gets them.
    const lignes = db.atomic(() => {
      const lignes = lignesOf(db, cie_number, feuilles);
      for (const { id } of feuilles.flatMap(({ rows }) => rows))
        db.save('presence_ft', { id, export: exportation.faite });
      offered.set(user.key, garderFichier(db, demande, { par: user.personneId, lignes }));
      return lignes;
    });
    return sendFile(reply, 'EmployeurD.xlsx', 'xlsx', await sheetOf(lignes));
  });
});

type Ft = Row<'presence_ft'>;
interface Feuille {
  readonly employe: Row<'personne'>;
  readonly rows: readonly Ft[];
}

function demandeOf(body: unknown): Demande {
  return check(body, { employeeIds: ['text'], startDate: 'date', endDate: 'date' });
}

/** The approved hours of the period that payroll lacks, employee by employee. Those who have none are left out. */
const approved = (db: Db, { employeeIds, startDate: start, endDate: end }: Demande): Feuille[] =>
  db
    .all('personne', sql`id IN ${employeeIds} AND statut IS NOT ${etat.supprime} ORDER BY nom, prenom`)
    .map((employe) => ({ employe, rows: dueForPayroll(db, { personneId: employe.id!, start, end }) }))
    .filter(({ rows }) => rows.length);

function errorsOf(feuilles: readonly Feuille[]): string[] {
  if (!feuilles.length) {
    return ["Aucune feuille de temps approuvée de cette période n'est à exporter."];
  }
  return feuilles
    .filter(({ employe }) => !employe.import_key)
    .map(({ employe }) => `${nomPrenom(employe)} : le numéro de dossier manque.`);
}

/** Payroll adds up its lines: with two decimals, ten days of 7 h 50 would lack two minutes. */
const heures = ({ debut, fin, pause_non_remu }: Ft): number =>
  Number((getDuree(debut, fin, pause_non_remu) / 60).toFixed(4));

/**
 * One line a transaction. A changed one goes out whole: what payroll has of it already is taken back, and paid once. Of
 * one that was removed, only that is left.
 */
function lignesOf(db: Db, compagnie: string, feuilles: readonly Feuille[]): LignePaie[] {
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description]));
  return feuilles.flatMap(({ employe, rows }) => {
    const ligneOf = (row: Ft, sign: 1 | -1): LignePaie[] =>
      row.statut !== statutFt.comptee
        ? []
        : [
            {
              personneId: employe.id!,
              cellules: [
                compagnie,
                employe.import_key,
                nomPrenom(employe),
                row.start_time!.slice(0, 10),
                codes.get(row.horairecode_id) ?? '',
                sign * heures(row),
              ],
            },
          ];
    return rows.flatMap((row) => {
      const paid = paidOf(db, row);
      return [...(paid ? ligneOf(paid, -1) : []), ...ligneOf(row, 1)];
    });
  });
}

function sheetOf(lignes: readonly LignePaie[]): Promise<Buffer> {
  const head = ['Compagnie', 'Employé', 'Nom', 'Date', 'Code', 'Heures'];
  const rows = [
    head.map((value) => ({ value, fontWeight: 'bold' as const })),
    ...lignes.map(({ cellules }) => [...cellules]),
  ];
  const columns = [12, 12, 32, 12, 24, 8].map((width) => ({ width }));
  return writeExcel(rows, { columns }).toBuffer();
}
