import { grant } from '../accounts/grants.ts';
import { api } from '../api.ts';

export default api((app) => {
  /** Signing in and staying signed in: password, partner and refresh grants. */
  app.open.post('/token', (call) => grant(call, (call.body ?? {}) as Record<string, string>));
});
