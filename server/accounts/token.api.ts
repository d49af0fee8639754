import { grant } from './grants.ts';
import { api } from '../api.ts';

export default api((app) => {
  /** Signing in and staying signed in: password, partner and refresh grants. */
  app.open.post('/token', (call) => {
    const fields = Object.entries(call.body ?? {}).filter(([, value]) => typeof value === 'string');
    call.reply.header('cache-control', 'no-store');
    return grant(call, Object.fromEntries(fields));
  });
});
