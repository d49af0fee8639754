import { api, check, day, sql } from '../api.ts';

/** The groups that service agreements name, over a school year or on one day. */
export default api((app) => {
  app.get('/api/groupe/get', ({ db, query }) => {
    const { installationId, date, ...period } = check(query, {
      installationId: 'integer?',
      start: 'date?',
      end: 'date?',
      date: 'date?',
    });
    const start = period.start ?? date ?? day();
    const end = period.end ?? start;
    const here = installationId === null ? sql`TRUE` : sql`c.installation_id = ${installationId}`;
    const { text, values } = sql`
      SELECT g.id, g.nom, min(c.installation_id) AS installationId
      FROM contrat c LEFT JOIN contrat_detail d ON d.contrat_id = c.id JOIN milieu_familial g ON g.id IN (c.mf_id, d.mf_id)
      WHERE ${here} AND c.date_debut < ${day(1, end)} AND (c.date_fin IS NULL OR c.date_fin >= ${day(0, start)})
      GROUP BY g.id ORDER BY g.nom`;
    return db.prepare(text).all(...values);
  });
});
