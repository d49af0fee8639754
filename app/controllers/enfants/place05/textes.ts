import type { EnfantAttente } from '../../../services/place05Service.ts';

/** A child has a NIREC or, born elsewhere, a NECSG; nothing is shown while the list does not know which. */
export function numeroOf({ neeHorsQuebec, nirec, necsg }: Omit<EnfantAttente, 'id'>): string {
  if (neeHorsQuebec === 0) return nirec ?? '';
  return neeHorsQuebec === 1 ? (necsg ?? '') : '';
}

/** `2026-03-08T00:00:00` is a day, whatever the zone of the device. */
export const jourOf = (date: string | null): string => (date ?? '').slice(0, 10);
