import { family } from './model.ts';

/** Wall boards, badges and readers. */
export const tableaux = family({
  /** Computer a board is installed on. */
  bc_remote_access: {
    fields: {
      id: 'Int32',
      /** Name of that computer. */
      id_serveur: 'String',
      ip_locale: 'String',
      /** Board program version, compared with 0. */
      version: 'Int32',
      /** Tableau_count x 10 + 30. */
      error_margin_presence: 'Int32',
      bc_id: 'Int32',
    },
  },
  bc_remote_access_database: {
    fields: {
      id: 'Int32',
    },
  },
  beacon: {
    fields: {
      id: 'Int32',
    },
  },
  /** A badge that was held to the reader of a door. */
  acces_porte: {
    fields: {
      id: 'Int32',
      /** The door. */
      tableau_id: 'Int32',
      puce_id: 'Int32',
      /** Whoever had the badge then; nobody when it belonged to none. */
      personne_id: 'String',
      date: 'DateTime',
      accepte: 'Boolean',
    },
  },
  /** A badge. */
  puce: {
    fields: {
      id: 'Int32',
      /** Badge number. */
      code: 'String',
      installation_id: 'Int32',
      /** Last detection by a board. */
      last_board_presence: 'DateTime',
      /** 1 or empty attendance, 2 doors. */
      type_puce: 'Int32',
      date_inventaire: 'DateTime',
    },
  },
  /** Presence board or door. */
  tableau: {
    fields: {
      id: 'Int32',
      /** Also a query parameter of the resource; 2 door; others presence boards. */
      type: 'Int32',
      /** Address it reports from. */
      ip: 'String',
      /** Where it hangs. */
      description: 'String',
      /** Set once. */
      installation_id: 'Int32',
      bc_remote_access_id: 'Int32',
      /** Boards side by side, 1 to 4; 1 to 4. */
      tableau_count: 'Int32',
    },
    one: {
      installation: ['installation', 'installation_id'],
      bc_remote_access: ['bc_remote_access', 'bc_remote_access_id'],
    },
    many: {
      tableau_panne: ['tableau_panne', 'tableau_id'],
      tableau_personne: ['tableau_personne', 'tableau_id'],
      tableau_temporary_association: ['tableau_temporary_association', 'tableau_id'],
    },
  },
  /** Outage of a board. */
  tableau_panne: {
    fields: {
      id: 'Int32',
      tableau_id: 'Int32',
      /** Since when. */
      start_time: 'DateTime',
    },
  },
  /** User who receives a board's alerts. */
  tableau_personne: {
    fields: {
      id: 'Int32',
      tableau_id: 'Int32',
      personne_id: 'String',
    },
  },
  tableau_photo: {
    fields: {
      id: 'Int32',
    },
  },
  /** Badges temporarily associated with a board. */
  tableau_temporary_association: {
    fields: {
      id: 'Int32',
      tableau_id: 'Int32',
    },
  },
});
