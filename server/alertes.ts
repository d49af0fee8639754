import type { Row } from '../domain/entities/index.ts';

const [parents, none] = [3, 212];

/** How a client begins to use an alert. */
export const usualSetting = ({
  id,
  description,
  type,
  send_type,
  sujet,
  message,
  message2,
}: Row<'rappel'>): Partial<Row<'rappel_bc'>> => ({
  rappel_id: id,
  rappel_description: description,
  statut: type === parents ? 3 : type,
  sujet,
  template: message,
  template2: message2,
  send_type,
  frequence_rappel: none,
  unite_rappel: 1,
  frequence_rappel_suivi: none,
  unite_rappel_suivi: 0,
});
