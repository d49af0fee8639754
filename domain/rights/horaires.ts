import { droit } from '../entities/codes.ts';
import type { horaires as types } from '../entities/horaires.ts';
import {
  administrators,
  children,
  colleagues,
  family,
  list,
  made,
  own,
  parents,
  rights,
  setting,
  shifts,
  staff,
  timesheetManagers,
  unused,
  type Right,
} from './model.ts';

const planners = staff(droit.listeRappel);
/** Children's days stand in the same table, with what their parents wrote. */
const planned = shifts(droit.listeRappel);
const plan: Right = { read: [planners], change: [planners] };
/** Periods hold the schedules of employees and of children. */
const period: Right = {
  read: [staff(droit.listeRappel, droit.enfants), parents],
  change: [planners, administrators],
};
/** Changes of many days at once. */
const batch: Right = {
  read: [staff(droit.listeRappel, droit.enfants)],
  change: [staff(droit.listeRappel, droit.enfants)],
};
const files = colleagues(droit.tousEmployes);
/** When somebody can work is for herself to say, and for who plans; why she can't is nobody else's business. */
const available: Right = {
  read: [own(), planners, files],
  change: [own(droit.dispos, droit.employes), planners, files],
};

/** Who reads and changes schedules, availabilities and replacements. */
export const horaires = rights<typeof types>({
  appel_raison: setting(droit.listeRappel),
  appel_remplacement: plan,
  batch,
  batch_detail: batch,
  dispo: available,
  dispo_long_terme: available,
  ferie: list,
  groupe_remplacement: setting(),
  horaire: {
    read: [
      own(),
      children(droit.presences, droit.enfants),
      colleagues(droit.tousHoraires, droit.gererFeuillesTemps, droit.tousPresencesEmployes),
      planned,
      family,
    ],
    change: [
      planned,
      children(droit.enfants),
      // Why a child is away today. Employees ask for their leave.
      children(droit.presences).lately('start_time'),
      // A day's absence and the parents' own note; the other note is the staff's.
      family.adding.except('description', 'debut', 'fin'),
      family.except('description', 'debut', 'fin', 'mf_id', 'installation_id', 'personne_id'),
    ],
    // Who counts heads need not know why a colleague is away.
    hidden: {
      description: [
        own(),
        children(droit.presences, droit.enfants),
        colleagues(droit.tousHoraires, droit.gererFeuillesTemps),
        planned,
        family,
      ],
    },
  },
  horaire_base: plan,
  horaire_base_employe: unused,
  horaire_base_modele: plan,
  horaire_base_tache: unused,
  horaire_installation: made(droit.administration),
  horaire_installation_puce: made(droit.administration),
  horaire_modification: {
    read: [staff(droit.enfants), family],
    change: [staff(droit.enfants).adding, family.adding],
  },
  horaire_periode: period,
  // What parents are asked.
  horaire_sondage: { read: [staff(droit.enfants), parents], change: [administrators] },
  horaire_sondage_reponse: {
    read: [staff(droit.enfants), family],
    change: [staff(droit.enfants), family.adding],
  },
  horairecode: list,
  liste_rappel: plan,
  liste_rappel_detail: plan,
  liste_rappel_param: {
    read: [staff(droit.listeRappel, droit.feuillesTemps, droit.bureau)],
    change: [timesheetManagers, administrators],
  },
  log_horaire: unused,
  remplacement: unused,
  statut_emploi: setting(droit.listeRappel),
});
