import { everyDay, family } from './model.ts';

/** Employees: functions, sites, leave requests. */
export const employes = family({
  /** Leave request of an employee. */
  demande_employe: {
    fields: {
      id: 'Int32',
      /** The employee. */
      personne_id: 'String',
      /** Client. */
      bc_id: 'Int32',
      installation_id: 'Int32',
      /** Copied from the person's usager. */
      courriel_employe: 'String',
      /** Creation. */
      date: 'DateTime',
      /** 0 received, 1 in processing, 2 accepted, 3 refused. */
      statut: 'Int32',
      /** Equal to date at creation. */
      statut_date: 'DateTime',
      /** 1 active, 2 archived, -1 deleted. */
      etat: 'Int32',
      raison: 'String',
      note_employe: 'String',
      /** Manager's notes. */
      note_cpe: 'String',
      demande_employe_type_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      demande_employe_type: ['demande_employe_type', 'demande_employe_type_id'],
    },
    many: {
      demande_employe_date: ['demande_employe_date', 'demande_employe_id'],
      demande_employe_conversation: ['demande_employe_conversation', 'demande_employe_id'],
    },
  },
  /** Message of a leave request. */
  demande_employe_conversation: {
    fields: {
      id: 'Int32',
      demande_employe_id: 'Int32',
      date: 'DateTime',
      /** 0 employee's side, 1 manager's side. */
      type: 'Int32',
      /** Sender's name; empty for system messages. */
      de: 'String',
      /** Plain text. */
      message: 'String',
    },
  },
  /** Requested day of a leave request. */
  demande_employe_date: {
    key: ['demande_employe_id', 'date'],
    fields: {
      demande_employe_id: 'Int32',
      /** Midnight local time. */
      date: 'DateTime',
    },
  },
  /** Kind of leave request. */
  demande_employe_type: {
    fields: {
      id: 'Int32',
      description: 'String',
    },
  },
  /** Weekly availability, one row per employee. */
  educatrice: {
    fields: {
      id: 'Int32',
      /** The employee. */
      personne_id: 'String',
      /** 1 = available. */
      ...everyDay('{jour}', 'Int32'),
      ...everyDay('{jour}_debut', 'Time'),
      ...everyDay('{jour}_fin', 'Time'),
      /** The employee is on the recall list; 1 yes, 0 no. */
      liste_rappel: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Seniority of an employee. */
  educatrice_anciennete: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** Seniority in hours. */
      cumul: 'Double',
    },
  },
  /** Function held by an employee. */
  educatrice_fonction: {
    unique: ['personne_id', 'fonction_id'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      fonction_id: 'Int32',
    },
    one: {
      fonction: ['fonction', 'fonction_id'],
    },
  },
  /** Employee or user attached to an installation. */
  educatrice_installation: {
    key: ['personne_id', 'installation_id'],
    fields: {
      personne_id: 'String',
      installation_id: 'Int32',
      /** Receives leave-request alerts of that installation. */
      demande_conge: 'Boolean',
    },
    one: {
      installation: ['installation', 'installation_id'],
    },
  },
  /** Link between a person and a badge. */
  educatrice_puce: {
    fields: {
      /** Key. */
      id: 'Int32',
      personne_id: 'String',
      puce_id: 'Int32',
    },
    one: {
      puce: ['puce', 'puce_id'],
    },
  },
  /** What an employee renews: her first-aid certificate, or the check that nothing keeps her from working with children. */
  employe_controle: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** 0 first aid, 1 impediment check. */
      type: 'Int32',
      date: 'DateTime',
      echeance: 'DateTime',
      note: 'String',
      /** Of impediment checks: 0 none, 1 received, 11 under way, 18 done. */
      statut: 'Int32',
    },
  },
  /** Job function. */
  fonction: {
    fields: {
      id: 'Int32',
      description: 'String',
    },
  },
});
