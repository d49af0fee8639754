import { api, check, droit, notFound, refuse } from '../api.ts';
import { unattended } from '../errors.ts';

/** What HopHop makes of an educator's answer, as `presence_arrivee_depart_action` numbers it. */
const steps = new Map([
  ['preparing', 101],
  ['ready', 102],
  ['pickup', 103],
]);
const fresh = 1;
/** HopHop is another house: its answer takes a moment. */
const delay = 500;

/** Parents' arrivals and departures, and the pick-up app through which some of them announce themselves. */
export default api((app) => {
  /** Parents announce themselves where a board hangs at the door. */
  app
    .forHomes(droit.presences, droit.presencesEmployes)
    .get('/api/presence/notification', ({ db, query }) => {
      const { installationId: installation_id } = check(query, { installationId: 'integer' });
      return !!db.one('tableau', { installation_id });
    });

  app.for(droit.presences).get('/api/presence/checkouthophop', ({ db, query }) => {
    const { padId: id, action } = check(query, { padId: 'integer', action: 'text' });
    if (!db.one('presence_arrivee_depart', { id })) notFound("Cet avis n'existe plus.");
    const presence_arrivee_depart_action_id = steps.get(action) ?? refuse(`Étape inconnue : ${action}.`);
    const answer = () => {
      if (!db.raw.isOpen) return;
      db.save('presence_arrivee_depart', {
        id,
        presence_arrivee_depart_action_id,
        presence_arrivee_depart_status_id: fresh,
      });
    };
    setTimeout(() => unattended(answer), delay).unref();
    return true;
  });
});
