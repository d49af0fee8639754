import { etat } from '#domain/entities/codes';
import { fold, matches } from '#kit/text/fold';

/** A group to choose: one of the server's, or one of the three below. */
export interface FilterGroup {
  readonly id: string;
  readonly nom: string;
}

const collator = new Intl.Collator('fr', { sensitivity: 'base', numeric: true });
export const byName = (a: FilterGroup, b: FilterGroup): number => collator.compare(a.nom, b.nom);

/** Everybody, letter by letter. It stands in no list of groups: the button "A-Z" leads there. */
export const allAlpha: FilterGroup = { id: 'AllAlpha', nom: 'Recherche alphabétique' };
export const all: FilterGroup = { id: 'All', nom: 'Tous' };
export const archive: FilterGroup = { id: 'Archive', nom: 'Archive' };

export const everyLetter = 'Tous';
export const letters: readonly string[] = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** What a filter reads of a row; the rest is the screen's. */
export interface FilterItem {
  readonly id?: string | number | null;
  readonly nomcomplet?: string | null;
  readonly statut?: number | null;
}

/** How a screen's rows belong to groups, letters and words. */
export interface FilterTests<T> {
  readonly isPartOfGroup: (item: T, groupId: string) => boolean;
  /** Who counts for "Tous" and the letters; without it, who is active. */
  readonly isPartOfAll?: (item: T) => boolean;
  readonly isPartOfGroupArchive?: (item: T) => boolean;
  /** The word comes in capitals. Without it: the words of the name, accents or not. */
  readonly checkFilterWord?: (item: T, word: string) => boolean;
  /** "A" to "Z". Without it: the first letter of the name, its accent apart. */
  readonly checkFilterAlpha?: (item: T, letter: string) => boolean;
}

export interface FilterChoice {
  readonly groupe: FilterGroup;
  /** "A" to "Z", or "Tous"; it counts among the letters only. */
  readonly letter: string;
  readonly word: string;
}

const isActive = ({ statut }: FilterItem) => (statut ?? etat.actif) === etat.actif;

function itemsOf<T extends FilterItem>(
  items: readonly T[],
  { id }: FilterGroup,
  tests: FilterTests<T>,
): readonly T[] {
  const { isPartOfGroup, isPartOfGroupArchive = () => false, isPartOfAll = isActive } = tests;
  if (id === all.id || id === allAlpha.id) return items.filter(isPartOfAll);
  if (id === archive.id) return items.filter(isPartOfGroupArchive);
  return items.filter((item) => isPartOfGroup(item, id));
}

/** The rows that a choice keeps, in the order of the screen. */
export function narrow<T extends FilterItem>(
  items: readonly T[],
  groups: readonly FilterGroup[],
  { groupe, letter, word }: FilterChoice,
  tests: FilterTests<T>,
): readonly T[] {
  const kept = itemsOf(items, groupe, tests);
  if (word) {
    const {
      checkFilterWord = ({ nomcomplet }: T, text: string) => !!nomcomplet && matches(nomcomplet, text),
    } = tests;
    return kept.filter((item) => checkFilterWord(item, word.toLocaleUpperCase('fr')));
  }
  if (groupe.id !== allAlpha.id) return kept;
  if (letter === everyLetter) {
    // Children who have left stay to be found for as long as a group holds them.
    const listed = groups.filter(({ id }) => id !== archive.id).flatMap((one) => itemsOf(items, one, tests));
    return [...new Map(listed.map((item) => [item.id, item])).values()];
  }
  const { checkFilterAlpha = ({ nomcomplet }: T) => fold(nomcomplet)[0]?.toUpperCase() === letter } = tests;
  return kept.filter((item) => checkFilterAlpha(item, letter));
}
