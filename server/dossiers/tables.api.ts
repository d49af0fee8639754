import { api, check, droit, notFound } from '../api.ts';
import type { Db } from '../db.ts';
import { types } from '../entity-service/model.ts';
import { quote } from '../sql.ts';

/** The lists that administrators keep: what is in use stays. */
export default api((app) => {
  app.for(droit.administration).get('/api/table/candelete', ({ db, query, user }) => {
    const { tableName, id } = check(query, { tableName: 'text', id: 'text' });
    // Nothing else names the client's own settings of an alert.
    if (tableName === 'alerte') return true;
    const type = types.get(tableName) ?? notFound('Liste inconnue.');
    if (tableName === 'installation' && worksThere(db, Number(id), user.personneId)) return false;
    return !isUsed(db, tableName, type.numbered ? Number(id) : id);
  });
});

/** Fields that name a row without saying so. */
const aliases: Readonly<Record<string, string>> = { milieu_familial: 'mf_id', groupe_age: 'groupe_age' };

/** Anybody else: who has added an installation looks after it, and may still take it away. */
const worksThere = (db: Db, installation_id: number, personneId: string): boolean =>
  db.all('educatrice_installation', { installation_id }).some((place) => place.personne_id !== personneId);

/** Whether any row of another type names this one. */
function isUsed(db: Db, table: string, id: string | number): boolean {
  return [...types.values()]
    .filter(({ name }) => !db.computed.has(name) && name !== 'educatrice_installation')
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
