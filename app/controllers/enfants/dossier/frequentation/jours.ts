import type { Entity, StoredOf } from '#domain/entities/index';
import { fromMonday, type Weekday } from '#domain/rules/cycle';
import { codeEntente } from '#domain/rules/ententes';
import { nomCourt } from './semaines.ts';

type Ligne = Entity<'contrat_detail'>;
type Lieu = Pick<Entity<'contrat'>, 'mf_id' | 'installation_id'>;

/** 0 not expected, 1 as usual, 2 in the place of somebody else. */
export type CodeJour = 0 | 1 | 2;
export const codesJour = [
  { value: 0, text: '-' },
  { value: 1, text: 'P' },
  { value: 2, text: 'R' },
] as const;

/** A weekday of one week of an agreement, as it is edited. */
export interface Jour extends Lieu {
  readonly jour: Weekday;
  readonly dayDesc: string;
  readonly code: CodeJour;
}

const nowhere: Lieu = { mf_id: null, installation_id: null };
/** What a row does not say itself is said by its agreement. */
const lieuOf = ({ mf_id, installation_id }: Lieu, contrat: Lieu): Lieu => ({
  mf_id: mf_id ?? contrat.mf_id,
  installation_id: installation_id ?? contrat.installation_id,
});
const isSame = (a: Lieu, b: Lieu) => a.mf_id === b.mf_id && a.installation_id === b.installation_id;

/** The days that the rows of one week hold; of two rows that expect the child the first one counts. */
export const joursOf = (lignes: readonly Ligne[], contrat: Lieu): readonly Jour[] =>
  fromMonday.map((jour) => {
    const ligne = lignes.find((row) => codeEntente(row, jour));
    const code = ligne ? (codeEntente(ligne, jour) === 'R' ? 2 : 1) : 0;
    return { jour, dayDesc: nomCourt(jour), code, ...(ligne ? lieuOf(ligne, contrat) : nowhere) };
  });

/** A day on which the child comes anew has the usual place; one on which she no longer comes has none. */
export function avecCode(day: Jour, code: CodeJour, usual: Lieu): Jour {
  if (!code) return { ...day, code, ...nowhere };
  return { ...day, code, ...(day.code ? lieuOf(day, usual) : lieuOf(usual, usual)) };
}

interface Lignes {
  readonly create: (lieu: Lieu) => Ligne;
  readonly remove: (ligne: Ligne) => void;
}

/** Writes the days into the rows of their week, one row for each group and place. */
export function ecrireJours(
  jours: readonly Jour[],
  lignes: readonly Ligne[],
  contrat: Lieu,
  { create, remove }: Lignes,
): void {
  const rows = [...lignes];
  const write = (ligne: Ligne, jour: Jour['jour'], code: CodeJour) =>
    Object.assign(ligne, { [jour]: code ? 1 : 0, [`${jour}_type`]: code === 2 ? 1 : 0 } satisfies Partial<
      StoredOf<'contrat_detail'>
    >);
  for (const ligne of rows) for (const jour of fromMonday) write(ligne, jour, 0);
  const used = new Set<Ligne>();
  for (const day of jours.filter(({ code }) => code)) {
    let ligne = rows.find((row) => isSame(lieuOf(row, contrat), day));
    if (!ligne) rows.push((ligne = create({ mf_id: day.mf_id, installation_id: day.installation_id })));
    write(ligne, day.jour, day.code);
    used.add(ligne);
  }
  // A week without a day stays, so that it can be filled again.
  for (const ligne of rows.slice(used.size ? 0 : 1)) if (!used.has(ligne)) remove(ligne);
}

/**
 * An agreement whose days have all moved to one other place goes with them: its group is the one that the child's file, the
 * lists and the papers name.
 */
export function suivreJours(
  contrat: Lieu & Pick<Entity<'contrat'>, 'periodicite'>,
  lignes: readonly Ligne[],
): void {
  const lieux = lignes
    // Weeks beyond a cycle that was made shorter expect nobody.
    .filter((ligne) => (ligne.semaine ?? 1) <= (contrat.periodicite ?? 1))
    .filter((ligne) => fromMonday.some((jour) => codeEntente(ligne, jour)))
    .map((ligne) => lieuOf(ligne, contrat));
  const [first] = lieux;
  if (first && lieux.every((lieu) => isSame(lieu, first))) Object.assign(contrat, first);
}
