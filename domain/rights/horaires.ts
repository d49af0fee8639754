import { droit } from '../entities/codes.ts';
import type { horaires as types } from '../entities/horaires.ts';
import {
  administrators,
  children,
  colleagues,
  everyone,
  family,
  list,
  made,
  own,
  rights,
  setting,
  staff,
  timesheetManagers,
  type Right,
} from './model.ts';

const planners = staff(droit.listeRappel);
const plan: Right = { read: [staff()], change: [planners] };
/** Periods hold the schedules of employees and of children. */
const period: Right = { read: [everyone], change: [planners, staff(droit.enfants)] };
/** When somebody can work is for herself to say, and for who plans. */
const available: Right = {
  read: [staff()],
  change: [own(droit.dispos), planners, staff(droit.employes)],
  // Why she can't is nobody else's business.
  hidden: { note: [own(), planners, staff(droit.employes)] },
};

/** Who reads and changes schedules, availabilities and replacements. */
export const horaires = rights<typeof types>({
  appel_raison: setting,
  appel_remplacement: plan,
  batch: { read: [staff()], change: [planners, staff(droit.enfants)] },
  batch_detail: { read: [staff()], change: [planners, staff(droit.enfants)] },
  dispo: available,
  dispo_long_terme: available,
  ferie: list,
  groupe_remplacement: { read: [staff()], change: [staff(droit.enfants)] },
  horaire: {
    read: [staff(), family],
    change: [
      planners,
      children(droit.presences, droit.enfants),
      colleagues(droit.tousPresencesEmployes),
      // Day codes from her own card; the hours of a shift are planned by others.
      own(droit.presencesEmployes).except('debut', 'fin', 'pause'),
      // A day's absence and the parents' own note; the other note is the staff's.
      family.adding.except('description', 'debut', 'fin'),
      family.except('description', 'debut', 'fin', 'mf_id', 'installation_id', 'personne_id'),
    ],
  },
  horaire_base: plan,
  horaire_base_employe: plan,
  horaire_base_modele: plan,
  horaire_base_tache: plan,
  horaire_installation: made,
  horaire_installation_puce: made,
  horaire_modification: { read: [staff(), family], change: [everyone.adding] },
  horaire_periode: period,
  horaire_sondage: period,
  horaire_sondage_reponse: { read: [staff(), family], change: [staff(droit.enfants), family.adding] },
  horairecode: list,
  liste_rappel: plan,
  liste_rappel_detail: plan,
  liste_rappel_param: { read: [staff()], change: [timesheetManagers, administrators] },
  log_horaire: made,
  remplacement: plan,
  statut_emploi: setting,
});
