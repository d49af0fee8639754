import { api, check, droit } from '../api.ts';
import { isProvider } from '../session.ts';

export default api((app) => {
  /** Badge boards of an installation that have fallen silent; none hangs in a home daycare. */
  app
    .forHomes(droit.presences, droit.presencesEmployes)
    .get('/api/presence/pannes', ({ db, query, user }) => {
      if (isProvider(user)) return [];
      const { installationId: installation_id } = check(query, { installationId: 'integer?' });
      const tableaux = db.all('tableau', { installation_id });
      return db.all('tableau_panne', { tableau_id: tableaux.map(({ id }) => id) }).map((panne) => {
        const { description, ip } = tableaux.find(({ id }) => id === panne.tableau_id)!;
        return { description, ip, last_ping: panne.start_time };
      });
    });
});
