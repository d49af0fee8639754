import type { Entity } from '#domain/entities/index';
import { typePersonne } from '#domain/entities/codes';
import { libelleLien, prioriteLien } from '#domain/rules/liens';

type Lien = Entity<'personne_lien'>;
type Personne = Entity<'personne'>;

/** Somebody tied to a child, as the child's file shows her. */
export interface Contact {
  readonly lien: Lien;
  readonly personne: Personne;
  /** What she is to the child. */
  readonly relation: string;
  /** The tie belongs to this child, and can be changed in her file. */
  readonly isOwn: boolean;
}

const collator = new Intl.Collator('fr-CA');

/**
 * The persons at the other ends of a child's ties: parents first, then other adults, then brothers and sisters, each by
 * name. A brother who holds a tie too is there once.
 */
export function contactsOf(enfantId: string, liens: readonly Lien[]): readonly Contact[] {
  const own = new Set(
    liens
      .filter(({ personne_id }) => personne_id === enfantId)
      .map(({ personne_liee_id }) => personne_liee_id),
  );
  const found = liens.flatMap((lien) => {
    const isOwn = lien.personne_id === enfantId;
    const { personne: holder, personne_liee } = lien;
    if (!holder || !personne_liee || (!isOwn && own.has(holder.id))) return [];
    const personne = isOwn ? personne_liee : holder;
    // Who holds the tie says what the child is to her, not the other way round.
    const code = isOwn ? lien.type : null;
    const relation = libelleLien(code) ?? kindOf(personne);
    const priority = prioriteLien(code, personne.personne_type_id);
    return [{ lien, personne, relation, isOwn, priority }];
  });
  return found.sort(
    (a, b) =>
      a.priority - b.priority ||
      named(a.personne) - named(b.personne) ||
      (named(a.personne) ? 0 : byName(a.personne, b.personne)),
  );
}

function kindOf({ personne_type_id }: Personne): string {
  if (personne_type_id === typePersonne.enfant) return 'Enfant';
  return personne_type_id === typePersonne.parent ? 'Parent' : 'Autre';
}

/** Whole names come first, then family names alone. */
const named = ({ nom, prenom }: Personne): number => (nom ? (prenom ? 0 : 1) : 2);
const byName = (a: Personne, b: Personne): number =>
  collator.compare(a.nom!, b.nom!) || collator.compare(a.prenom!, b.prenom!);

/** As the contact's file offers them. */
export const relations = [
  -100, -119, -106, -107, -118, -108, -111, -112, -120, -121, -113, -114, -115, -116, -109, -110, -117, -1, 1,
  0,
].map((value) => ({ value, text: value === -100 ? '' : libelleLien(value)! }));
