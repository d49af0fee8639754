import { api } from '../api.ts';

/** What the banner of the home page tells everybody. */
export default api((app) => {
  app.everyone.get('/api/version/message', () => [
    {
      title: 'Données de démonstration',
      content: 'Ce service de garde est fictif : essayez tout, rien ne sort de cet ordinateur.',
    },
  ]);
});
