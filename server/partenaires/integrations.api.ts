/*
 * Switches the links to the other applications on and off, sends them everything again on demand,
 * and shows the log of what was sent. Requests name a destination by its `type`, which
 * `destinationOf` turns into an entry of `destinations` or refuses; the log's routes use its
 * number instead. What `exporter` writes to `_exportation` is what those routes read back.
 */
import { etat, personnel, typePersonne } from '#domain/entities/codes';
import { api, check, droit, notFound, refuse } from '../api.ts';
import {
  type Destination,
  destinations,
  destinationsActives,
  exporter,
  ficheOf,
  photoOf,
} from './applicationsLiees.ts';
import { delier, lienAvec, lier } from './liens.ts';

/** The maker's other applications, and who else may read the client's data. */
export default api((all) => {
  const app = all.for(droit.administration);

  // Asks for the right to children's files, not for administration as the other routes do.
  all.for(droit.enfants).get('/api/sdi/active', ({ db, query }) => {
    const { type } = check(query, { type: 'text' });
    return destinationsActives(db).some((one) => type === 'all' || one.type === type);
  });
  app.get('/api/sdi/activate', ({ db, query }) => {
    lier(db, destinationOf(query).type, {});
    return true;
  });
  app.get('/api/sdi/deactivate', ({ db, query }) => {
    delier(db, destinationOf(query).type);
    return true;
  });
  app.get('/api/sdi/force', ({ db, query, outbox }) => {
    const destination = destinationOf(query);
    if (!lienAvec(db, destination.type))
      refuse(`${destination.name} n'est pas activé. Activez-le dans « Réglages », « Intégrations ».`);
    const { data } = check(query, { data: 'text' });
    // Any value other than `users` means the children.
    const personne_type_id = data === 'users' ? personnel : typePersonne.enfant;
    for (const personne of db.all('personne', { personne_type_id, statut: etat.actif })) {
      // Naming the destination keeps the other linked applications out of it. `photoOf` gives
      // undefined for anybody but a child with a photo, and `exporter` passes over that.
      for (const envoi of [ficheOf(db, personne), photoOf(db, personne)])
        exporter(db, outbox, envoi, [destination]);
    }
    return true;
  });

  app.get('/api/sdi/destinations', ({ db }) => {
    return destinationsActives(db).map(({ id, name }) => ({ id, name }));
  });
  app.get('/api/sdi/sdi', ({ db, query }) => {
    const rows = db
      .prepare('SELECT id, date, nom, type, erreur FROM _exportation WHERE destination = ? ORDER BY id DESC')
      .all(check(query, { id: 'integer' }).id);
    // The reason itself stays out of the list and is fetched by `/api/sdi/status`; here a null
    // means that the file was sent.
    return rows.map(({ erreur, ...row }) => ({
      ...row,
      statut: erreur === null ? 'Envoyé' : 'Refusé',
      error: erreur !== null,
      data: true,
    }));
  });
  app.get('/api/sdi/data', ({ db, query }) => {
    const { id } = check(query, { id: 'integer' });
    const row = db.prepare('SELECT donnees FROM _exportation WHERE id = ?').get(id);
    // This is the JSON text as it was stored on sending, so later changes to the person do not
    // show in it.
    return row?.['donnees'] ?? notFound("Cet envoi n'existe plus.");
  });
  app.get('/api/sdi/status', ({ db, query }) => {
    const { id, destId } = check(query, { id: 'integer', destId: 'integer' });
    const row = db
      .prepare('SELECT erreur FROM _exportation WHERE id = ? AND destination = ?')
      .get(id, destId);
    return row?.['erreur'] ?? notFound("Cet envoi n'existe plus.");
  });

  app.get('/api/perfoStrategique/isActive', ({ db }) => !!lienAvec(db, 'perfoStrategique'));
  app.get('/api/perfoStrategique/activate', ({ db, user, outbox }) => {
    lier(db, 'perfoStrategique', {});
    outbox.send('partner', 'PerfoCPE', { client: user.client, active: true });
    return true;
  });
  app.get('/api/perfoStrategique/deactivate', ({ db, user, outbox }) => {
    delier(db, 'perfoStrategique');
    outbox.send('partner', 'PerfoCPE', { client: user.client, active: false });
    return true;
  });
});

function destinationOf(query: unknown): Destination {
  const { type } = check(query, { type: 'text' });
  // Without a match `refuse` ends the request, so callers can count on a known destination.
  return destinations.find((one) => one.type === type) ?? refuse('Cette destination est inconnue.');
}
