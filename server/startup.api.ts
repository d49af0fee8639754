import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { accountsOf } from './accounts/accounts.ts';
import { api, check, droit, notFound } from './api.ts';
import { mayMeet } from './entity-service/sight.ts';
import { signInOf } from './session.ts';

const about = readFileSync(join(import.meta.dirname, '..', 'package.json'), 'utf8');
const { version: current } = JSON.parse(about) as { version: string };
const numbers = (version: string) => (version.match(/\d+/g) ?? []).map(Number);

/** Only the parts that both name count: the shell tells two of them. */
function isOlder(version: string, than: string): boolean {
  const [left, right] = [numbers(version), numbers(than)];
  const at = left.findIndex((n, i) => i < right.length && n !== right[i]);
  return at >= 0 && left[at]! < right[at]!;
}

/** What both applications ask before and while they start. */
export default api((app) => {
  app.open.get('/api/Version/getVersion', ({ query }) => {
    const { version } = check(query, { version: 'text' });
    const old = isOlder(version, current);
    return {
      courante: !old,
      isThereANewVersion: old,
      newVersion: current,
      bloquer: false,
      avertissement: old,
      message: old ? 'Une nouvelle version de Tolvanex est disponible.' : '',
      message_login: '',
      url_ios: '',
      url_android: '',
    };
  });

  app.open.get('/api/NetworkManager/getSettings', () => ({ isLoadedFromServer: true }));

  app.open.get('/api/error/getLogErrorParams', () => ({ active: true, silent: true, maxNbErrors: 10 }));

  app.open.get('/api/app/GetListAvailableLanguages', () => [{ id: 'fr-CA', name: 'Français' }]);

  /** One demonstration identity provider stands behind all of them. */
  app.open.get('/api/account/isLoginPartnersAvailable', () => ({
    google: true,
    facebook: false,
    apple: false,
    microsoft: true,
  }));

  /** Ends this sign-in in all its windows; with `everywhere`, also on the user's other devices. */
  app.open.post('/api/Account/Logout', ({ request, query, common }) => {
    const signIn = signInOf(request.raw, common);
    const { everywhere } = check(query, { everywhere: 'boolean?' });
    const accounts = accountsOf(common);
    // An old token that somebody has found ends nothing any more.
    if (!signIn || !accounts.isSignedIn(signIn.id)) return true;
    if (everywhere) accounts.signOutEverywhere(signIn.email);
    else accounts.signOut(signIn.id);
    return true;
  });

  app.everyone.post('/api/TermsConditions/AcceptTermCondition', ({ common, user, body }) => {
    const { terms } = check(body, { terms: ['text'] });
    accountsOf(common).acceptTerms(user.email, terms);
    return { terms };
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

  app.everyone.get('/api/account/database_info', ({ user, request }) => ({
    server: 'Serveur local',
    database: user.key.split('_')[0],
    url: `${request.protocol}://${request.host}/`,
    version: current,
  }));

  /** No screen is in beta here. */
  app.everyone.get('/api/account/beta', () => false);

  app.everyone.get('/api/version/message', () => [
    {
      title: 'Données de démonstration',
      content: 'Ce service de garde est fictif : essayez tout, rien ne sort de cet ordinateur.',
    },
  ]);
});
