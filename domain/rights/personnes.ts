import { droit } from '../entities/codes.ts';
import type { personnes as types } from '../entities/personnes.ts';
import {
  administrators,
  children,
  colleagues,
  everyColleague,
  everyEmployee,
  family,
  list,
  made,
  openContacts,
  openFiles,
  own,
  ownOpenFiles,
  providers,
  relatives,
  rights,
  staff,
  unused,
  visited,
  type Grant,
} from './model.ts';
import { withChildren } from './roles.ts';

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
/** Where somebody lives, and how to reach her. */
const coordinates = [
  ...['adresse', 'no_civique', 'apt', 'ville', 'code_postal', 'usager', 'email_actif', 'sms_actif'],
  ...['telephone1', 'telephone2', 'telephone3', 'telephone4'],
];
const workplace = [
  'statut',
  'installation_id',
  'mf_id',
  'bc_id',
  'import_key',
  'date_embauche',
  'date_depart',
];

/** Who keeps all files, plans, or looks after home daycares knows more of colleagues than their names. */
const office = colleagues(
  ...[droit.tousEmployes, droit.listeRappel, droit.gererConges],
  ...[droit.visites, droit.inspections, droit.bureau],
);
/** How to reach a child's parents stands in its file, and on what they sign. */
const files = children(droit.enfants, droit.signatures, droit.visites, droit.bureau);
const hidden = (fields: readonly string[], ...from: readonly Grant[]) =>
  Object.fromEntries(fields.map((field) => [field, from]));

/** Who reads and changes persons, their ties and their roles. */
export const personnes = rights<typeof types>({
  C_employe_installation: made(droit.presences, droit.presencesEmployes),
  connected_user: unused,
  personne: {
    read: [everyColleague, children(...withChildren), providers, relatives],
    change: [
      administrators,
      // Badges open doors, and the kind of a person decides what she sees. A provider's file says which home is hers.
      colleagues(droit.tousEmployes).office.except('personne_type_id', 'puce_id'),
      own(droit.employes).office.except('personne_type_id', 'puce_id', ...workplace),
      children(droit.enfants).only('couleur_photo'),
      own().only('couleur_photo'),
      // What agents tick in the file of a home daycare.
      staff(droit.visites).only(...proofs),
      openFiles.only(...identity),
      ownOpenFiles.only(...identity),
      openContacts.only(...contact),
      openContacts.only(...contact, 'bc_id', 'personne_type_id', 'statut').adding,
    ],
    hidden: {
      ...hidden(coordinates, own(), office, files, providers, relatives),
      ...hidden(['email_work', 'email_other', 'secteur'], own(), office, files, providers),
      // Assistants and households are no colleagues: whoever visits them asks for their papers.
      ...hidden(proofs, own(), office, children(droit.visites), providers),
      ...hidden(['date_embauche', 'date_depart'], everyEmployee, family),
      ...hidden(
        ['date_naissance', 'import_key'],
        own(),
        office,
        children(...withChildren),
        providers,
        family,
      ),
      // What is written of an employee is for who keeps all files, and not for who only has to reach her. The office's own
      // notes about a home daycare and its people are for its agents, not for its provider.
      note: [
        colleagues(droit.tousEmployes).office,
        visited(droit.visites).office,
        children(droit.enfants, droit.visites).office,
        own(droit.employes).office,
      ],
    },
  },
  personne_lien: {
    read: [staff(droit.enfants, droit.presences, droit.signatures, droit.visites), providers, family],
    change: [administrators, openFiles],
  },
  personne_mf: {
    read: [staff(droit.visites, droit.inspections, droit.presences, droit.enfants), providers, family],
    change: [administrators, staff(droit.visites)],
  },
  personne_option: { read: [own(), administrators], change: [own(), administrators] },
  role: list,
  role_bc: unused,
  role_personne: { read: [own(), administrators], change: [administrators] },
  v_personne_lien: { read: [staff(droit.enfants, droit.presences), family], change: [] },
});
