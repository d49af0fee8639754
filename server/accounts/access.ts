import { typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { type Dossier, estFini } from '#domain/rules/arriveeDepart';
import { memeNom } from '#domain/rules/memeNom';
import type { Db } from '../db.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

type Personne = Row<'personne'>;
type Nommee = Pick<Personne, 'id' | 'nom' | 'prenom'>;

/** Nobody comes in as this person any more. */
export const opensNothing = (dossier: Dossier): boolean => estFini(dossier, day());

/** By this change she comes in no more, from today on or after her last day. */
export function closes(row: Dossier, old: Dossier): boolean {
  const lendemain = row.date_depart ? day(1, row.date_depart as string) : day();
  return [day(), lendemain].some((date) => date >= day() && estFini(row, date) && !estFini(old, date));
}

/** By which a person signs in. */
export const addressesOf = ({ usager, email_work }: Personne): string[] =>
  [usager, email_work].flatMap((address) => address?.trim().toLowerCase() || []);

/** Those by which somebody works as this person now. What a child's file says is for letters alone. */
export const openedBy = (person: Personne): string[] =>
  person.personne_type_id === typePersonne.enfant || opensNothing(person) ? [] : addressesOf(person);

/** People of one name. A file is somebody else's once both of its names are others: who marries stays who she was. */
export function estLaMeme(one: Nommee, other: Nommee): boolean {
  const shares = [one.nom, one.prenom].some((nom) =>
    [other.nom, other.prenom].some((autre) => !!nom && memeNom({ nom }, { nom: autre })),
  );
  return memeNom(one, other) || (one.id === other.id && shares);
}

/** A parent has a record in the file of each of her children: those of one name and one address are she. */
export function recordsOf(db: Db, personneId: string): readonly string[] {
  const person = db.one('personne', { id: personneId });
  if (person?.personne_type_id !== typePersonne.parent) return [personneId];
  const addresses = openedBy(person);
  const others = db.all(
    'personne',
    sql`personne_type_id = ${typePersonne.parent} AND id <> ${personneId}
      AND (lower(usager) IN ${addresses} OR lower(email_work) IN ${addresses})`,
  );
  const own = others.filter((other) => openedBy(other).length && memeNom(other, person));
  return [personneId, ...own.map(({ id }) => id!)];
}
