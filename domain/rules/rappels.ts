import { uniteRappel } from '../entities/codes.ts';
import type { Row } from '../entities/index.ts';
/** Units of reminders, by their code; "x" stands for the count. */
export const unitesRappel: Readonly<Record<number, string>> = {
  [uniteRappel.ans]: 'x an(s)',
  [uniteRappel.mois]: 'x mois',
  [uniteRappel.jours]: 'x jour(s)',
  [uniteRappel.semaines]: 'x semaine(s)',
  [uniteRappel.aucune]: 'N/A',
};

/** How a client begins to use an alert: as its definition says. */
export const premiersReglages = (rappel: Row<'rappel'>) => ({
  rappel_id: rappel.id,
  rappel_description: rappel.description,
  statut: rappel.type,
  sujet: rappel.sujet,
  template: rappel.message,
  template2: rappel.message2,
  send_type: rappel.send_type,
  frequence_rappel: uniteRappel.aucune,
  unite_rappel: 1,
});
