import { api, check, droit, notFound } from '../api.ts';
import type { Db } from '../db.ts';
import { types } from '../entity-service/model.ts';
import { quote } from '../sql.ts';

/** The lists that administrators keep: what is in use stays. */
export default api((app) => {
  app.for(droit.administration).get('/api/table/candelete', ({ db, query }) => {
    const { tableName, id } = check(query, { tableName: 'text', id: 'text' });
    if (!types.has(tableName)) notFound('Liste inconnue.');
    return !isUsed(db, tableName, id);
  });
});

/** Whether any row of another type names this one. */
function isUsed(db: Db, table: string, id: string): boolean {
  return [...types.values()]
    .filter(({ name }) => !db.computed.has(name))
    .some(({ name, references }) =>
      [...references].some(
        ([field, to]) =>
          to.name === table &&
          db.prepare(`SELECT 1 FROM ${quote(name)} WHERE ${quote(field)} = ? LIMIT 1`).get(id),
      ),
    );
}
