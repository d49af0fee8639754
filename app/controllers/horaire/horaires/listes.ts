/*
 * Turns cached records into value and text pairs for the choice fields of the schedule's dialogs,
 * and names the two code types that the schedule tells apart.
 */
import { typeCode } from '#domain/entities/codes';
import type { Choice } from '#kit/fields/choice';
import type { Datacontext } from '../../../services/datacontext.ts';

/**
 * Rows must have an id: the assertion satisfies the compiler but checks nothing. A missing text
 * becomes an empty one.
 */
const choices = <T extends { readonly id: number | string | null }>(
  rows: readonly T[],
  text: (row: T) => string | null,
): readonly Choice<NonNullable<T['id']>>[] => rows.map((row) => ({ value: row.id!, text: text(row) ?? '' }));

/**
 * Planning compares the type of a row's code with absence to find out who is away.
 */
export const { travail: presence, absence } = typeCode;

/** What the dialogs of the schedule offer, as the cache holds it when they open. */
export function listesDe({ fonction, horairecode, installation, milieu_familial, personne }: Datacontext) {
  // Several types give one list sorted by description, not one block per type.
  const codes = (...types: readonly number[]) =>
    choices(
      horairecode.getAllLocalSync({ predicate: { type: { in: [...types] } }, order: 'description' }),
      ({ description }) => description,
    );
  return {
    codes: codes(presence, absence),
    presences: codes(presence),
    absences: codes(absence),
    employes: choices(personne.getAllEmployeSync(), ({ nomcomplet }) => nomcomplet),
    fonctions: choices(fonction.getAllLocalSync({ order: 'description' }), ({ description }) => description),
    installations: choices(installation.getAllLocalSync({ order: 'nom' }), ({ nom }) => nom),
    groupes: choices(milieu_familial.getActiveLocal(), ({ nom }) => nom),
  };
}
