import type { Limites } from '../service/incidentEditor.ts';

/** An incident report as it is being written. Texts that are empty may be null. */
export interface Brouillon {
  readonly personneId: string | null;
  readonly installationId: number | null;
  readonly date: Date | null;
  /** ISO 8601 duration. */
  readonly heure: string | null;
  readonly lieu: string | null;
  readonly blessure: string | null;
  readonly comment: string | null;
  readonly soins: string | null;
  readonly temoins: string | null;
  /** Drawings, as data addresses. */
  readonly dessin: string | null;
  readonly signature: string | null;
}

/** What keeps the report from being saved, if anything. `jour` is its day as `YYYY-MM-DD`. */
export function refus(brouillon: Brouillon, jour: string | null, { min, max }: Limites): string | null {
  const { personneId, installationId, heure, blessure } = brouillon;
  if (!personneId || !installationId || !jour || !heure || !blessure?.trim()) {
    return "Vous devez sélectionner un enfant, une installation, une date et une heure pour l'incident et la description de la blessure.";
  }
  if (min && jour < min) return `La date d'incident doit être plus grande ou égale à ${min}.`;
  if (max && jour > max) return `La date d'incident doit être plus petite ou égale à ${max}.`;
  return null;
}
