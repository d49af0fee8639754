import { api, check, notFound, refuse, type Call } from '../api.ts';
import { staffOnly } from '../session.ts';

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
  app.get('/api/presence/notification', ({ db, query }) => !!db.one('tableau', installationOf(query)));

  app.get('/api/presence/hophop', ({ db, query }) => usesHophop(db, query));
  app.get('/api/presence/hophoponline', ({ db, query }) => usesHophop(db, query));

  app.get('/api/presence/checkouthophop', ({ db, query, user }) => {
    staffOnly(user);
    const { padId: id, action } = check(query, { padId: 'integer', action: 'text' });
    if (!db.one('presence_arrivee_depart', { id })) notFound("Cet avis n'existe plus.");
    const presence_arrivee_depart_action_id = steps.get(action) ?? refuse(`Étape inconnue : ${action}.`);
    setTimeout(() => {
      if (!db.raw.isOpen) return;
      db.save('presence_arrivee_depart', {
        id,
        presence_arrivee_depart_action_id,
        presence_arrivee_depart_status_id: fresh,
      });
    }, delay).unref();
    return true;
  });
});

const installationOf = (query: unknown) => ({
  installation_id: check(query, { installationId: 'integer' }).installationId,
});

/** The demonstration's second site is linked with HopHop. */
function usesHophop(db: Call['db'], query: unknown): boolean {
  const { installation_id } = installationOf(query);
  return !!db.one('tableau', { installation_id }) && db.all('installation')[1]?.id === installation_id;
}
