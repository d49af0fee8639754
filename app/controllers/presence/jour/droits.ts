import { typePersonne } from '#domain/entities/codes';
import type { Datacontext } from '../../../services/datacontext.ts';

const aucun = {
  hasPresenceEnfant: false,
  hasPresenceEmploye: false,
  hasPresenceEmployeAll: false,
  /** Children's files and schedules. */
  hasAccesEnfants: false,
  hasArriveEnLot: false,
  hasDepartEnLot: false,
  /** Changes and deletes punches of children, */
  hasPresenceEnfantEdit: false,
  /** and of employees. */
  hasPresenceEmployeEdit: false,
  hasAdmin: false,
};

/** What the roles of the signed-in user allow on the attendance screen. */
export type Droits = Readonly<typeof aucun>;
export const aucunDroit: Droits = aucun;

export async function getUserRoles({ role_personne }: Datacontext): Promise<Droits> {
  await role_personne.refreshOwn();
  const names = Object.keys(aucun) as (keyof Droits)[];
  const held = await Promise.all(names.map(async (name) => [name, await role_personne[name]()] as const));
  return { ...aucun, ...Object.fromEntries(held) };
}

/** Who is no employee and may only see the own attendance has none to see. */
export const ifUserThenNoPresence = (
  droits: Droits,
  user: { readonly personne_type_id: number | null } | null,
): Droits =>
  user && user.personne_type_id !== typePersonne.employe && !droits.hasPresenceEmployeAll
    ? { ...droits, hasPresenceEmploye: false }
    : droits;
