import { droit } from '../entities/codes.ts';
import type { personnes as types } from '../entities/personnes.ts';
import {
  administrators,
  children,
  colleagues,
  family,
  list,
  made,
  openContacts,
  openFiles,
  openTies,
  own,
  ownAtWork,
  relatives,
  rights,
  staff,
} from './model.ts';

/** A provider's file says which home is hers: the office writes it. */
const files = colleagues(droit.employes).office;
const identity = ['nom', 'prenom', 'date_naissance', 'adresse', 'ville', 'code_postal', 'usager'] as const;
/** Diplomas and papers that somebody has or has not. */
const proofs = [
  ...['aec', 'dec', 'cer', 'bac'],
  ...['acte_naissance', 'certificat_medical', 'cv', 'fumeur', 'travail_canada'],
];
const contact = [
  ...identity,
  ...(['telephone1', 'telephone2', 'telephone3', 'telephone4', 'autorisation_enfant', 'urgence'] as const),
];
/** What colleagues need not know of one another. */
const personal = [children(), ownAtWork, staff(droit.employes, droit.listeRappel, droit.visites)];
/** The office's own notes about a home daycare and its people are not for its provider. */
const notes = personal.map((grant) => grant.office);
/** Of their children's contacts, parents read how to reach them, and nothing else that the house keeps about them. */
const kept = Object.fromEntries(
  [...['email_work', 'email_other', 'secteur', 'import_key', 'date_embauche', 'date_depart'], ...proofs].map(
    (field) => [field, [staff(), family]],
  ),
);

/** Who reads and changes persons, their ties and their roles. */
export const personnes = rights<typeof types>({
  C_employe_installation: made,
  connected_user: made,
  personne: {
    read: [staff(), relatives],
    change: [
      administrators,
      // Badges open doors, and the kind of a person decides what she sees.
      files.except('personne_type_id', 'puce_id'),
      children(droit.enfants).only('couleur_photo'),
      own().only('couleur_photo'),
      // What agents tick in the file of a home daycare.
      staff(droit.visites).only(...proofs),
      openFiles.only(...identity),
      openContacts.only(...contact),
      openContacts.only(...contact, 'bc_id', 'personne_type_id', 'statut').adding,
    ],
    hidden: {
      ...kept,
      note: notes,
      adresse: [...personal, relatives],
      date_naissance: [...personal, family],
    },
  },
  personne_lien: { read: [staff(), family], change: [administrators, openTies] },
  personne_mf: { read: [staff(), family], change: [administrators, staff(droit.visites)] },
  personne_option: { read: [own(), administrators], change: [own(), administrators] },
  role: list,
  role_bc: list,
  role_personne: { read: [staff(), own()], change: [administrators] },
  v_personne_lien: { read: [staff(), family], change: [] },
});
