import { droit, statutPresence } from '../entities/codes.ts';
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
  unused,
  type Right,
} from './model.ts';

const attendance = staff(droit.presences);
/** Whoever takes attendance records arrivals; correcting one asks for a role of its own. */
const punch: Right = {
  read: [children(droit.presences), own(), colleagues(droit.tousPresencesEmployes), family],
  change: [
    children(droit.presences).lately('date').adding,
    children(droit.heuresEnfants),
    own(droit.presencesEmployes).lately('date').adding,
    own(droit.heuresEmployes),
    colleagues(droit.tousPresencesEmployes).lately('date').adding,
    colleagues(droit.tousPresencesEmployes, droit.heuresEmployes).together,
  ],
};
const recorded = [
  children(droit.presences, droit.allergies, droit.bureau),
  own(),
  colleagues(droit.tousPresencesEmployes, droit.gererFeuillesTemps),
  family,
];
const reader = made(droit.presences, droit.presencesEmployes);
/** The educators that the law asks for. */
const required = setting(droit.bureau);

/** Who reads and changes attendance. */
export const presences = rights<typeof types>({
  C_current_presence_histo_detail: made(droit.presences),
  covid_questionnaire: {
    read: [
      children(droit.presences),
      own(droit.presencesEmployes),
      colleagues(droit.tousPresencesEmployes),
      family,
    ],
    change: [],
  },
  covid_questionnaire_question: list,
  lieu: unused,
  presence_arrivee_depart: { read: [attendance, family], change: [attendance] },
  presence_arrivee_depart_action: list,
  presence_arrivee_depart_installation: unused,
  presence_arrivee_depart_notification: { read: [attendance], change: [attendance] },
  presence_arrivee_depart_status: list,
  presence_cache_local: unused,
  presence_csg: unused,
  presence_debuts: punch,
  presence_debuts_reader_info: reader,
  presence_depart_personne: {
    read: [children(droit.presences), family],
    change: [children(droit.presences).lately('pickup_time')],
    // What an educator notes at the door is for her colleagues.
    hidden: { note: [attendance] },
  },
  presence_educatrice_requise: required,
  presence_educatrice_requise_day: required,
  presence_educatrice_requise_heure: {
    ...required,
    change: [...required.change, staff(droit.bureau).only('educatrice_requise')],
  },
  presence_fins: punch,
  presence_fins_reader_info: reader,
  presence_histo: {
    // The kitchen counts who works today; whether somebody is ill is not for it to know.
    read: [...recorded, colleagues(droit.allergies).lately('start_time')],
    hidden: { statut: recorded, horairecode_id: recorded, horaire_id: recorded, end_time: recorded },
    change: [
      // Hours follow from the punches: on the attendance screen people choose the code of a day.
      children(droit.presences)
        .holding('statut', statutPresence.codeJour)
        .lately('start_time')
        .except('end_time'),
      // The office corrects children's weeks after the fact.
      children(droit.bureau),
    ],
  },
  presence_lieu: {
    read: [children(droit.presences), family],
    // Where a child is brought, her file opens: no provider fetches the children of another home.
    change: [children(droit.presences).lately('date').office],
  },
  // The server writes down who corrected which hour.
  presence_modif: made(droit.administration),
  presence_modif_type: made(droit.administration),
  presence_refresh_message: unused,
  presence_refresh_message_type: unused,
});
