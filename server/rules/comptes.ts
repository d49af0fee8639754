import { isAdministrator } from '../session.ts';
import { rules } from '../rules.ts';

/** By these a person signs in, or no longer does. */
const doors = ['usager', 'email_work', 'statut'] as const;

/** Whoever signs in with a person's address works as that person: her rights must not grow by it. */
export default rules((on) => {
  on.saved('personne', ({ row, old, state, db, user, refuse }) => {
    if (!user || isAdministrator(user)) return;
    const door = doors.find((field) => row[field] !== old?.[field]);
    if (old && state !== 'Deleted' && !door) return;
    if (db.all('role_personne', { personne_id: row.id }).some(({ role_id }) => !user.roles.has(role_id!))) {
      refuse("Cette personne a plus de droits que vous : son accès est réservé à l'administration.", door);
    }
  });
});
