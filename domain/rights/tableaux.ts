import { droit } from '../entities/codes.ts';
import type { tableaux as types } from '../entities/tableaux.ts';
import { administrators, made, rights, setting, unused } from './model.ts';

/** Who reads and changes badges and the boards that read them. */
export const tableaux = rights<typeof types>({
  acces_porte: made(droit.administration),
  bc_remote_access: setting(),
  bc_remote_access_database: unused,
  beacon: unused,
  // Attendance asks where a badge belongs; its number is enough to make a second one.
  puce: {
    ...setting(droit.presences, droit.presencesEmployes, droit.bureau),
    hidden: { code: [administrators] },
  },
  tableau: setting(),
  tableau_panne: made(droit.administration),
  tableau_personne: setting(),
  tableau_photo: unused,
  tableau_temporary_association: setting(),
});
