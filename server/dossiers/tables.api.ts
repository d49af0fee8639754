import { api, check, droit, notFound } from '../api.ts';
import type { Db } from '../db.ts';
import { types } from '../entity-service/model.ts';
import { isUsed } from './usage.ts';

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

/** Anybody else: who has added an installation looks after it, and may still take it away. */
const worksThere = (db: Db, installation_id: number, personneId: string): boolean =>
  db.all('educatrice_installation', { installation_id }).some((place) => place.personne_id !== personneId);
