import { addPhone, removePhone } from './phones.ts';
import { api, check } from '../api.ts';
import { signInOf } from '../session.ts';

/** Phones that get notifications. */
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
});
