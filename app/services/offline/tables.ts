import { etat } from '#domain/entities/codes';
import type { TypeName } from '#domain/entities/index';
import type { RemoteQuery } from '../repositories/query.ts';

/** Types whose changes without a connection are kept on the device as change sets, in the order in which they are sent. */
export const updatedLocalTableNames = [
  'rapport_visite_resultat',
  'rapport_visite_resultat_detail',
  'rapport_visite_resultat_signature',
  'presence_debuts',
  'presence_fins',
  'documents',
  'C_rapport_visite_liste',
  'user_option',
  'presence_histo',
  'horaire',
  'presence_lieu',
  'presence_depart_personne',
] as const satisfies readonly TypeName[];

interface Stage {
  readonly title: string;
  /** What work without a connection needs of each type. */
  readonly types: { readonly [N in TypeName]?: RemoteQuery<N> };
}

/** The server answers what the user has chosen to take along. */
const offline = { parameters: { offline: true } } as const;

/** What a download copies, stage by stage. */
export const stages: readonly Stage[] = [
  { title: 'Sauvegarde des personnes', types: { personne_mf: {}, personne: offline } },
  { title: 'Sauvegarde des photos', types: { documents: offline } },
  {
    title: 'Sauvegarde des données locales 1 de 4',
    types: {
      C_current_contrat_service: offline,
      C_current_contrat_detail_service: offline,
      C_current_presence_histo_detail: offline,
      C_employe_installation: offline,
      presence_lieu: offline,
      presence_depart_personne: offline,
      presence_histo: offline,
      v_personne_lien: offline,
    },
  },
  {
    title: 'Sauvegarde des données locales 2 de 4',
    types: { suivi: {}, heure_ouverture: offline, domainevaleur: {} },
  },
  {
    title: 'Sauvegarde des données locales 3 de 4',
    types: {
      rapport_visite: offline,
      rapport_visite_detail: offline,
      rapport_visite_categorie: offline,
      rapport_visite_choix: offline,
      rapport_visite_reponse: offline,
      rapport_visite_resultat: offline,
      rapport_visite_resultat_detail: offline,
      C_rapport_visite_liste: offline,
      rapport_visite_resultat_signature: offline,
      suivi_date_rsg: offline,
      suivi_date_personne: offline,
      suivi_date_mf: offline,
      suivi_date: offline,
      reglement: offline,
      reglement_chapitre: offline,
      reglement_section: offline,
      reglement_detail: offline,
      visitemf: offline,
    },
  },
  {
    title: 'Sauvegarde des données locales 4 de 4',
    types: {
      bureau_coord: {},
      installation: {},
      milieu_familial: { predicate: { statut: etat.actif } },
      horairecode: {},
      role: {},
      fonction: {},
      role_personne: {},
      enfant: {},
      allergie: {},
      allergie_personne: {},
      puce: {},
      educatrice_puce: {},
      groupe_age: {},
      presence_debuts: {},
      presence_fins: {},
      user_option: {},
      service: { parameters: { all: false } },
      bc_switch: {},
      educatrice_installation: {},
      horaire: { parameters: { aujourdhui: true } },
    },
  },
];
