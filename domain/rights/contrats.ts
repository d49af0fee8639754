import { droit } from '../entities/codes.ts';
import type { contrats as types } from '../entities/contrats.ts';
import { administrators, family, made, rights, staff, unused, type Right } from './model.ts';

/**
 * The administration makes agreements; who keeps the children's files corrects what goes to the ministry. Each stays whose it
 * is: one that is moved to another child would be a new one.
 */
const agreement: Right = {
  read: [staff(droit.enfants), family],
  change: [administrators, staff(droit.enfants).correcting.except('personne_id', 'contrat_id')],
};
/** Who is expected today, for those who receive and feed the children. */
const expected: Right = { read: [staff(droit.presences, droit.allergies), family], change: [] };
const transfer = made(droit.enfants);

/** Who reads and changes service agreements. */
export const contrats = rights<typeof types>({
  C_current_contrat: unused,
  C_current_contrat_detail: unused,
  C_current_contrat_detail_service: expected,
  C_current_contrat_service: expected,
  contrat: agreement,
  contrat_calendrier: unused,
  contrat_detail: agreement,
  contrat_detail_csg: transfer,
  contrat_parent: agreement,
  csg_log_code: transfer,
  csg_log_code_detail: transfer,
  csg_log_connexion: transfer,
  csg_log_entente_add: transfer,
  csg_log_entente_del: transfer,
  csg_log_entente_upd: transfer,
  csg_log_parentenfant_add: transfer,
  csg_log_parentenfant_upd: transfer,
  csg_log_presence: transfer,
});
