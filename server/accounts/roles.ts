import { droit } from '#domain/entities/codes';
import { numberedRoles } from '#domain/rules/numberedRoles';
import { roles as guids } from '#domain/rules/roles';

/** What every parent may open: her child's file, its journal, and the parents' portal. */
export const parentRoles: readonly number[] = [droit.enfants, droit.journal, droit.portailParents];

/** The ids by which the menus know what these numbered roles open. */
export const guidsOf = (held: readonly number[]): string[] => [
  ...new Set(
    numberedRoles
      .filter(({ id }) => held.includes(id))
      .flatMap(({ opens = [] }) => opens.map((role) => guids[role])),
  ),
];

/** Says which role somebody lacks. */
export function missingRole(wanted: readonly number[]): string {
  const named = numberedRoles.filter(({ id }) => id !== droit.administration && wanted.includes(id));
  if (!named.length) return "Réservé à l'administration.";
  const names = named.map(({ description }) => `« ${description} »`);
  return names.length > 1
    ? `Il vous faut l'un de ces rôles : ${names.join(', ')}. La direction peut vous le donner.`
    : `Il vous faut le rôle ${names[0]}. La direction peut vous le donner.`;
}
