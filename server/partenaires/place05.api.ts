import { clients } from '../accounts/clients.ts';
import { api, check, droit, now, refuse } from '../api.ts';
import type { Db } from '../db.ts';
import { delier, lienAvec, lier } from './liens.ts';
import { isOwnPassword } from './partnerAccount.ts';
import { enAttente, enfantEnAttente, importer, oublier, synchroniser } from './place05.ts';
import { day } from '../time.ts';

const maxSyncs = 9;
const refused = 'La Place 0-5 ne reconnaît pas cet identifiant ou ce mot de passe.';

/** La Place 0-5, the provincial waiting list: the client's account there, and the children copied from it. */
export default api((all) => {
  const app = all.for(droit.administration);

  app.get('/api/synchro/place05/isActive', ({ db }) => !!lienAvec(db, 'place05'));
  app.get('/api/synchro/place05/getLogin', ({ db }) => {
    return lienAvec(db, 'place05')?.login ?? '';
  });
  app.get('/api/synchro/place05/isLoginWorking', ({ db }) => {
    const valid = !!lienAvec(db, 'place05')?.valid;
    return { valid, message: valid ? '' : refused };
  });
  app.post('/api/synchro/place05/activate', async ({ db, body, user, common }) => {
    const { login, password } = check(body, { login: 'text', password: 'text' });
    const valid = !!login.trim() && (await isOwnPassword(common, user, password));
    lier(db, 'place05', { login: login.trim(), valid, syncs: lienAvec(db, 'place05')?.syncs ?? [] });
    return { valid, message: valid ? '' : refused };
  });
  app.get('/api/synchro/place05/deactivate', ({ db }) => {
    delier(db, 'place05');
    return true;
  });

  app.get('/api/synchro/place05/sync', ({ db, outbox }) => {
    const lien = linked(db);
    if (!lien.valid) return { message: refused };
    const syncs = lien.syncs.filter((date) => date >= day());
    if (syncs.length >= maxSyncs) {
      return { message: 'Les neuf synchronisations complètes de la journée sont faites. Réessayez demain.' };
    }
    outbox.send('partner', 'La Place 0-5', { login: lien.login });
    const count = synchroniser(db);
    lier(db, 'place05', { ...lien, syncs: [...syncs, now()] });
    return {
      message: `Synchronisation terminée : ${count || 'aucun'} ${plural(count, 'nouvel enfant', 'nouveaux enfants')}.`,
    };
  });
  app.get('/api/synchro/place05/getChildren', ({ db }) => {
    return enAttente(db).map(({ demandeur: _, secondParent: __, sexe: ___, ...enfant }) => enfant);
  });
  app.get('/api/synchro/place05/getChildDetail', ({ db, query }) => {
    return enfantEnAttente(db, check(query, { childId: 'integer' }).childId);
  });
  app.post('/api/synchro/place05/importChildren', ({ db, body, user }) => {
    const { selection, installationId } = check(body, { selection: ['integer'], installationId: 'integer' });
    if (!db.one('installation', { id: installationId })) refuse("Cette installation n'existe pas.");
    const ids = selection.map((id) => importer(db, id, installationId, clients[user.client].id));
    const { length } = ids;
    const ajoutes = plural(length, 'enfant a été ajouté', 'enfants ont été ajoutés');
    // Without a group, no educator finds them on her list.
    const suite = plural(length, 'Son dossier demande', 'Leurs dossiers demandent');
    return {
      ids,
      message: `${length} ${ajoutes}. ${suite} encore un groupe et des jours de fréquentation.`,
    };
  });
  app.post('/api/synchro/place05/deleteChildren', ({ db, body }) => {
    oublier(db, check(body, { selection: ['integer'] }).selection);
    return { valid: true, message: '' };
  });
});

const linked = (db: Db) =>
  lienAvec(db, 'place05') ??
  refuse("L'intégration avec La Place 0-5 n'est pas active. Activez-la dans « Réglages », « Intégrations ».");
const plural = (count: number, one: string, many: string) => (count > 1 ? many : one);
