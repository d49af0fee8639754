import type { tableaux as types } from '../entities/tableaux.ts';
import { own, rights, setting, made, administrators, staff } from './model.ts';

/** Who reads and changes badges and the boards that read them. */
export const tableaux = rights<typeof types>({
  acces_porte: { read: [administrators], change: [] },
  bc_remote_access: setting,
  bc_remote_access_database: setting,
  beacon: setting,
  puce: setting,
  tableau: setting,
  tableau_panne: made,
  tableau_personne: { read: [staff()], change: [own(), administrators] },
  tableau_photo: setting,
  tableau_temporary_association: setting,
});
