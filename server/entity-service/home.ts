import { categorieDocument } from '#domain/entities/codes';
import type { Db } from '../db.ts';
import { isProvider, type Session } from '../session.ts';
import { Sql, sql } from '../sql.ts';
import { day } from '../time.ts';
import type { Type } from './model.ts';

/** What the provider of a home daycare works with: her home, her household and helpers, the children in her care, today or every day, and their families. */
export interface Home {
  readonly mfId: string | null;
  readonly persons: readonly string[];
}

/** None for whoever is no provider. */
export function homeOf(db: Db, user: Session): Home | null {
  if (!isProvider(user)) return null;
  const mfId = db.one('personne', { id: user.personneId })?.mf_id ?? null;
  const own = sql`(SELECT id FROM personne WHERE id = ${user.personneId} OR mf_id = ${mfId}
    UNION SELECT personne_id FROM personne_mf WHERE mf_id = ${mfId}
    UNION SELECT personne_id FROM contrat WHERE mf_id = ${mfId} AND (date_fin IS NULL OR date_fin >= ${day()})
    UNION SELECT personne_id FROM presence_lieu WHERE mf_id = ${mfId} AND date >= ${day()})`;
  const persons = db.all(
    'personne',
    sql`id IN ${own} OR id IN (SELECT personne_liee_id FROM personne_lien WHERE personne_id IN ${own})`,
  );
  return { mfId, persons: persons.map(({ id }) => id!) };
}

const training = 199;

/**
 * Which rows of a type are about a home; null where that cannot be said. What the office writes about its providers
 * (notices, support, reports of visits) stays with the office.
 */
export function ofHome({ mfId }: Home, type: Type, personal: Sql | null): Sql | null {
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
