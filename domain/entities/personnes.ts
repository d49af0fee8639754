import { family } from './model.ts';

/** Persons and the ties between them. */
export const personnes = family({
  /** Server view: employees of each installation. */
  C_employe_installation: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      installation_id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  connected_user: {
    fields: {
      id: 'Int32',
    },
  },
  /** A person: child, parent, employee, provider, user, contact. */
  personne: {
    resources: ['personne_archive', 'personne_utilisateur'],
    lastHolds: ['couleur_photo'],
    fields: {
      /** GUID text made on the device for new rows. */
      id: 'String',
      /** Required. */
      nom: 'String',
      /** Required. */
      prenom: 'String',
      /** -1 child in care, 1 parent, 2 employee or provider, 3 user, 213 assistant, 214 substitute, 215 other adult, 229 child of provider's household, -3 emergency contact, -4 spouse, -5 reference. */
      personne_type_id: 'Int32',
      /** Child or employee status; 208 Actif, 209 Inactif, 220 Archivé, -100 user just created by the server, -1 deleted. */
      statut: 'Int32',
      /** The person's installation. */
      installation_id: 'Int32',
      /** Home. */
      telephone1: 'String',
      /** Sign-in e-mail address. */
      usager: 'String',
      /** Provider's sector. */
      secteur: 'String',
      /** ARGB colour text. */
      couleur_photo: 'String',
      /** Group or home daycare of the person. */
      mf_id: 'String',
      /** The client. */
      bc_id: 'Int32',
      /** File number. */
      import_key: 'String',
      date_naissance: 'DateTime',
      /** Badge of the person. */
      puce_id: 'Int32',
      adresse: 'String',
      ville: 'String',
      code_postal: 'String',
      /** Start; empty or past means active. */
      date_embauche: 'DateTime',
      /** Last day. */
      date_depart: 'DateTime',
      no_civique: 'String',
      apt: 'String',
      /** Work. */
      telephone2: 'String',
      /** Mobile. */
      telephone3: 'String',
      /** Other. */
      telephone4: 'String',
      /** 1/0; 1 yes, 0 no. */
      email_actif: 'Int32',
      /** 1/0. */
      sms_actif: 'Int32',
      /** 1/0, older pick-up authorisation, see bc_switch.old_contact_system. */
      autorisation_enfant: 'Int32',
      /** 1/0, older emergency mark. */
      urgence: 'Int32',
      /** M, F, I. */
      sexe: 'String',
      /** Work e-mail. */
      email_work: 'String',
      email_other: 'String',
      /** May hold several lines. */
      note: 'String',
      /** Diploma held: 1 or 0. */
      aec: 'Int32',
      /** Diploma held: 1 or 0. */
      dec: 'Int32',
      /** Diploma held: 1 or 0. */
      cer: 'Int32',
      /** Diploma held: 1 or 0. */
      bac: 'Int32',
      /** 1 or 0. */
      acte_naissance: 'Int32',
      /** 1 or 0. */
      certificat_medical: 'Int32',
      /** 1 or 0. */
      cv: 'Int32',
      /** 1 or 0. */
      fumeur: 'Int32',
      /** True or false, unlike the other flags. */
      travail_canada: 'Boolean',
      /** 1 or 0. */
      assistante: 'Int32',
      /** 1 or 0. */
      remplacante: 'Int32',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
    many: {
      documents: ['documents', 'personne_id'],
      presence_debuts: ['presence_debuts', 'personne_id'],
      presence_fins: ['presence_fins', 'personne_id'],
      educatrice_puce: ['educatrice_puce', 'personne_id'],
      presence_histo: ['presence_histo', 'personne_id'],
      horaire: ['horaire', 'personne_id'],
      educatrice_installation: ['educatrice_installation', 'personne_id'],
      presence_modif: ['presence_modif', 'personne_id'],
      contratEnfant: ['contrat', 'personne_id'],
      personne_lien_from: ['personne_lien', 'personne_id'],
      personne_lien_to: ['personne_lien', 'personne_liee_id'],
      journal: ['journal', 'personne_id'],
      allergie_personne: ['allergie_personne', 'personne_id'],
      medicament_personne: ['medicament_personne', 'personne_id'],
      suivi_date: ['suivi_date', 'personne_id'],
    },
    single: {
      user_option: ['user_option', 'id'],
      enfant: ['enfant', 'personne_id'],
      suivi_date_rsg: ['suivi_date_rsg', 'personne_id'],
      suivi_date_personne: ['suivi_date_personne', 'personne_id'],
      educatrice: ['educatrice', 'personne_id'],
    },
  },
  /** Link between two persons (child and contact). */
  personne_lien: {
    unique: ['personne_id', 'personne_liee_id'],
    fields: {
      id: 'Int32',
      /** Holder of the link (the child). */
      personne_id: 'String',
      /** Linked person. */
      personne_liee_id: 'String',
      /** Relation code; 1 Parent, -1 Enfant, -100 not chosen yet (reads Autre), -101 Fille, -102 Fils, -103 Conjoint, -106 Mère, -107 Père, -108 Tuteur, -109 Soeur, -110 Frère, -111 Grand-mère, -112 Grand-père, -113 Tante, -114 Oncle, -115 Cousine, -116 Cousin, -117 Autre, -118 Tutrice, -119 Mère biologique, -120 Belle-mère, -121 Beau-père; any other number Autre. */
      type: 'Int32',
      /** May pick the child up. */
      aut_venir_chercher: 'Boolean',
      contact_urgence: 'Boolean',
    },
    one: {
      personne: ['personne', 'personne_id'],
      personne_liee: ['personne', 'personne_liee_id'],
    },
  },
  /** Link of a person to a group or home daycare. */
  personne_mf: {
    unique: ['personne_id', 'mf_id'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      mf_id: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
  },
  /** One option value of a person. */
  personne_option: {
    lastHolds: true,
    fields: {
      /** 71 the person's own one-time-code choice. */
      option_id: 'Int32',
      /** "true" or "false". */
      value: 'String',
      personne_id: 'String',
      id: 'Int32',
    },
  },
  /** Numbered role of the client, two levels. */
  role: {
    fields: {
      /** 1 administrator, 7 children's attendance, 8 children's files, 9 journal, 16 schedules of all employees, 17 recall list, 19+20 timesheet manager, 22 leave manager, 23 employees' attendance, 24 all employees' attendance, 29 office, 32 batch departures, 36 batch arrivals, 41 edit children's attendance, 42 edit employees' attendance, 43 children's documents management, 44 employees list, 50 incident reports, 57 child events, 58 employee events. */
      id: 'Int32',
      description: 'String',
      /** Parent role of a sub-role. */
      role_id: 'Int32',
    },
    many: {
      role1: ['role', 'role_id'],
    },
  },
  role_bc: {
    fields: {
      id: 'Int32',
    },
  },
  /** Role held by a person. */
  role_personne: {
    key: ['role_id', 'personne_id'],
    fields: {
      /** 1 admin, 7 children's attendance, 8 children's files, 23 employees' attendance, 24 all employees' attendance, 32 batch departures, 36 batch arrivals, 41 edit children's punches, 42 edit employees' punches. */
      role_id: 'Int32',
      personne_id: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Server view: one row per linked person of a child. */
  v_personne_lien: {
    key: ['personne_id', 'id'],
    fields: {
      /** The child. */
      personne_id: 'String',
      /** The linked person, not a row key. */
      id: 'String',
      nom: 'String',
      prenom: 'String',
      /** Relation code; as personne_lien.type. */
      type: 'Int32',
      /** She may fetch the child, as the child's file says. */
      aut_venir_chercher: 'Boolean',
    },
  },
});
