import { droit } from '../entities/codes.ts';
import type { contrats as types } from '../entities/contrats.ts';
import { family, made, rights, staff, type Right } from './model.ts';

const agreement: Right = { read: [staff(), family], change: [staff(droit.enfants)] };
const transfer: Right = { read: [staff(droit.enfants)], change: [] };

/** Who reads and changes service agreements. */
export const contrats = rights<typeof types>({
  C_current_contrat: made,
  C_current_contrat_detail: made,
  C_current_contrat_detail_service: { read: [staff(), family], change: [] },
  C_current_contrat_service: { read: [staff(), family], change: [] },
  contrat: agreement,
  contrat_calendrier: agreement,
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
