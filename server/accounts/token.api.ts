import { accountsOf } from './accounts.ts';
import { grant } from './grants.ts';
import { api, check, Refusal } from '../api.ts';
import { signInOf } from '../session.ts';

export default api((app) => {
  /** Signing in and staying signed in: password, partner and refresh grants. */
  app.open.post('/token', (call) => {
    const fields = Object.entries(call.body ?? {}).filter(([, value]) => typeof value === 'string');
    call.reply.header('cache-control', 'no-store');
    return grant(call, Object.fromEntries(fields));
  });

  /** Ends this sign-in in all its windows; with `everywhere`, also on the user's other devices. */
  app.open.post('/api/Account/Logout', ({ request, query, common }) => {
    const { everywhere } = check(query, { everywhere: 'boolean?' });
    const accounts = accountsOf(common);
    // An old token that somebody has found ends its own sign-in at most: applications renew theirs first.
    const signIn = signInOf(request.raw, common, everywhere ? Date.now() : 0);
    if (everywhere && !signIn) throw new Refusal(401, "Le jeton d'accès n'est plus valide.");
    if (!signIn || !accounts.isSignedIn(signIn.id)) return true;
    if (everywhere) accounts.signOutEverywhere(signIn.email);
    else accounts.signOut(signIn.id);
    return true;
  });
});
