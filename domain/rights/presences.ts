import { droit } from '../entities/codes.ts';
import type { presences as types } from '../entities/presences.ts';
import {
  children,
  colleagues,
  family,
  list,
  made,
  own,
  rights,
  setting,
  staff,
  type Right,
} from './model.ts';

/** Whoever takes attendance records arrivals; correcting one asks for a role of its own. */
const punch: Right = {
  read: [staff(), family],
  change: [
    children(droit.presences).adding,
    children(droit.heuresEnfants),
    own(droit.presencesEmployes).adding,
    colleagues(droit.tousPresencesEmployes).adding,
    colleagues(droit.heuresEmployes),
  ],
};
const record: Right = {
  read: [staff(), family],
  change: [children(droit.presences), own(droit.presencesEmployes), colleagues(droit.tousPresencesEmployes)],
};
/** The office corrects children's weeks after the fact. */
const recordOfPast: Right = { ...record, change: [...record.change, children(droit.bureau)] };
const required: Right = { ...setting, change: [staff(droit.bureau).only('educatrice_requise')] };
const attendance = staff(droit.presences, droit.presencesEmployes);

/** Who reads and changes attendance. */
export const presences = rights<typeof types>({
  C_current_presence_histo_detail: made,
  covid_questionnaire: { read: [staff(), family], change: [staff(), family.adding] },
  covid_questionnaire_question: list,
  lieu: list,
  presence_arrivee_depart: { read: [staff(), family], change: [attendance] },
  presence_arrivee_depart_action: list,
  presence_arrivee_depart_installation: made,
  presence_arrivee_depart_notification: { read: [staff()], change: [attendance] },
  presence_arrivee_depart_status: list,
  presence_cache_local: made,
  presence_csg: made,
  presence_debuts: punch,
  presence_debuts_reader_info: made,
  // What an educator notes at the door is for her colleagues.
  presence_depart_personne: { ...record, hidden: { note: [staff()] } },
  presence_educatrice_requise: setting,
  presence_educatrice_requise_day: setting,
  presence_educatrice_requise_heure: required,
  presence_fins: punch,
  presence_fins_reader_info: made,
  presence_histo: recordOfPast,
  presence_lieu: record,
  presence_modif: { read: [staff()], change: [attendance.adding] },
  presence_modif_type: setting,
  presence_refresh_message: made,
  presence_refresh_message_type: made,
});
