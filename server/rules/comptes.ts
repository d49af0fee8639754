import { forAdministrators, isAdministrator, isParent, type Session } from '../session.ts';
import { rules } from '../rules.ts';

/** Who gives rights, and who approves what is paid. */
const trusted = [1, 20];

/** Rights, and how people sign in, are for administrators to change. */
export default rules((on) => {
  on.saved('role_personne', administratorsOnly);
  on.saved('client_option', administratorsOnly);
  on.saved('parameter', administratorsOnly);
  on.saved('bc_switch', (saved) => {
    if (saved.row.show_pickup !== saved.old?.show_pickup) administratorsOnly(saved);
  });

  /** Whoever signs in with a person's address works as that person. */
  on.saved('personne', ({ row, old, state, db, user, refuse }) => {
    if (!user || isAdministrator(user)) return;
    if (isParent(user) && (state !== 'Modified' || row.personne_type_id !== old?.personne_type_id)) {
      refuse(forAdministrators, 'personne_type_id');
    }
    if (!old) return;
    const field = (['usager', 'email_work'] as const).find((name) => row[name] && row[name] !== old[name]);
    if (isParent(user) && field && row.id !== user.personneId)
      refuse('Vous ne pouvez changer que la vôtre.', field);
    const held = field ? db.all('role_personne', { personne_id: row.id, role_id: trusted }) : [];
    if (field && held.some(({ role_id }) => !user.roles.has(role_id!))) {
      refuse(
        "Cette personne a plus de droits que vous : son adresse est réservée à l'administration.",
        field,
      );
    }
  });
});

function administratorsOnly({ user, refuse }: { user?: Session; refuse: (message: string) => never }) {
  if (user && !isAdministrator(user)) refuse(forAdministrators);
}
