import { categorieDocument, droit } from '../entities/codes.ts';
import type { communications as types } from '../entities/communications.ts';
import {
  administrators,
  children,
  colleagues,
  everyColleague,
  everyone,
  family,
  made,
  own,
  providers,
  relatives,
  rights,
  setting,
  staff,
  unused,
  type Right,
} from './model.ts';
import { withChildren } from './roles.ts';

const photo = ['categorie_id', categorieDocument.photo] as const;
const correspondence: Right = {
  read: [staff(droit.communications, droit.bureau)],
  change: [staff(droit.communications, droit.bureau)],
};

/** Who reads and changes messages, documents and alerts. */
export const communications = rights<typeof types>({
  destinataire: made(droit.bureau),
  documents: {
    read: [
      // The client's logo belongs to nobody, and everybody sees it.
      everyone.holding('categorie_id', categorieDocument.logo),
      everyColleague.holding(...photo),
      children(...withChildren).holding(...photo),
      colleagues(droit.tousEmployes),
      staff(droit.visites, droit.inspections),
      providers,
      family,
      relatives.holding(...photo),
    ],
    change: [
      administrators,
      own().holding(...photo),
      children(droit.enfants).holding(...photo),
      // Agents take the pictures of the providers.
      colleagues(droit.tousEmployes, droit.visites).holding(...photo),
      // What a device could not send, for the support staff.
      staff(droit.presences, droit.presencesEmployes, droit.visites, droit.inspections).holding(
        'categorie_id',
        categorieDocument.sauvegarde,
      ).adding,
    ],
  },
  email: made(droit.bureau),
  email_modele: made(droit.bureau),
  email_document: unused,
  formulaire_auth: unused,
  groupe_contact: correspondence,
  groupe_contact_membre: correspondence,
  link_expiration_type: unused,
  message: correspondence,
  message_destinataire: correspondence,
  mobile_log: unused,
  rappel: setting(),
  rappel_bc: setting(),
  rappel_personne: setting(),
  rappel_suivi_user: unused,
  trace_server_call: unused,
});
