import { day, demo, monday } from '../demo.ts';
import { jour } from '../french.ts';

/** Surveys of the parents: one that they can answer now, and one of some weeks ago. */
export default demo(45_000, (d) => {
  if (d.client !== 'cpe') return;
  const horaire_periode_id = d.one('horaire_periode', { type: 1 })!.id;
  const weekOf = (date: string) => `Semaine du ${jour(date)}`;
  const survey = (week: number, description: string, statut: number) =>
    d.add('horaire_sondage', {
      horaire_periode_id,
      type: 2,
      statut,
      description,
      dateDebut: day(7 * week, monday()),
      dateFin: day(7 * week + 4, monday()),
      debut_inscription: day(7 * (week - 3), monday()),
      fin_inscription: day(7 * week - 3, monday()),
    });
  const { id: open } = survey(3, weekOf(day(21, monday())), 1);
  const { id: horaire_sondage_id } = survey(-4, 'Journées pédagogiques', 2);
  const contrats = d.all('contrat');
  for (const { personne_id, parent_id } of contrats.slice(0, 12)) {
    d.add('horaire_sondage_reponse', { horaire_sondage_id, personne_id, parent_id, date_reponse: day(-35) });
  }
  for (const [i, { personne_id, parent_id }] of contrats.slice(14, 32).entries()) {
    const note = i % 5 ? null : "Nous serons en voyage jusqu'au mercredi.";
    const answer = { personne_id, parent_id, note, date_reponse: day() };
    d.add('horaire_sondage_reponse', { horaire_sondage_id: open, ...answer });
  }
});
