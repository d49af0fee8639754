import { codeJour, exportation, statutPresence } from '#domain/entities/codes';
import type { StoredOf } from '#domain/entities/index';
import { readTime } from '#kit/fields/read';
import { writeDateTime } from '#kit/fields/write';
import { estPresence } from './validation.ts';

type Champs =
  'start_time' | 'end_time' | 'statut' | 'horairecode_id' | 'installation_id' | 'mf_id' | 'imported';
type Ligne = Pick<StoredOf<'presence_histo'>, Champs>;

/** What has left for the accounting software has to leave again once it is changed. */
export const apresExport = (imported: number | null): number | null =>
  imported === exportation.faite ? exportation.changeeDepuis : imported;

/** Another code makes a stay of an absence, or the other way round. A stay needs hours of its own. */
export function avecCode(
  { start_time, end_time, imported }: Ligne,
  code: { readonly id: number | null; readonly code: string | null },
): Partial<Ligne> {
  const isPresent = estPresence(code.code);
  const hasNoHours = start_time?.getTime() === end_time?.getTime();
  return {
    horairecode_id: code.id ?? codeJour.absence,
    statut: isPresent ? statutPresence.sejour : statutPresence.codeJour,
    ...(isPresent && hasNoHours && { end_time: null }),
    imported: apresExport(imported),
  };
}

/** `PT8H30M` on the day of the record; null for an emptied field. */
export function heureSur(jour: Date | null, heure: string | null): Date | null {
  const found = /^PT(?:(\d+)H)?(?:(\d+)M)?/.exec(heure ?? '');
  if (!jour || !found) return null;
  const [hours, minutes] = [Number(found[1] ?? 0), Number(found[2] ?? 0)];
  return new Date(jour.getFullYear(), jour.getMonth(), jour.getDate(), hours, minutes);
}

/** The time of day as the fields write it. */
export const heureDe = (moment: Date | null): string | null =>
  (moment && readTime(writeDateTime(moment).slice(11))) ?? null;
