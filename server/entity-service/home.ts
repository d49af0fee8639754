import { categorieDocument, typePersonne } from '#domain/entities/codes';
import type { Row, TypeName } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { chezQui } from '../ententes/chezQui.ts';
import { isProvider, type Session } from '../session.ts';
import { quote, Sql, sql } from '../sql.ts';
import { day } from '../time.ts';
import type { Type } from './model.ts';

/** What the provider of a home daycare works with: her home, her household and helpers, the children who are or will be in her care, and their families. */
export interface Home {
  readonly mfId: string | null;
  readonly persons: readonly string[];
  /** Those of them who are no children in care. */
  readonly adults: readonly string[];
}

/** None for whoever is no provider. */
export function homeOf(db: Db, user: Session): Home | null {
  if (!isProvider(user)) return null;
  const mfId = db.one('personne', { id: user.personneId })?.mf_id ?? null;
  const own = sql`(SELECT id FROM personne WHERE id = ${user.personneId} OR mf_id = ${mfId}
    UNION SELECT personne_id FROM personne_mf WHERE mf_id = ${mfId}
    UNION SELECT personne_id FROM contrat WHERE (date_fin IS NULL OR date_fin >= ${day()})
      AND (mf_id = ${mfId} OR id IN (SELECT contrat_id FROM contrat_detail WHERE mf_id = ${mfId}))
    UNION SELECT personne_id FROM presence_lieu WHERE mf_id = ${mfId} AND date >= ${day()})`;
  const persons = db.all(
    'personne',
    sql`id IN ${own} OR id IN (SELECT personne_liee_id FROM personne_lien WHERE personne_id IN ${own})`,
  );
  const adults = persons.filter(({ personne_type_id }) => personne_type_id !== typePersonne.enfant);
  return { mfId, persons: persons.map(({ id }) => id!), adults: adults.map(({ id }) => id!) };
}

/** Attendance, and what parents are told of a day, by the field that tells that day. */
const ofADay: { readonly [T in TypeName]?: keyof Row<T> & string } = {
  journal: 'date_journal',
  presence_debuts: 'date',
  presence_depart_personne: 'pickup_time',
  presence_fins: 'date',
  presence_histo: 'start_time',
  presence_lieu: 'date',
};

/** Why a provider cannot write this about a child: that day is another provider's, whatever stood on her phone. */
export function elsewhere(
  db: Db,
  { mfId, adults }: Home,
  type: Type,
  row: Readonly<Record<string, unknown>>,
): string | undefined {
  const date = ofADay[type.name as TypeName];
  const [child, jour] = [row['personne_id'], date && row[date]].map((value) => String(value ?? ''));
  if (!child || !jour || adults.includes(child) || chezQui(db, child, jour).includes(mfId)) return undefined;
  // Who is none of her children is not named to her.
  const own = db.one('contrat', { personne_id: child, mf_id: mfId }) && db.one('personne', { id: child });
  return `${prenomNom(own) || 'Cet enfant'} n'est pas chez vous le ${jour.slice(0, 10)}, selon son entente. Communiquez avec votre bureau coordonnateur.`;
}

const training = 199;

/**
 * Which rows of a type are about a home; null where that cannot be said. What the office writes about its providers
 * (notices, support, reports of visits) stays with the office.
 */
export function ofHome(
  { mfId, adults }: Home,
  type: Type,
  { personal, isRead }: { readonly personal: Sql | null; readonly isRead: boolean },
): Sql | null {
  const date = ofADay[type.name as TypeName];
  if (date) {
    // A child may be with somebody else until autumn, on Thursdays, or since yesterday.
    const isHers = sql`(personne_id IN ${adults} OR est_chez(${mfId}, personne_id, ${new Sql(quote(date))}))`;
    // A device may tell late of the last day of a child whose file is not hers any more.
    return isRead ? sql`CASE WHEN ${personal!} THEN ${isHers} ELSE FALSE END` : isHers;
  }
  const home = new Sql(type.name === 'milieu_familial' ? 'id' : 'mf_id');
  const isOwn = sql`${home} = ${mfId}`;
  if (type.name === 'milieu_familial') return isOwn;
  if (type.name === 'suivi_date') {
    return sql`(${isOwn} AND (parent_id IS NOT NULL OR suivi_id IN (SELECT id FROM suivi WHERE suivi_type = ${training})))`;
  }
  if (type.name === 'documents') {
    return sql`(${personal} AND categorie_id IN ${[categorieDocument.photo, categorieDocument.logo]})`;
  }
  return personal ?? (type.fields.has('mf_id') ? isOwn : null);
}
