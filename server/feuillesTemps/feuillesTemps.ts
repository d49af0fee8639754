import { etat, statutFt, statutPresence, typeFt, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { quartsOf, type Quart } from '../horaires/quarts.ts';
import { within } from '../rules.ts';
import { type Sql, sql } from '../sql.ts';
import { day } from '../time.ts';

type Ft = Row<'presence_ft'>;

export interface Periode {
  readonly personneId: string;
  readonly start: string;
  readonly end: string;
}

export const rowsOf = (db: Db, { personneId, start, end }: Periode): Ft[] =>
  db.all(
    'presence_ft',
    sql`personne_id = ${personneId} AND ${within('start_time', start, end)}
      ORDER BY start_time, substr(debut, 12)`,
  );
export const ofType = (rows: readonly Ft[], type: number) => rows.filter(({ type_ft }) => type_ft === type);
/** What the manager approves and payroll gets. */
export const officialsOf = (db: Db, periode: Periode): Ft[] => ofType(rowsOf(db, periode), typeFt.officielle);

const isActif = sql`statut = ${etat.actif}`;

/** The employees by name: the active ones, or those who fit. */
export const employesParNom = (db: Db, who = isActif): Row<'personne'>[] =>
  db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.employe} AND ${who} ORDER BY sortable(nom), sortable(prenom)`,
  );

/**
 * Whose timesheets a period has: also who worked in it and has left since is paid for her last days, be they a vacation
 * of which nothing stands but the plan.
 */
export function employesDe(
  db: Db,
  { start, end }: Pick<Periode, 'start' | 'end'>,
  who: Sql = sql`TRUE`,
): Row<'personne'>[] {
  const isClosed = sql`statut IN ${[etat.inactif, etat.archive]}`;
  const here = db
    .all(
      'personne',
      sql`${isClosed} AND (date_depart >= ${day(0, start)}
        OR id IN (SELECT personne_id FROM _cloture WHERE date >= ${day(0, start)}))`,
    )
    .filter(({ id }) => planned(db, { personneId: id!, start, end }).length);
  return employesParNom(
    db,
    sql`${who} AND (${isActif} OR ${isClosed} AND (id IN ${here.map(({ id }) => id)} OR id IN (
      SELECT personne_id FROM presence_ft WHERE statut = ${statutFt.comptee} AND ${within('start_time', start, end)}
      UNION SELECT personne_id FROM presence_histo
        WHERE statut = ${statutPresence.sejour} AND end_time IS NOT NULL AND ${within('start_time', start, end)})))`,
  );
}

/** The code that a planned code has on timesheets; none when it does not belong there. */
function codesOf(db: Db): (id: number | null) => number | null {
  const codes = new Map(db.all('horairecode').map((code) => [code.id, code]));
  return (id) => {
    const code = codes.get(id);
    return code?.transfert_ft ? (code.horairecode_ft_id ?? code.id) : null;
  };
}

/** Planned shifts that belong on a timesheet, under their timesheet codes. */
export function planned(db: Db, { personneId, start, end }: Periode): Quart[] {
  const codeOf = codesOf(db);
  return quartsOf(db, start, end, personneId)
    .map((quart) => ({ ...quart, horairecode_id: codeOf(quart.horairecode_id) }))
    .filter(({ horairecode_id }) => horairecode_id !== null);
}

export const stays = (db: Db, { personneId, start, end }: Periode) =>
  db.all(
    'presence_histo',
    sql`personne_id = ${personneId} AND statut = ${statutPresence.sejour} AND end_time IS NOT NULL
      AND ${within('start_time', start, end)} ORDER BY start_time`,
  );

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
