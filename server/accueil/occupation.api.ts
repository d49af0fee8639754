import { etat, statutPresence, typePersonne } from '#domain/entities/codes';
import { clients } from '../accounts/clients.ts';
import { api, check, day, droit, now, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { chezQui } from '../ententes/chezQui.ts';
import { homeOf } from '../entity-service/home.ts';
import { statistics } from './statistiquesDuJour.ts';
import type { Session } from '../session.ts';
import type { Sql } from '../sql.ts';
import { timeIn } from '../time.ts';

interface Educatrices {
  readonly installation_id: number;
  readonly educatrice_requise: number;
  readonly educatrice_present: number;
}

export default api((app) => {
  /** How full an installation is now, or a provider's own home. */
  app
    .forHomes(droit.presences, droit.presencesEmployes)
    .get('/api/presence/occupation_stat', ({ db, query, user }) => {
      const home = homeOf(db, user);
      if (home) {
        const places = db.one('milieu_familial', { id: home.mfId })?.place_total ?? 0;
        // Who was brought elsewhere for the day takes no place of hers.
        const here = home.persons.filter((id) => chezQui(db, id, day()).at(-1) === home.mfId);
        return listed(occupation(places, presentIn(db, sql`personne_id IN ${here}`)));
      }
      const { installationId: id } = check(query, { installationId: 'integer?' });
      const places = db.one('installation', { id })?.place_total ?? placesOfHomes(db, user);
      const educatrices = (statistics(db)['dashboard_educatrice_requises'] as Educatrices[]).find(
        ({ installation_id }) => installation_id === id,
      );
      return listed([
        ...occupation(places, presentIn(db, sql`installation_id = ${id}`)),
        ['Éducatrices', `${educatrices?.educatrice_present ?? 0} / ${educatrices?.educatrice_requise ?? 0}`],
      ]);
    });
});

/** A coordinating office has the places of its home daycares. */
const placesOfHomes = (db: Db, { client }: Session): number =>
  clients[client].type === clients.bureau.type
    ? db
        .all('milieu_familial', { statut: etat.actif })
        .reduce((sum, home) => sum + (home.place_total ?? 0), 0)
    : 0;

type Figure = readonly [description: string, value: string];

const occupation = (places: number, present: number): Figure[] => [
  ['Occupation', places ? `${Math.round((100 * present) / places)} %` : '–'],
  ['Places libres', `${Math.max(places - present, 0)}`],
];

/** Each figure has its place in the list as its number: the screen asks by it. */
const listed = (figures: readonly Figure[]) =>
  figures.map(([description, value], id) => ({ id, description, value, timestamp: timeIn(now()) }));

/** The children who are there now. */
const presentIn = (db: Db, place: Sql): number =>
  db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.enfant} AND id IN (SELECT personne_id FROM presence_histo
      WHERE ${place} AND start_time >= ${day()} AND statut = ${statutPresence.sejour} AND end_time IS NULL)`,
  ).length;
