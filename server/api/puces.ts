import { api, check, sql } from '../api.ts';
import { staffOnly } from '../session.ts';

const attendance = 1;

/** Badges that nobody has yet. */
export default api((app) => {
  app.get('/api/puce/puce', ({ db, user, query }) => {
    staffOnly(user);
    const { typePuce } = check(query, { typePuce: 'integer' });
    return db
      .all(
        'puce',
        sql`ifnull(type_puce, ${attendance}) = ${typePuce}
          AND id NOT IN (SELECT puce_id FROM personne WHERE puce_id IS NOT NULL)
          AND id NOT IN (SELECT puce_id FROM educatrice_puce WHERE puce_id IS NOT NULL) ORDER BY code`,
      )
      .map(({ id, code, date_inventaire }) => ({ id, name: code, date: date_inventaire }));
  });
});
