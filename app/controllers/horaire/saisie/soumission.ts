import { erreursDe } from '#domain/rules/feuilleTemps';
import { writeDate } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import { type Ft } from '../service/temps.ts';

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
  return html`Erreur(s) détectée(s) pour la journée du ${writeDate(row.start_time!)}<br /><br />${lines}`;
}
