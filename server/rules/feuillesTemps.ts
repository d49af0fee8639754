import type { Row } from '../../domain/entities/index.ts';
import type { Db } from '../db.ts';
import { day, rules, sql } from '../rules.ts';

const employees = 1;

/** A submitted timesheet is closed for the employee until a manager opens it again. */
export default rules((on) => {
  on.saved('presence_ft', ({ db, row, old, user, refuse }) => {
    if (!user) return;
    const rows = [row, old].filter((version) => version?.type_ft === employees);
    if (rows.some((version) => submission(db, version!.personne_id, version!.start_time))) {
      refuse("La feuille de temps a été soumise. Il n'est pas possible d'effectuer de modification.");
    }
  });
});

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
