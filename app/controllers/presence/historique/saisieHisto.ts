import { codeJour, exportation, statutPresence } from '#domain/entities/codes';
import type { StoredOf } from '#domain/entities/index';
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
