import { codeJour } from '../entities/codes.ts';

interface JourPlanifie {
  readonly description: string | null;
  readonly note_employe: string | null;
}

/**
 * A planned day whose code no longer holds. What parents and staff wrote on it, medication included, is still true, so
 * that such a row stays as a day of presence; null: the row says nothing more and goes.
 */
export const sansCode = ({ description, note_employe }: JourPlanifie) =>
  description || note_employe ? { horairecode_id: codeJour.presence } : null;

/**
 * The note of a day where several are changed at once. It takes the place of what the editor showed; what somebody has
 * written on another day stays before it.
 */
export function noteDuJour(
  inscrite: string | null | undefined,
  vue: string | null,
  note: string | null,
): string | null {
  if (!inscrite || inscrite === vue || note?.includes(inscrite)) return note || null;
  return !note || inscrite.includes(note) ? inscrite : `${inscrite}\n${note}`;
}
