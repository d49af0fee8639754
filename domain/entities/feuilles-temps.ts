import { family } from './model.ts';

/** Timesheets and hour banks. */
export const feuillesTemps = family({
  /** Hour bank. */
  banque: {
    fields: {
      id: 'Int32',
      description: 'String',
      /** Hours, may be negative. */
      minimum: 'Double',
      /** Hours. */
      maximum: 'Double',
      bc_id: 'Int32',
    },
    many: {
      banque_calcul: ['banque_calcul', 'banque_id'],
      educatrice_banque: ['educatrice_banque', 'banque_id'],
    },
  },
  /** Rule of an hour bank. */
  banque_calcul: {
    fields: {
      id: 'Int32',
      banque_id: 'Int32',
      horairecode_id: 'Int32',
      date_debut: 'DateTime',
      date_fin: 'DateTime',
      /** 1 adds to the bank, -1 takes from it. */
      type: 'Int32',
      /** Factor; absent or 0 = 1. */
      multiple: 'Double',
    },
    one: {
      horairecode: ['horairecode', 'horairecode_id'],
    },
  },
  /** Balance of an employee in an hour bank. */
  educatrice_banque: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      banque_id: 'Int32',
      date_solde: 'DateTime',
      /** Starting value in minutes, signed. */
      solde: 'Double',
    },
    one: {
      banque: ['banque', 'banque_id'],
      personne: ['personne', 'personne_id'],
    },
  },
  /** Timesheet transaction of an employee. */
  presence_ft: {
    lastHolds: ['export', 'imported'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      installation_id: 'Int32',
      /** The day. */
      start_time: 'DateTime',
      /** Only time of day counts. */
      debut: 'DateTime',
      /** Only time of day counts. */
      fin: 'DateTime',
      /** Decimal hours, may be negative. */
      pause_non_remu: 'Double',
      /** Timesheet code. */
      horairecode_id: 'Int32',
      /** New rows 1; 1 counts, 0 removed but kept. */
      statut: 'Int32',
      /** 0 official (manager's) row, 1 employee's row. */
      type_ft: 'Int32',
      bc_id: 'Int32',
      fonction_id: 'Int32',
      /** Submitted by the employee. */
      approuve_employe: 'Boolean',
      /** Approved by the manager. */
      approuve_cpe: 'Boolean',
      /** 0 or empty not exported, 1 requested, 2 exported, 5 exported then changed. */
      export: 'Int32',
      /** Copied from the schedule or the badges. */
      imported: 'Boolean',
      /** Edited up to 1000 characters. */
      note_employe: 'String',
      /** Manager's note, up to 1000 characters. */
      note_cpe: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
      horairecode: ['horairecode', 'horairecode_id'],
      installation: ['installation', 'installation_id'],
      fonction: ['fonction', 'fonction_id'],
    },
  },
  /** Submission of a timesheet: the employee's own rows of these days are closed. Made by the server only. */
  presence_ft_approbation: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** First day. */
      date_debut: 'DateTime',
      /** Last day. */
      date_fin: 'DateTime',
    },
  },
  /** Line of an employee's own timesheet. */
  presence_ft_ligne: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      bc_id: 'Int32',
      installation_id: 'Int32',
      fonction_id: 'Int32',
      horairecode_id: 'Int32',
      /** 0 default code of the parameters, else 1. */
      line_order: 'Int32',
    },
    one: {
      installation: ['installation', 'installation_id'],
      fonction: ['fonction', 'fonction_id'],
      horairecode: ['horairecode', 'horairecode_id'],
    },
  },
  /** Timesheet meals, only loaded. */
  presence_ft_repas: {
    fields: {
      id: 'Int32',
    },
  },
});
