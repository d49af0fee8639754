import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import type { Suite } from '../../../services/unsent/unsent.ts';
import type { Personne } from '../jour/etat.ts';

/** What the server tidies up after some saves. */
export const nettoyage = {
  /** After an upload of what was recorded without a connection. */
  fixDuplicatePresenceHistoAndHoraireBC: (): Suite => ({
    path: 'horaires/fixDuplicatePresenceHistoAndHoraireBC',
  }),
  /** After a day code, which another device may have recorded too. */
  fixDuplicatePresenceHistoAndHorairePersonne: ({ id }: Personne): Suite => ({
    path: 'horaires/fixDuplicatePresenceHistoAndHorairePersonne',
    params: { personneId: id },
  }),
  /** Takes the person's planned days of the period away, those of other devices included. */
  deleteHoraireToday: ({ id }: Personne, serviceId: number | null): Suite => ({
    path: 'horaires/deleteHoraireToday',
    params: { personneId: id, serviceId, date: writeDate(today()) },
  }),
};
