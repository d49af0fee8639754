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
