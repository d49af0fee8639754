import { droit, exportation, statutFt, typeFt } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { check, day, rules, sql, within } from '../rules.ts';
import type { Session } from '../session.ts';
import type { Sql } from '../sql.ts';

/** A submitted timesheet is closed for the employee until a manager opens it again. */
export default rules((on) => {
  /** An employee's submission makes official rows; nothing else of hers touches them. */
  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user || submitting.has(db) || isManager(db, user)) return;
    if ((old && old.type_ft !== typeFt.employe) || row.type_ft !== typeFt.employe) refuse(forManagers);
  });

  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user) return;
    const rows = [row, old].filter((version) => version?.type_ft === typeFt.employe);
    if (rows.some((version) => submission(db, version!.personne_id, version!.start_time))) {
      refuse("La feuille de temps a été soumise. Il n'est pas possible d'effectuer de modification.");
    }
  });

  /** Payroll has a row as it was before the change: the next export takes that back. */
  on.saved('presence_ft', ({ db, row, old }) => {
    const before = old?.export ?? exportation.non;
    const waits: readonly number[] = [exportation.demandee, exportation.changeeDepuis];
    if (row.export !== exportation.changeeDepuis || waits.includes(before)) return;
    const paid = before === exportation.faite ? old : null;
    db.prepare('INSERT OR REPLACE INTO _paye (ligne, valeurs) VALUES (?, ?)').run(
      row.id!,
      JSON.stringify(paid),
    );
  });

  /** Two people may note the same day at once. */
  on.saved('presence_ft', ({ db, row, state, user, refuse }) => {
    if (!user || state !== 'Added' || row.statut !== statutFt.comptee || submitting.has(db)) return;
    const { personne_id, type_ft, start_time, debut, fin, horairecode_id, installation_id, fonction_id } =
      row;
    const same = {
      personne_id,
      type_ft,
      start_time,
      debut,
      fin,
      horairecode_id,
      installation_id,
      fonction_id,
    };
    if (db.all('presence_ft', { ...same, statut: statutFt.comptee }).length > 1)
      refuse('Ces heures sont déjà inscrites ce jour-là.');
  });

  on.asked('presence_ft', ({ parameters }) => {
    const given = check(parameters, { start: 'date?', end: 'date?', employeId: 'text?' });
    const period = within('start_time', given.start, given.end);
    const whose = given.employeId ? sql`personne_id = ${given.employeId}` : sql`TRUE`;
    return given.start
      ? sql`${whose} AND (${period} OR id IN (${counted(given.start, whose, !given.employeId)}))`
      : sql`${whose} AND ${period}`;
  });
});

/** Where a submission is being written. */
const submitting = new WeakSet<Db>();

/** Writes the rows of a submission, the official ones included. */
export function writeSubmission(db: Db, write: () => void): void {
  submitting.add(db);
  try {
    write();
    // The rules that close a timesheet are for what comes later.
    db.settle();
  } finally {
    submitting.delete(db);
  }
}

export const forManagers = 'Seuls les gestionnaires des feuilles de temps peuvent le faire.';

/** Managers of the timesheets hold both roles. */
export const isManager = (db: Db, { personneId }: Session): boolean =>
  db.all('role_personne', {
    personne_id: personneId,
    role_id: [droit.feuillesTemps, droit.gererFeuillesTemps],
  }).length === 2;

/**
 * Older rows that the hour banks need: a balance runs on from its date, not from the first day of the period that is
 * shown. The balances are those that hold on that day, or until it; who looks at everybody's banks sees the earlier ones
 * too.
 */
const counted = (start: string, whose: Sql, withEarlier: boolean) => sql`
  SELECT ft.id FROM (SELECT * FROM presence_ft WHERE ${whose}) ft
    JOIN educatrice_banque solde ON solde.personne_id = ft.personne_id
    JOIN banque_calcul calcul ON calcul.banque_id = solde.banque_id AND calcul.horairecode_id = ft.horairecode_id
  WHERE ft.statut = ${statutFt.comptee} AND ft.start_time < ${day(0, start)} AND date(ft.start_time) >= date(solde.date_solde)
    AND (${withEarlier} OR NOT EXISTS (
      SELECT 1 FROM educatrice_banque later
      WHERE later.personne_id = solde.personne_id AND later.banque_id = solde.banque_id
        AND later.date_solde > solde.date_solde AND later.date_solde < ${day(0, start)}))
    AND (ft.type_ft = ${typeFt.officielle} OR (ft.personne_id, date(ft.start_time)) NOT IN (
      SELECT personne_id, date(start_time) FROM presence_ft
      WHERE ${whose} AND type_ft = ${typeFt.officielle} AND personne_id IS NOT NULL AND start_time IS NOT NULL))`;

/** The submission that closes a day, or some day of a period, of an employee. */
export const submission = (
  db: Db,
  personneId: string | null,
  start: string | null,
  end = start,
): Row<'presence_ft_approbation'> | undefined =>
  start && end
    ? db.one(
        'presence_ft_approbation',
        sql`personne_id = ${personneId} AND date_debut < ${day(1, end)} AND date_fin >= ${day(0, start)}`,
      )
    : undefined;
