import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { api, check, refuse } from '../api.ts';
import { keepWords } from '../entity-service/former.ts';

/** The types of events that a client keeps, for employees and for children. */
export default api((app) => {
  const administration = app.for(droit.administration);

  app
    .for(droit.evenementsEnfants, droit.evenementsEmployes)
    .get('/api/event/getEventsParamList', ({ db, query }) => {
      return { data: db.all('evenement_type', check(query, { type: 'integer' })).map(typeOf) };
    });

  administration.post('/api/event/saveEventsParam', ({ db, body }) => {
    const { id, title, type, notification, frequenceRappel, uniteRappel } = check(body, {
      id: 'integer',
      title: 'text',
      type: 'integer',
      notification: 'integer',
      frequenceRappel: 'integer',
      uniteRappel: 'integer',
    });
    if (!title.trim()) return refuse('La description est obligatoire.');
    const known = db.one('evenement_type', { id });
    if (known) keepWords(body, typeOf(known));
    return typeOf(
      db.save('evenement_type', {
        id: id || null,
        titre: title,
        type,
        notification,
        frequence_rappel: frequenceRappel,
        unite_rappel: uniteRappel,
      }),
    );
  });

  administration.get('/api/event/deleteEventsParam', ({ db, query }) => {
    const { id } = check(query, { id: 'integer' });
    if (db.one('evenement', { evenement_type_id: id })) {
      return refuse("Ce type d'événement ne peut pas être supprimé : des événements l'utilisent.");
    }
    db.remove('evenement_type', { id });
    return true;
  });
});

const typeOf = (row: Row<'evenement_type'>) => ({
  id: row.id,
  title: row.titre ?? '',
  type: row.type,
  notification: row.notification,
  frequenceRappel: row.frequence_rappel,
  uniteRappel: row.unite_rappel,
});
