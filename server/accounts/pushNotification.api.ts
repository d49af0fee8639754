import { addPhone, removePhone } from './phones.ts';
import { api, check, droit, notFound } from '../api.ts';
import { mayMeet } from '../entity-service/sight.ts';
import { signInOf } from '../session.ts';

/** Phones that get notifications, and what one leads to. */
export default api((app) => {
  app.everyone.get('/api/PushNotification/register', ({ common, query, user }) => {
    const { registrationId, deviceId, provider } = check(query, {
      registrationId: 'text',
      deviceId: 'text',
      provider: 'text',
    });
    addPhone(common, { registrationId, deviceId, provider, email: user.email });
    return true;
  });
  /** A phone that had no network at its sign-out comes without a session: only it and the push service know its name. */
  app.open.get('/api/PushNotification/unregister', ({ common, query, request }) => {
    const { registrationId } = check(query, { registrationId: 'text' });
    removePhone(common, registrationId, signInOf(request.raw, common)?.email ?? null);
    return true;
  });

  /** Whom a tapped notification is about. */
  app.forFamilies(droit.journal).get('/api/Account/SimpleLogbookInfo', ({ db, query, user }) => {
    const { logbook_entry_id: id } = check(query, { logbook_entry_id: 'integer' });
    const entry = db.one('journal', { id });
    if (!entry || !mayMeet(db, user, entry.personne_id ?? '')) return notFound("Ce journal n'existe plus.");
    return { person_id: entry.personne_id, creation_date: entry.date_journal };
  });

  app
    .forFamilies(droit.enfants, droit.signatures)
    .get('/api/Account/SimpleDocInfo', ({ db, query, user }) => {
      const { doc_entry_id: id } = check(query, { doc_entry_id: 'integer' });
      const document = db.one('enfant_document', { id });
      if (!document || !mayMeet(db, user, document.personne_id ?? ''))
        return notFound("Ce document n'existe plus.");
      return { person_id: document.personne_id };
    });
});
