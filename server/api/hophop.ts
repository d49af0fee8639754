import { etat, typePersonne } from '../../domain/entities/codes.ts';
import { api, check, refuse, sql } from '../api.ts';
import type { Db } from '../db.ts';
import { isAdministrator, administratorsOnly } from '../session.ts';

/** The pick-up app, and which children use it. */
export default api((app) => {
  app.get('/api/presence/hophop', ({ db, query }) => usesHophop(db, query));
  app.get('/api/presence/hophoponline', ({ db, query }) => usesHophop(db, query));
  app.get(
    '/api/presence/hophopcanmanage',
    ({ db, query, user }) => isAdministrator(user) && usesHophop(db, query),
  );

  app.get('/api/presence/hophopchildactive', ({ db, query }) => {
    const { personneId } = check(query, { personneId: 'text' });
    return !!db.prepare('SELECT 1 FROM _hophop WHERE personne_id = ?').get(personneId);
  });
  app.get('/api/presence/hophopactivate', ({ db, query, user, outbox }) => {
    administratorsOnly(user);
    if (!usesHophop(db, query)) refuse("HopHop n'est pas lié à cette installation.");
    const { personneId } = check(query, { personneId: 'text' });
    db.prepare('INSERT OR IGNORE INTO _hophop (personne_id) VALUES (?)').run(personneId);
    outbox.send('partner', 'HopHop', { personneId, active: true });
    return true;
  });
  app.get('/api/presence/hophopdeactivate', ({ db, query, user, outbox }) => {
    administratorsOnly(user);
    const { personneId } = check(query, { personneId: 'text' });
    db.prepare('DELETE FROM _hophop WHERE personne_id = ?').run(personneId);
    outbox.send('partner', 'HopHop', { personneId, active: false });
    return true;
  });

  app.get('/api/presence/hophopsynchro', ({ db, query, user, outbox }) => {
    administratorsOnly(user);
    const children = db.prepare('SELECT personne_id FROM _hophop').all();
    outbox.send('partner', 'HopHop', { ...installationOf(query), enfants: children.length });
    return true;
  });
  app.get('/api/presence/hophopinvite', ({ db, query, user, outbox }) => {
    administratorsOnly(user);
    const { installation_id } = installationOf(query);
    const parents = db.all(
      'personne',
      sql`ifnull(usager, '') <> '' AND id IN (SELECT l.personne_liee_id FROM personne_lien l
        JOIN personne e ON e.id = l.personne_id
        WHERE e.personne_type_id = ${typePersonne.enfant} AND e.statut = ${etat.actif}
          AND e.installation_id = ${installation_id} AND e.id NOT IN (SELECT personne_id FROM _hophop))`,
    );
    for (const { usager, prenom } of parents)
      outbox.send('email', usager!, { sujet: 'Invitation à HopHop', texte: `Bonjour ${prenom},` });
    return true;
  });
});

const installationOf = (query: unknown) => ({
  installation_id: check(query, { installationId: 'integer' }).installationId,
});

/** The demonstration's second site is linked with it. */
function usesHophop(db: Db, query: unknown): boolean {
  const { installation_id } = installationOf(query);
  return !!db.one('tableau', { installation_id }) && db.all('installation')[1]?.id === installation_id;
}
