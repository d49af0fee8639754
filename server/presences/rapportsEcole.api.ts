import { api, check, droit, refuse } from '../api.ts';
import { analysePresence, sommairePresence } from './presencesEcole.report.ts';

/** What a school daycare downloads of its attendance, for a date and some groups. */
export default api((staff) => {
  const app = staff.for(droit.administration);
  for (const [name, draw] of Object.entries({ analysePresence, sommairePresence })) {
    app.get(`/api/presence/${name}`, ({ db, query, reply }) => {
      const { date, 'mfId[]': groupes } = check(query, { date: 'date', 'mfId[]': ['text'] });
      if (!groupes.length) refuse('Choisissez au moins un groupe.');
      reply.type('application/pdf').header('x-filename', `${name}-${date.slice(0, 10)}.pdf`);
      return draw(db, date, groupes);
    });
  }
});
