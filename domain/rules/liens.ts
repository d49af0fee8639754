/** Parents come first among a child's contacts (1), then relatives and other adults (2), then children and the rest (3). */
type Priorite = 1 | 2 | 3;

/** How a person is tied to a child, by `personne_lien.type`. */
const liens: Readonly<Record<number, readonly [label: string, Priorite]>> = {
  1: ['Parent', 1],
  [-1]: ['Enfant', 3],
  [-101]: ['Fille', 3],
  [-102]: ['Fils', 3],
  [-103]: ['Conjoint', 3],
  [-106]: ['Mère', 1],
  [-107]: ['Père', 1],
  [-108]: ['Tuteur', 1],
  [-109]: ['Sœur', 3],
  [-110]: ['Frère', 3],
  [-111]: ['Grand-mère', 2],
  [-112]: ['Grand-père', 2],
  [-113]: ['Tante', 2],
  [-114]: ['Oncle', 2],
  [-115]: ['Cousine', 2],
  [-116]: ['Cousin', 2],
  [-117]: ['Autre', 2],
  [-118]: ['Tutrice', 1],
  [-119]: ['Mère biologique', 1],
  [-120]: ['Belle-mère', 1],
  [-121]: ['Beau-père', 1],
};

/** None without a code; codes that stand for nothing in particular, such as "not chosen yet", read "Autre". */
export const libelleLien = (type: number | null | undefined): string | null =>
  type === null || type === undefined ? null : (liens[type]?.[0] ?? 'Autre');

/** Without a code, and for somebody typed in by hand (0), the kind of person at the other end decides. */
export function prioriteLien(type: number | null | undefined, personneTypeId: number | null): Priorite {
  if (type) return liens[type]?.[1] ?? 3;
  if (personneTypeId === 1) return 1;
  return personneTypeId === -1 ? 3 : 2;
}

interface Autorisations {
  readonly aut_venir_chercher: boolean | null;
  readonly contact_urgence: boolean | null;
}
interface AnciennesAutorisations {
  readonly autorisation_enfant: number | null;
  readonly urgence: number | null;
}

/** What a contact may do for a child. `isOld`: the client keeps it with the person, not with her tie to each child. */
export const droitsDuContact = (
  lien: Autorisations,
  personne: AnciennesAutorisations,
  isOld: boolean,
): { readonly vientChercher: boolean; readonly urgence: boolean } =>
  isOld
    ? { vientChercher: personne.autorisation_enfant === 1, urgence: personne.urgence === 1 }
    : { vientChercher: !!lien.aut_venir_chercher, urgence: !!lien.contact_urgence };
