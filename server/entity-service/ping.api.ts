import { api } from '../api.ts';

export default api((app) => {
  /** Tells a client that the server can be reached. */
  app.open.get('/breeze/Breeze/ping', () => true);
});
