interface Named {
  readonly prenom?: string | null;
  readonly nom?: string | null;
}

export interface ShortNames {
  /** The two parts in the order in which they are shown. */
  readonly name1: string;
  readonly name2: string;
  /** Both, in at most 20 characters; empty when one is missing. */
  readonly nomComplet: string;
  /** Both as they are written, or the one that there is. */
  readonly nomEntier: string;
  readonly initial: string;
}

const maxLength = 20;

/** The names of a person for cards and narrow columns. */
export function shortNames(personne: Named, displayOrder?: 'prenom' | 'nom' | null): ShortNames {
  const { nom, prenom } = personne;
  const names = [nom ?? '', prenom ?? ''];
  let [name1, name2] = displayOrder === 'prenom' ? names.reverse() : names;
  const nomEntier = [name1, name2].filter(Boolean).join(' ');
  if (name1 && name2) {
    while (`${name1} ${name2}`.length > maxLength) [name1, name2] = shorten(name1, name2);
  }
  const nomComplet = name1 && name2 ? `${name1} ${name2}` : '';
  return { name1, name2, nomComplet, nomEntier, initial: getPersonneInitiales(personne) };
}

/** One step shorter: second names first, then the whole second part, at last the end of the first. */
function shorten(name1: string, name2: string): [string, string] {
  const second = withInitial(name2);
  if (second) return [name1, second];
  const first = withInitial(name1);
  if (first) return [first, name2];
  return name2.length > 2 ? [name1, `${name2[0]}.`] : [`${name1.slice(0, maxLength - 4)}.`, name2];
}

/** "Marie-Claude" and "Anne Sophie" keep an initial of their second name; nothing when there is none to shorten. */
function withInitial(name: string): string | undefined {
  for (const sign of ['-', ' ']) {
    const [first, second] = (sign === ' ' ? name.trim() : name).split(sign);
    if (second && second.trim().length > 2) return `${first}${sign}${second.trim()[0]}.`;
  }
  return undefined;
}

export const getPersonneInitiales = (personne: Named | null | undefined): string =>
  (personne?.prenom?.[0] ?? '') + (personne?.nom?.[0] ?? '');

/** Of a whole name: "Noa Bélair" gives "NB". */
export const initiales = (name: string | null | undefined): string =>
  (name ?? '')
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => word[0] ?? '')
    .join('');
