import type { Session } from '../session.ts';
import { rules } from '../rules.ts';

const administration = 1;

/** Rights, and how people sign in, are for administrators to change. */
export default rules((on) => {
  on.saved('role_personne', administratorsOnly);
  on.saved('client_option', administratorsOnly);
  on.saved('parameter', administratorsOnly);
});

function administratorsOnly({ user, refuse }: { user?: Session; refuse: (message: string) => never }) {
  if (user && !user.roles.has(administration)) refuse("Réservé à l'administration.");
}
