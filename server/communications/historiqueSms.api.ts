import { nomPrenom } from '#domain/rules/noms';
import { api, check, sql, droit } from '../api.ts';

/** The SMS of a period, and what people answered. */
export default api((app) => {
  app.for(droit.bureau).get('/api/messages/messages', ({ db, query }) => {
    const { dateDebut, dateFin } = check(query, { dateDebut: 'date', dateFin: 'date' });
    const sent = db.all(
      'message_destinataire',
      sql`date_sent BETWEEN ${dateDebut} AND ${dateFin} ORDER BY date_sent DESC`,
    );
    const persons = new Map(
      db.all('personne', { id: sent.map(({ personne_id }) => personne_id) }).map((one) => [one.id, one]),
    );
    const messages = sent.map(({ id, personne_id, date_sent, to, body_final, date_answered, answer }) => {
      const nom_complet = nomPrenom(persons.get(personne_id));
      return { id, date_sent, to, nom_complet, body_final, date_answered, answer };
    });
    const totalReponse = messages.filter(({ answer }) => answer).length;
    return { total: sent.length + totalReponse, totalSortant: sent.length, totalReponse, messages };
  });
});
