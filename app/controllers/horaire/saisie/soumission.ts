import { html } from '#kit/markup/markup';
import { type Ft, heureDe, jourDe } from '../service/temps.ts';
import type { Horaire, Puce } from '../service/temps.ts';
import { erreursDe } from './ligne.ts';

const obligatoires = [
  ['horairecode_id', "Code d'horaire"],
  ['debut', 'Heure de début'],
  ['fin', 'Heure de fin'],
  ['installation_id', 'Installation'],
  ['fonction_id', 'Fonction'],
] as const;

/** What a row lacks to be submitted, as a message; nothing when it is whole. Hours that end before they begin would be deducted. */
export function validateTransaction(row: Ft) {
  const missing = obligatoires.filter(([field]) => !row[field]);
  const errors = missing.length ? missing.map(([, label]) => `${label} (obligatoire)`) : erreursDe(row);
  if (!errors.length) return null;
  const lines = errors.map((error) => html`- ${error}<br />`);
  return html`Erreur(s) détectée(s) pour la journée du ${jourDe(row.start_time!)}<br /><br />${lines}`;
}

type Copie = Pick<
  Ft,
  | 'debut'
  | 'fin'
  | 'start_time'
  | 'installation_id'
  | 'fonction_id'
  | 'horairecode_id'
  | 'pause_non_remu'
  | 'bc_id'
>;

/** A planned shift as a timesheet row, under the timesheet's own code. */
export const copieHoraire = (quart: Horaire, horairecode_id: number | null): Copie => ({
  start_time: minuit(quart.start_time!),
  debut: quart.debut,
  fin: quart.fin,
  pause_non_remu: quart.pause ?? 0,
  installation_id: quart.installation_id,
  fonction_id: quart.fonction_id,
  bc_id: quart.bc_id,
  horairecode_id,
});

/** What the badge tells as a timesheet row. */
export const copiePresence = (puce: Puce, codes: Pick<Copie, 'horairecode_id' | 'fonction_id'>): Copie => ({
  ...codes,
  start_time: minuit(puce.start_time!),
  debut: puce.start_time,
  fin: puce.end_time,
  pause_non_remu: 0,
  installation_id: puce.installation_id,
  bc_id: puce.bc_id,
});

const minuit = (date: Date): Date => new Date(new Date(date).setHours(0, 0, 0, 0));

/** Some of the time is the same: both together would count it twice. */
export const seChevauchent = (a: Pick<Ft, 'debut' | 'fin'>, b: Pick<Ft, 'debut' | 'fin'>): boolean =>
  heureDe(a.debut) < heureDe(b.fin) && heureDe(b.debut) < heureDe(a.fin);
