import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { estAVenir, statutMetFin } from '#domain/rules/arriveeDepart';
import { departures } from './departs.ts';
import type { Db } from '../db.ts';
import { acquaintance } from '../entity-service/sight.ts';
import type { Session } from '../session.ts';
import { sql } from '../sql.ts';
import { day } from '../time.ts';

/** From one day to another, both included; without an end, for good. */
export interface Period {
  readonly installationId?: number | null;
  readonly start: string;
  readonly end?: string | null;
}

/** Where a child's care stands today: a child who comes back in autumn has ended and is upcoming. */
export const situation = { ended: -1, current: 0, upcoming: 1 } as const;

interface Care {
  readonly enfant: Row<'personne'>;
  readonly groups: readonly string[];
  readonly situations: readonly number[];
  /** In one of these situations: who changes class in autumn is in another group now. */
  readonly groupsIn: (situation: number) => readonly string[];
}

/** The groups that service agreements of the period name, where they name them: a child may spend a day in another place. */
export const groupsOf = (db: Db, { installationId, ...period }: Period) => {
  const named = new Map<string | null, number | null>();
  for (const { mf_id, installation_id } of agreements(db, period).flatMap(({ places }) => places)) {
    const isThere = !installationId || installation_id === installationId;
    if (mf_id && isThere && !named.has(mf_id)) named.set(mf_id, installation_id);
  }
  return db
    .all('milieu_familial', sql`id IN ${[...named.keys()]} ORDER BY sortable(nom)`)
    .map(({ id, nom }) => ({ id: id!, nom: nom!, installationId: named.get(id) }));
};

/** The children with a service agreement in the period. Parents find their own. */
export function careOf(db: Db, user: Session, period: Period): Care[] {
  const isKnown = acquaintance(db, user);
  const byChild = Map.groupBy(agreements(db, period), ({ contrat }) => contrat.personne_id);
  const isNew = newcomers(db, period);
  const isGone = departures(db);
  const isAway = (id: string | null, start: string, end: string) => isGone(id, start) && isGone(id, end);
  return db
    .all('personne', sql`personne_type_id = ${typePersonne.enfant} AND statut IS NOT ${etat.supprime}`)
    .filter(
      (enfant) =>
        (byChild.has(enfant.id) && !(period.end && isAway(enfant.id, period.start, period.end))) ||
        isNew(enfant),
    )
    .filter(({ id }) => isKnown(id!))
    .map((enfant) => {
      const own = byChild.get(enfant.id);
      if (!own) {
        const groups = [enfant.mf_id ?? []].flat();
        return { enfant, groups, situations: [situation.current], groupsIn: () => groups };
      }
      const isOver = isGone(enfant.id, day());
      // Who comes back needs no new agreement.
      const isBack = ({ date_fin }: Row<'contrat'>) =>
        estAVenir(enfant, day()) && !statutMetFin(enfant) && !(date_fin && date_fin < enfant.date_embauche!);
      const situations = own.map((one) => {
        if (!isOver) return situationOf(one);
        return isBack(one.contrat) ? situation.upcoming : situation.ended;
      });
      const isHere = situations.includes(situation.current);
      const groupsWhere = (fits: (situation: number) => boolean) => [
        ...new Set(own.filter((_, i) => fits(situations[i]!)).flatMap(({ groups }) => groups)),
      ];
      return {
        enfant,
        groups: groupsWhere(() => true),
        groupsIn: (wanted) => groupsWhere((one) => one === wanted),
        // An earlier agreement of a child who still comes says nothing.
        situations: [...new Set(situations)].filter((one) => !isHere || one !== situation.ended),
      };
    });
}

/**
 * The days whose children a house means when it writes to all of them: today. Where nobody is in care today, as in a school
 * between two years, those on which the next agreements begin.
 */
export function periodesActuelles(db: Db, user: Session): Period[] {
  const today = { start: day(), end: day() };
  const places = db.all('installation').flatMap(({ id: installationId }) => {
    if (careOf(db, user, { ...today, installationId }).length) return [];
    const next = db.all(
      'contrat',
      sql`installation_id = ${installationId} AND date_debut >= ${day(1)} ORDER BY date_debut DESC LIMIT 1`,
    );
    return next.map(({ date_debut }) => ({ installationId, start: day(1), end: date_debut! }));
  });
  return [today, ...places];
}

/** A child whose first agreement is still to be written must be found too. */
function newcomers(db: Db, { installationId, end }: Period): (enfant: Row<'personne'>) => boolean {
  const known = new Set(db.all('contrat').map(({ personne_id }) => personne_id));
  return ({ id, statut, installation_id }) =>
    !end &&
    !known.has(id) &&
    statut !== etat.archive &&
    statut !== etat.nouveau &&
    (!installationId || installation_id === installationId);
}

function agreements(db: Db, { installationId, start, end }: Period) {
  const weeks = Map.groupBy(db.all('contrat_detail'), ({ contrat_id }) => contrat_id);
  const begun = end ? sql`date_debut < ${day(1, end)}` : sql`TRUE`;
  const all = db
    .all(
      'contrat',
      sql`${begun} AND (date_fin IS NULL OR date_fin >= ${day(0, start)}) ORDER BY date_debut, id`,
    )
    .map((contrat) => {
      const own = weeks.get(contrat.id) ?? [];
      const places = [contrat, ...own].map(({ mf_id, installation_id }) => ({
        mf_id,
        installation_id: installation_id ?? contrat.installation_id,
      }));
      return {
        contrat,
        places,
        groups: places.flatMap(({ mf_id }) => mf_id ?? []),
        services: own.length ? own.map(({ service_id }) => service_id) : [null],
      };
    });
  // Who begins a new agreement need not end the old one, which then holds on no day from there on.
  const isReplaced = (
    own: typeof all,
    i: number,
    from: Date | string,
    until: Date | string | null = null,
  ) => {
    const fills = ({ contrat: { date_debut, date_fin } }: (typeof all)[number]) =>
      (date_debut ?? '') <= day(0, from) && (!date_fin || (!!until && date_fin >= day(0, until)));
    const later = own.slice(i + 1).filter(fills);
    return own[i]!.services.every((id) => later.some((other) => other.services.includes(id)));
  };
  const today = new Date();
  return [...Map.groupBy(all, ({ contrat }) => contrat.personne_id).values()]
    .flatMap((own) =>
      own
        .map((one, i) => ({ ...one, isReplaced: isReplaced(own, i, today, today) }))
        .filter((_, i) => !isReplaced(own, i, start, end)),
    )
    .filter(({ contrat }) => !installationId || contrat.installation_id === installationId);
}

function situationOf({ contrat, isReplaced }: ReturnType<typeof agreements>[number]): number {
  const { date_debut, date_fin } = contrat;
  if (isReplaced || (date_fin && date_fin < day())) return situation.ended;
  return date_debut && date_debut >= day(1) ? situation.upcoming : situation.current;
}
