import { accountsOf } from './accounts.ts';
import { grant } from './grants.ts';
import { api, check } from '../api.ts';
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
    const signIn = signInOf(request.raw, common);
    const { everywhere } = check(query, { everywhere: 'boolean?' });
    const accounts = accountsOf(common);
    // An old token that somebody has found ends nothing any more.
    if (!signIn || !accounts.isSignedIn(signIn.id)) return true;
    if (everywhere) accounts.signOutEverywhere(signIn.email);
    else accounts.signOut(signIn.id);
    return true;
  });
});
