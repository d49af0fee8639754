import { typePersonne } from '#domain/entities/codes';
import { api, check, day, droit, notFound, refuse } from '../api.ts';
import { corriger, inscrireHabitude, isCorrection } from './corrections.ts';
import { semainesEnfants } from '../ententes/semainesEnfants.ts';
import { daysBetween } from '../time.ts';

/** The office goes through the attendance of past weeks. */
export default api((staff) => {
  const app = staff.for(droit.bureau);

  app.post('/api/presence/summary_presence_histo_enfant', ({ db, body }) => {
    const { paramDateDebut, paramDateFin, personneIds, installationId } = check(body, {
      paramDateDebut: 'date',
      paramDateFin: 'date',
      personneIds: ['text'],
      installationId: 'integer?',
    });
    const list = semainesEnfants(db, {
      installationId,
      personneIds,
      debut: paramDateDebut,
      fin: paramDateFin,
    });
    return { list, total: list.length };
  });

  /** Answers with the children whose days could not be changed. */
  app.post('/api/presence/batchUpdate', ({ db, body }) => {
    const { action, enfantIds, startDate, days } = check(body, {
      action: 'text',
      enfantIds: ['text'],
      startDate: 'date',
      days: ['integer'],
    });
    if (!isCorrection(action)) return refuse(`Action inconnue : ${action}.`);
    if (days.some((number) => number < 1 || number > 7))
      refuse('Les jours vont de 1 (lundi) à 7 (dimanche).');
    const dates = days.map((number) => day(number - 1, startDate));
    return { refus: corriger(db, action, { enfantIds, dates }) };
  });

  /** Adds the attendance that is missing on the days of the agreement, with the child's average hours. */
  app.get('/api/presence/create_presence_moyenne', ({ db, query }) => {
    const { paramDateDebut, paramDateFin, personneId } = check(query, {
      paramDateDebut: 'date',
      paramDateFin: 'date',
      personneId: 'text',
    });
    const enfant =
      db.one('personne', { id: personneId, personne_type_id: typePersonne.enfant }) ??
      notFound('Enfant inconnu.');
    const dates = daysBetween(paramDateDebut, paramDateFin).map((date) => day(0, date));
    return inscrireHabitude(db, enfant, dates);
  });
});
