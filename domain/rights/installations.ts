import { droit } from '../entities/codes.ts';
import type { installations as types } from '../entities/installations.ts';
import { administrators, everyone, list, made, own, rights, setting, staff, type Right } from './model.ts';

/** What supervisors take with them when they work without a connection. */
const taken: Right = { read: [staff()], change: [staff()] };
const supervision = staff(droit.visites);

/** Who reads and changes the client, its sites, groups and settings. */
export const installations = rights<typeof types>({
  bc_switch: list,
  bureau_coord: list,
  client_option: setting,
  dashboard_update: made,
  domainevaleur: list,
  groupe_age: list,
  heure_ouverture: { read: [everyone], change: [administrators, supervision] },
  installation: { ...list, hidden: { code_acces_csg: [administrators], note: [staff()] } },
  milieu_familial: {
    read: [everyone],
    change: [administrators, supervision],
    hidden: { note: [staff()], arme_feu: [staff()], certificat_enr_arme: [staff()] },
  },
  offline_param: taken,
  offline_param_installation: taken,
  offline_param_mf: taken,
  options: list,
  parameter: list,
  pays: list,
  province: list,
  service: list,
  user_dashboard: { read: [own()], change: [own()] },
  user_option: { read: [own(), staff()], change: [own()] },
  weather_current: made,
  weather_mm_current: made,
});
