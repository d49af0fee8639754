import { droit } from '../entities/codes.ts';
import type { enfants as types } from '../entities/enfants.ts';
import { administrators, family, list, openFiles, rights, setting, staff, type Right } from './model.ts';

const files = staff(droit.enfants);
const health: Right = { read: [staff(), family], change: [files, staff(droit.allergies), openFiles] };
/** Parents sign on the server's own page, and incident reports have their editor: nobody else writes in their name. */
const signed: Right = { read: [staff(), family], change: [staff(droit.gererDocuments)] };
const waitingList: Right = { read: [administrators], change: [administrators] };

/** Who reads and changes children's files. */
export const enfants = rights<typeof types>({
  allergie: list,
  allergie_personne: health,
  allergie_severite: list,
  enfant: {
    read: [staff(), family],
    change: [
      files.except('heure_arrivee_manuel', 'heure_arrivee_prevue'),
      administrators,
      openFiles.only('groupe_age'),
    ],
    // What the staff notes for itself.
    hidden: { note: [staff()] },
  },
  enfant_document: signed,
  enfant_document_autorisation_medicament: signed,
  enfant_document_detail: signed,
  enfant_document_fiche: signed,
  enfant_document_incident: signed,
  enfant_document_poids: signed,
  enfant_document_type: list,
  enfant_document_type_defaut: { read: list.read, change: [staff(droit.gererDocuments)] },
  // What somebody did stays written.
  enfant_modif: { read: [staff(), family], change: [staff().adding, family.adding] },
  enfant_pedagogique: { read: [staff(), family], change: [files] },
  // Parents read a journal once it has been sent to them.
  journal: { read: [staff(), family.holding('fait', 1)], change: [staff(droit.journal)] },
  medicament: list,
  medicament_personne: health,
  pedagogique: setting,
  place05_client: waitingList,
  place05_contact: waitingList,
  place05_enfant: waitingList,
  place05_status: waitingList,
});
