import { droit } from '../entities/codes.ts';
import type { enfants as types } from '../entities/enfants.ts';
import {
  administrators,
  family,
  list,
  openFiles,
  ownOpenFiles,
  rights,
  staff,
  unused,
  type Right,
} from './model.ts';
import { withChildren } from './roles.ts';

const files = staff(droit.enfants);
/** Whoever has the children with her must know. */
const health: Right = {
  read: [staff(droit.enfants, droit.allergies, droit.presences, droit.signatures), family],
  change: [files, ownOpenFiles],
};
/**
 * Parents sign on the server's own page, and incident reports have their editor: nobody writes in their name, nor another
 * dose above their signature.
 */
const signed: Right = { read: [staff(droit.enfants, droit.signatures), family], change: [] };

/** By which the provincial system knows a child. */
const numbers = ['icsge_nirec', 'icsge_necsg', 'id_csg'];

/** Who reads and changes children's files. */
export const enfants = rights<typeof types>({
  allergie: list,
  allergie_personne: health,
  allergie_severite: list,
  enfant: {
    // Attendance and lists go by the age group.
    read: [staff(...withChildren), family],
    change: [
      files.except('heure_arrivee_manuel', 'heure_arrivee_prevue'),
      administrators,
      openFiles.only('groupe_age'),
      ownOpenFiles.only('groupe_age'),
    ],
    hidden: {
      // What the staff notes for itself.
      note: [files],
      ...Object.fromEntries(numbers.map((field) => [field, [files, family]])),
    },
  },
  enfant_document: signed,
  enfant_document_autorisation_medicament: signed,
  enfant_document_detail: signed,
  enfant_document_fiche: signed,
  enfant_document_incident: signed,
  enfant_document_poids: { ...signed, change: [staff(droit.gererDocuments).adding.except('signature')] },
  enfant_document_type: list,
  enfant_document_type_defaut: { read: list.read, change: [staff(droit.gererDocuments)] },
  // What somebody did stays written.
  enfant_modif: { read: [files, family], change: [files.adding, family.adding] },
  enfant_pedagogique: unused,
  // Parents read a journal once it has been sent to them.
  journal: { read: [staff(droit.journal), family.holding('fait', 1)], change: [staff(droit.journal)] },
  medicament: list,
  medicament_personne: health,
  pedagogique: unused,
  place05_client: unused,
  place05_contact: unused,
  place05_enfant: unused,
  place05_status: unused,
});
