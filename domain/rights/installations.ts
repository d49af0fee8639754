import { droit } from '../entities/codes.ts';
import type { installations as types } from '../entities/installations.ts';
import {
  administrators,
  everyEmployee,
  list,
  made,
  own,
  providers,
  rights,
  setting,
  staff,
  timesheetManagers,
  unused,
  type Right,
} from './model.ts';

const supervision = staff(droit.visites, droit.inspections);
/** What people take with them when they work without a connection. */
const travellers = staff(droit.presences, droit.presencesEmployes, droit.visites, droit.inspections);
const taken: Right = { read: [travellers], change: [travellers] };

/** Who reads and changes the client, its sites, groups and settings. */
export const installations = rights<typeof types>({
  bc_switch: list,
  // Programs in the client's own building are known by its key.
  bureau_coord: { ...list, hidden: { public_key: [administrators, timesheetManagers, staff(droit.bureau)] } },
  // Her account's page says whether a code is asked of her, by the client or by the application.
  client_option: list,
  dashboard_update: unused,
  domainevaleur: setting(droit.visites),
  groupe_age: list,
  heure_ouverture: {
    read: [staff(droit.visites), providers],
    change: [administrators, staff(droit.visites)],
  },
  installation: { ...list, hidden: { code_acces_csg: [administrators], note: [administrators] } },
  milieu_familial: {
    ...list,
    // What agents tick in the file of a home daycare.
    change: [administrators, staff(droit.visites).only('arme_feu', 'certificat_enr_arme').correcting],
    hidden: {
      note: [supervision],
      arme_feu: [supervision, providers],
      certificat_enr_arme: [supervision, providers],
      // Of a home daycare it is where its provider lives.
      adresse: [everyEmployee],
      ville: [everyEmployee],
      code_postal: [everyEmployee],
    },
  },
  offline_param: taken,
  offline_param_installation: taken,
  offline_param_mf: taken,
  options: unused,
  // What the application asks of all its clients is no setting of theirs.
  parameter: { read: list.read, change: [] },
  pays: unused,
  province: unused,
  service: list,
  user_dashboard: { read: [own()], change: [own()] },
  user_option: { read: [own()], change: [own()] },
  weather_current: unused,
  weather_mm_current: made(droit.accueil, droit.ecransTv),
});
