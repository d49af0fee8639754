import { droit, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { refuse } from '../errors.ts';
import { holdersOnly, type Session } from '../session.ts';

export const [forEmployes, forEnfants] = [0, 1];

export const allow = (user: Session, kind: number): void =>
  holdersOnly(user, [kind === forEnfants ? droit.evenementsEnfants : droit.evenementsEmployes]);

/** Whether a person's events are those of employees or of children. */
export function kindOf(db: Db, id: string): number {
  const personne = db.one('personne', { id }) ?? refuse("Cette personne n'existe plus.");
  return personne.personne_type_id === typePersonne.enfant ? forEnfants : forEmployes;
}

/** An event that the user may see and change. */
export function eventFor(db: Db, user: Session, id: number): Row<'evenement'> {
  const event = db.one('evenement', { id }) ?? refuse("Cet événement n'existe plus.");
  allow(user, kindOf(db, event.personne_id!));
  return event;
}
