import { addPhone, removePhone } from './phones.ts';
import { api, check } from '../api.ts';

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
  app.everyone.get('/api/PushNotification/unregister', ({ common, query, user }) => {
    removePhone(common, check(query, { registrationId: 'text' }).registrationId, user.email);
    return true;
  });
});
