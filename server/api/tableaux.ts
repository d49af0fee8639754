import { api, check } from '../api.ts';
import { staffOnly } from '../session.ts';

export default api((app) => {
  /** Badge boards of an installation that have fallen silent. */
  app.get('/api/presence/pannes', ({ db, query, user }) => {
    staffOnly(user);
    const { installationId: installation_id } = check(query, { installationId: 'integer?' });
    const tableaux = db.all('tableau', { installation_id });
    return db.all('tableau_panne', { tableau_id: tableaux.map(({ id }) => id) }).map((panne) => {
      const { description, ip } = tableaux.find(({ id }) => id === panne.tableau_id)!;
      return { description, ip, last_ping: panne.start_time };
    });
  });
});
