import { everyDay, family } from './model.ts';

/** Service agreements and their days. */
export const contrats = family({
  C_current_contrat: {
    fields: {
      id: 'Int32',
    },
  },
  C_current_contrat_detail: {
    fields: {
      id: 'Int32',
    },
  },
  /** Server view: current agreement details. */
  C_current_contrat_detail_service: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      service_id: 'Int32',
      mf_id: 'String',
      /** 1 attends as a replacement. */
      type_presence: 'Int32',
    },
  },
  /** Server view: current service agreements. */
  C_current_contrat_service: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      mf_id: 'String',
      service_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Service agreement of a child. */
  contrat: {
    lastHolds: ['check_histo'],
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      /** The parent who answers for the agreement. */
      parent_id: 'String',
      /** Required on save. */
      date_debut: 'DateTime',
      /** Open-ended when absent. */
      date_fin: 'DateTime',
      /** Cycle length in weeks, 1 to 10. */
      periodicite: 'Int32',
      /** Group. */
      mf_id: 'String',
      /** Required on save. */
      installation_id: 'Int32',
      /** Set at creation. */
      check_histo: 'DateTime',
      /** Home-daycare provider identifier. */
      identifiant_rsg: 'String',
      date_resiliation: 'DateTime',
      /** Agreement number in CSG. */
      id_csg: 'String',
      /** 1/0. */
      pcr: 'Int32',
      /** 1/0. */
      remplacant: 'Int32',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
      installation: ['installation', 'installation_id'],
      personne: ['personne', 'personne_id'],
      parent: ['personne', 'parent_id'],
    },
    many: {
      contrat_detail: ['contrat_detail', 'contrat_id'],
      contrat_parent: ['contrat_parent', 'contrat_id'],
    },
  },
  contrat_calendrier: {
    fields: {
      id: 'Int32',
    },
  },
  /** One week row of an agreement. */
  contrat_detail: {
    lastHolds: ['check_histo'],
    fields: {
      id: 'Int32',
      contrat_id: 'Int32',
      /** Week of the cycle, from 1; required on save. */
      semaine: 'Int32',
      /** School edition. */
      service_id: 'Int32',
      /** Overrides the agreement's group. */
      mf_id: 'String',
      /** Overrides the agreement's installation. */
      installation_id: 'Int32',
      /** 1 = expected. */
      ...everyDay('{jour}', 'Int32'),
      /** 1 = replacement day. */
      ...everyDay('{jour}_type', 'Int32'),
      /** Set at creation. */
      check_histo: 'DateTime',
      /** Occupancy factor, first period. */
      ...everyDay('periode1_{jour}', 'String'),
      /** Occupancy factor, second period. */
      ...everyDay('periode2_{jour}', 'String'),
    },
    one: {
      service: ['service', 'service_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
      installation: ['installation', 'installation_id'],
    },
  },
  contrat_detail_csg: {
    fields: {
      id: 'Int32',
    },
  },
  /** Parent tied to an agreement. */
  contrat_parent: {
    fields: {
      id: 'Int32',
      contrat_id: 'Int32',
      /** The parent. */
      personne_id: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Return code of child-file transfers. */
  csg_log_code: {
    key: ['code'],
    fields: {
      code: 'String',
      description: 'String',
    },
  },
  /** Code reported for one transfer transaction. */
  csg_log_code_detail: {
    fields: {
      id: 'Int32',
      id_transaction: 'String',
      code: 'String',
    },
    one: {
      csg_log_code: ['csg_log_code', 'code'],
    },
  },
  csg_log_connexion: {
    fields: {
      id: 'Int32',
    },
  },
  /** Transfer log: added service agreements; fields unread. */
  csg_log_entente_add: {
    fields: {
      id: 'Int32',
    },
  },
  /** Transfer log: deleted service agreements; fields unread. */
  csg_log_entente_del: {
    fields: {
      id: 'Int32',
    },
  },
  /** Transfer log: updated service agreements; fields unread. */
  csg_log_entente_upd: {
    fields: {
      id: 'Int32',
    },
  },
  /** Sent parent-child file, added. */
  csg_log_parentenfant_add: {
    fields: {
      id: 'Int32',
      id_transaction: 'String',
      date_transaction: 'DateTime',
      /** 0 success, 1 functional error, -1 technical error. */
      code_retour: 'Int32',
      note: 'String',
      personne_id: 'String',
      contrat_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      contrat: ['contrat', 'contrat_id'],
    },
  },
  /** Sent parent-child file, updated. */
  csg_log_parentenfant_upd: {
    fields: {
      id: 'Int32',
      id_transaction: 'String',
      date_transaction: 'DateTime',
      /** 0 success, 1 functional error, -1 technical error. */
      code_retour: 'Int32',
      note: 'String',
      personne_id: 'String',
      contrat_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      contrat: ['contrat', 'contrat_id'],
    },
  },
  /** Transfer log: sent attendance; fields unread. */
  csg_log_presence: {
    fields: {
      id: 'Int32',
    },
  },
});
