import { categorieDocument, droit } from '../entities/codes.ts';
import type { communications as types } from '../entities/communications.ts';
import {
  administrators,
  children,
  colleagues,
  everyone,
  family,
  list,
  made,
  own,
  relatives,
  rights,
  setting,
  staff,
} from './model.ts';

const communication = staff(droit.communications, droit.bureau);

/** Who reads and changes messages, documents and alerts. */
export const communications = rights<typeof types>({
  destinataire: made,
  // The client's logo belongs to nobody, and everybody sees it.
  documents: {
    read: [staff(), family, relatives.holding('categorie_id', categorieDocument.photo)],
    change: [
      staff(droit.employes),
      children(),
      own(),
      // Agents take the pictures of the providers.
      colleagues(droit.visites).holding('categorie_id', categorieDocument.photo),
    ],
  },
  email: made,
  email_modele: made,
  email_document: made,
  formulaire_auth: made,
  groupe_contact: { read: [staff()], change: [communication] },
  groupe_contact_membre: { read: [staff()], change: [communication] },
  link_expiration_type: list,
  message: { read: [communication], change: [communication] },
  message_destinataire: { read: [communication], change: [communication] },
  mobile_log: { read: [administrators], change: [own().adding] },
  rappel: setting,
  rappel_bc: setting,
  rappel_personne: { read: [staff()], change: [administrators] },
  rappel_suivi_user: { read: [own(), administrators], change: [own(), administrators] },
  trace_server_call: { read: [administrators], change: [everyone.adding] },
});
