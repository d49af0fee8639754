import { typePersonne } from '#domain/entities/codes';
import type { Db } from '../db.ts';
import { isProvider, type Session } from '../session.ts';
import { type Sql, sql } from '../sql.ts';
import { day } from '../time.ts';
import type { Type } from './model.ts';
import { about } from './sight.ts';

/**
 * What work without a connection takes along of these rows: all but what concerns the children of other installations,
 * or the households of other home daycares, than those that were chosen. Without a choice it is everything. A provider
 * has none: her own home goes along, whichever the agents have chosen.
 */
export function takenOf(db: Db, type: Type, rows: Sql, user: Session): Sql {
  if (isProvider(user)) return rows;
  const installations = db
    .all('offline_param_installation', { copy_local: true })
    .map(({ installation_id }) => installation_id!);
  const homes = db.all('offline_param_mf', { copy_local: true }).map(({ mf_id }) => mf_id!);
  if (!installations.length && !homes.length) return rows;
  const left = db.all(
    'personne',
    installations.length
      ? // Who was brought here today is counted and fetched here, whichever installation her file names.
        sql`personne_type_id = ${typePersonne.enfant} AND installation_id NOT IN ${installations}
          AND NOT EXISTS (SELECT 1 FROM presence_histo WHERE personne_id = personne.id
            AND installation_id IN ${installations} AND start_time >= ${day()})`
      : // An assistant may help in several homes, and belongs to one of them.
        sql`personne_type_id <> ${typePersonne.utilisateur} AND mf_id NOT IN ${homes}
          AND id NOT IN (SELECT personne_id FROM personne_mf WHERE mf_id IN ${homes})`,
  );
  const condition = about(
    type,
    left.map(({ id }) => id!),
  );
  return condition ? sql`(SELECT * FROM ${rows} WHERE NOT ifnull(${condition}, FALSE))` : rows;
}
