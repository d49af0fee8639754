import { codeJour, typePersonne } from '#domain/entities/codes';
import { at, day, demo, monday, type Demo } from '../demo.ts';
import { joursEntente } from '../ententes/ententes.ts';

/** Days on which children came though nobody expected them: some very long, or beyond closing time. */
const sejours = [
  ['07:05', '17:40'],
  ['08:10', '18:20'],
  ['09:00', '15:30'],
] as const;

/** What the office finds when it goes through the last weeks: attendance beside the agreements, and days told twice. */
export default demo(
  622_000,
  (d) => {
    if (d.client === 'cpe') for (const week of [-21, -14, -7]) fillWeek(d, day(week, monday()));
  },
  (d, _, last) => {
    if (d.client === 'cpe' && last < monday()) fillWeek(d, day(-7, monday()));
  },
);

function fillWeek(d: Demo, lundi: string) {
  const closed = new Set(d.all('ferie').map(({ date_ferie }) => date_ferie));
  const enfants = d.all('personne', { personne_type_id: typePersonne.enfant, statut: 208 });
  const jours = joursEntente(d, lundi, day(4, lundi)).filter(({ date }) => !closed.has(date));
  const add = (personne_id: string, date: string, arrival: string, departure: string) => {
    const { bc_id, installation_id, mf_id } = enfants.find(({ id }) => id === personne_id)!;
    const end_time = at(date, departure);
    d.add('presence_histo', {
      personne_id,
      bc_id,
      installation_id,
      mf_id,
      end_time,
      start_time: at(date, arrival),
      statut: 0,
      horairecode_id: codeJour.presence,
      date_load: date,
      imported: 0,
    });
  };
  const known = new Set(enfants.map(({ id }) => id));
  const free = jours.filter(({ code, contrat }) => !code && known.has(contrat.personne_id));
  const weekly = [...new Map(free.map((jour) => [jour.contrat.personne_id, jour])).values()];
  for (const [i, { date, contrat }] of weekly.slice(0, 2 * sejours.length).entries()) {
    const [arrival, departure] = sejours[i % sejours.length]!;
    add(contrat.personne_id!, date, arrival, departure);
  }
  // Somebody typed the evening beside what the badge had recorded.
  const [double] = jours.filter(({ code, contrat }) => code && known.has(contrat.personne_id));
  if (double) add(double.contrat.personne_id!, double.date, '16:00', '16:30');
}
