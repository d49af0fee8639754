import { typePersonne } from '../../domain/entities/codes.ts';
import { api, check, day, now, sql } from '../api.ts';
import { statistics } from '../hubs/statistics.ts';
import { isProvider } from '../session.ts';

interface Educatrices {
  readonly installation_id: number;
  readonly educatrice_requise: number;
  readonly educatrice_present: number;
}

export default api((app) => {
  /** How full an installation is now. Each figure has its place in the list as its number: the screen asks by it. */
  app.staffAndProviders.get('/api/presence/occupation_stat', ({ db, query, user }) => {
    // These count the children of all homes.
    if (isProvider(user)) return [];
    const { installationId: id } = check(query, { installationId: 'integer?' });
    const places = db.one('installation', { id })?.place_total ?? 0;
    const present = db.all(
      'personne',
      sql`personne_type_id = ${typePersonne.enfant} AND id IN (SELECT personne_id FROM presence_histo
        WHERE installation_id = ${id} AND start_time >= ${day()} AND statut = 0 AND end_time IS NULL)`,
    ).length;
    const educatrices = (statistics(db)['dashboard_educatrice_requises'] as Educatrices[]).find(
      ({ installation_id }) => installation_id === id,
    );
    const figures = [
      ['Occupation', places ? `${Math.round((100 * present) / places)} %` : '–'],
      ['Places libres', `${Math.max(places - present, 0)}`],
      ['Éducatrices', `${educatrices?.educatrice_present ?? 0} / ${educatrices?.educatrice_requise ?? 0}`],
    ];
    const timestamp = now().slice(11, 16);
    return figures.map(([description, value], place) => ({ id: place, description, value, timestamp }));
  });
});
