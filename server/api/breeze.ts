import { api } from '../api.ts';

export default api((app) => {
  /** Tells a client that the server can be reached. */
  app.open.get('/breeze/Breeze/ping', () => true);

  /** Asked before a device copies its data; here the settings are always up to date. */
  app.get('/breeze/Breeze/updateOfflineParam', () => true);
});
