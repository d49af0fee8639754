import type { Db } from '../db.ts';
import { types } from '../entity-service/model.ts';
import { quote } from '../sql.ts';

/** Fields that name a row without saying so. */
const aliases: Readonly<Record<string, string>> = { milieu_familial: 'mf_id', groupe_age: 'groupe_age' };

/** Made by the system for each group and installation: they go with it. */
export const companions = {
  installation: ['educatrice_installation', 'offline_param_installation'],
  milieu_familial: ['offline_param_mf'],
} as const;
const madeBySystem = new Set<string>(Object.values(companions).flat());

/** Whether any row of another type names this one. */
export function isUsed(db: Db, table: string, id: string | number): boolean {
  return [...types.values()]
    .filter(({ name }) => !db.computed.has(name) && !madeBySystem.has(name))
    .some(({ name, fields, relations }) =>
      [...fields.keys()]
        .filter(
          (field) =>
            field === `${table}_id` ||
            field === aliases[table] ||
            [...relations.values()].some(
              ({ owned, from, to }) => owned && from === field && to.name === table,
            ),
        )
        .some((field) =>
          db.prepare(`SELECT 1 FROM ${quote(name)} WHERE ${quote(field)} = ? LIMIT 1`).get(id),
        ),
    );
}
