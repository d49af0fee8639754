import { codeJour } from './codes.ts';
import { everyDay, family } from './model.ts';

/** Schedules, models, availabilities and replacements. */
export const horaires = family({
  /** Reason of a replacement call. */
  appel_raison: {
    fields: {
      id: 'Int32',
      description: 'String',
    },
  },
  /** One phone call offering a replacement. */
  appel_remplacement: {
    fields: {
      id: 'Int32',
      /** Employee called. */
      personne_id: 'String',
      /** Schedule to fill. */
      horaire_id: 'Int32',
      appel_raison_id: 'Int32',
      /** When the call was made. */
      date: 'DateTime',
      /** Day of the schedule. */
      date_remplacement: 'DateTime',
      /** The row's debut. */
      debut_remplacement: 'DateTime',
      /** The row's fin. */
      fin_remplacement: 'DateTime',
      /** Person being replaced. */
      personne_rempl_id: 'String',
      /** 0 Accepté, 1 Refusé, 2 Non-rejoint. */
      statut: 'Int32',
      note: 'String',
    },
    one: {
      appel_raison: ['appel_raison', 'appel_raison_id'],
      personne1: ['personne', 'personne_rempl_id'],
    },
  },
  /** Grouping row of a batch change. */
  batch: {
    fields: {
      id: 'Int32',
    },
  },
  /** Member of a batch. */
  batch_detail: {
    fields: {
      id: 'Int32',
      batch_id: 'Int32',
      /** Key of a schedule row. */
      int_value: 'Int32',
    },
    one: {
      batch: ['batch', 'batch_id'],
    },
  },
  /** Availability exception of one day. */
  dispo: {
    unique: ['personne_id', 'start_time'],
    zeroSays: ['type'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** The day at 00:00 local. */
      start_time: 'DateTime',
      /** Only time of day counts. */
      debut: 'DateTime',
      /** Only time of day counts. */
      fin: 'DateTime',
      /** 0 available (Disponible), 1 unavailable (Non-Disponible). */
      type: 'Int32',
      note: 'String',
    },
  },
  /** Long-term unavailability, made by the server only. */
  dispo_long_terme: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** First day, empty = open. */
      debut: 'DateTime',
      /** Last day, empty = open. */
      fin: 'DateTime',
      note: 'String',
      /** 1 = unavailable. */
      ...everyDay('{jour}', 'Int32'),
      // Of these, only the time of day counts.
      heure_debut_lun: 'DateTime',
      heure_fin_lun: 'DateTime',
      heure_debut_mar: 'DateTime',
      heure_fin_mar: 'DateTime',
      heure_debut_mer: 'DateTime',
      heure_fin_mer: 'DateTime',
      heure_debut_jeu: 'DateTime',
      heure_fin_jeu: 'DateTime',
      heure_debut_ven: 'DateTime',
      heure_fin_ven: 'DateTime',
      heure_debut_sam: 'DateTime',
      heure_fin_sam: 'DateTime',
      heure_debut_dim: 'DateTime',
      heure_fin_dim: 'DateTime',
    },
  },
  /** Holiday or closing day. */
  ferie: {
    fields: {
      id: 'Int32',
      /** Required on save. */
      date_ferie: 'DateTime',
      /** Required on save. */
      description: 'String',
    },
  },
  /** Child of a group's replacement list. */
  groupe_remplacement: {
    lastHolds: ['ordre'],
    unique: ['mf_id', 'personne_id'],
    fields: {
      id: 'Int32',
      /** Group. */
      mf_id: 'String',
      /** Child. */
      personne_id: 'String',
      /** Place in the list, from 1. */
      ordre: 'Int32',
      /** Sending condition; 0 Tous les jours, 1 Jours d'entente, 2 Jours sans entente. */
      type_envoi: 'Int32',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
      personne: ['personne', 'personne_id'],
    },
  },
  /** One planned schedule row of a person for a day. */
  horaire: {
    tapped: { horairecode_id: codeJour.presence },
    fields: {
      /** Temporary key k becomes -1000000+abs(k). */
      id: 'Int32',
      /** Absent: unstaffed shift. */
      personne_id: 'String',
      /** The day. */
      start_time: 'DateTime',
      /** One day later. */
      end_time: 'DateTime',
      /** Only time of day counts. */
      debut: 'DateTime',
      /** Only time of day counts. */
      fin: 'DateTime',
      /** Unpaid pause, decimal hours. */
      pause: 'Double',
      horairecode_id: 'Int32',
      installation_id: 'Int32',
      /** Group. */
      mf_id: 'String',
      fonction_id: 'Int32',
      /** 0 on every row made on the device. */
      type: 'Int32',
      /** Where it was planned: `planifieDans`. */
      mod: 'Int32',
      /** Note of the centre. */
      description: 'String',
      /** Note of the parent or employee. */
      note_employe: 'String',
      /** Schedule model. */
      horaire_base_id: 'Int32',
      /** Schedule period. */
      horaire_periode_id: 'Int32',
      /** Row that this row replaces. */
      horaire_id: 'Int32',
      /** Client. */
      bc_id: 'Int32',
      /** School edition. */
      service_id: 'Int32',
      /** On a task row: its schedule row. */
      horaire_tache_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      horairecode: ['horairecode', 'horairecode_id'],
      installation: ['installation', 'installation_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
      fonction: ['fonction', 'fonction_id'],
      horaire_base: ['horaire_base', 'horaire_base_id'],
      horaire_remplacement_de: ['horaire', 'horaire_id'],
    },
    many: {
      horaire_remplacer_par: ['horaire', 'horaire_id'],
    },
  },
  /** Schedule model: header of a weekly cycle. */
  horaire_base: {
    splitOnce: true,
    fields: {
      id: 'Int32',
      horaire_periode_id: 'Int32',
      bc_id: 'Int32',
      /** Employee who follows it; empty = unstaffed. */
      personne_generate_id: 'String',
      /** Created as "Horaire de base". */
      horaire_base_description: 'String',
      /** Cycle length in days; 0 not chosen. */
      cycle_horaire: 'Int32',
      /** Created as 5. */
      jour_semaine_trav: 'Int32',
      /** Created as 1. */
      debut_rotation: 'Int32',
      /** Created as 0. */
      type: 'Int32',
      /** First date of validity. */
      date_debut_horaire: 'DateTime',
      /** Last date of validity. */
      date_fin_horaire: 'DateTime',
      /** Created false. */
      ...everyDay('{jour}', 'Boolean'),
    },
    one: {
      horaire_periode: ['horaire_periode', 'horaire_periode_id'],
      personne: ['personne', 'personne_generate_id'],
    },
    many: {
      horaire_base_modele: ['horaire_base_modele', 'horaire_base_id'],
    },
  },
  horaire_base_employe: {
    fields: {
      id: 'Int32',
    },
  },
  /** Model day of a schedule model. */
  horaire_base_modele: {
    fields: {
      id: 'Int32',
      horaire_base_id: 'Int32',
      /** Week of the cycle, from 1. */
      semaine: 'Int32',
      /** 0 Sunday to 6 Saturday. */
      jour: 'Int32',
      /** Parent model day; such rows are never cells. */
      horaire_base_modele_id: 'Int32',
      horairecode_id: 'Int32',
      installation_id: 'Int32',
      /** Group (milieu_familial). */
      mf_id: 'String',
      fonction_id: 'Int32',
      /** Only time of day counts. */
      debut: 'DateTime',
      /** Only time of day counts. */
      fin: 'DateTime',
      /** Unpaid break, decimal hours. */
      pause_non_remu: 'Double',
      /** The model's employee when the day was added. */
      personne_id: 'String',
    },
    one: {
      horairecode: ['horairecode', 'horairecode_id'],
      installation: ['installation', 'installation_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
      fonction: ['fonction', 'fonction_id'],
      horaire_base: ['horaire_base', 'horaire_base_id'],
    },
  },
  horaire_base_tache: {
    fields: {
      id: 'Int32',
    },
  },
  /** Door access model: when the badges that carry it open a door. */
  horaire_installation: {
    fields: {
      id: 'Int32',
      /** The door. */
      tableau_id: 'Int32',
      description: 'String',
      /** Only the time of day counts. */
      debut: 'DateTime',
      fin: 'DateTime',
      ...everyDay('{jour}', 'Boolean'),
      /** New access badges of employees, or of parents, carry it. */
      defaut_employe: 'Boolean',
      defaut_parent: 'Boolean',
    },
  },
  /** A badge that carries an access model. */
  horaire_installation_puce: {
    fields: {
      id: 'Int32',
      horaire_installation_id: 'Int32',
      puce_id: 'Int32',
    },
  },
  /** Change log of a schedule row. */
  horaire_modification: {
    fields: {
      id: 'Int32',
      horaire_id: 'Int32',
      /** Who made the change. */
      personne_id: 'String',
      date_modification: 'DateTime',
    },
  },
  /** Date range in which schedules are planned. */
  horaire_periode: {
    fields: {
      id: 'Int32',
      /** 0 employees' schedules, 1 children's schedules. */
      type: 'Int32',
      /** First day, included. */
      date_debut: 'DateTime',
      /** Last day, included. */
      date_fin_periode: 'DateTime',
      description: 'String',
      bc_id: 'Int32',
    },
    many: {
      horaire_base: ['horaire_base', 'horaire_periode_id'],
      horaire_sondage: ['horaire_sondage', 'horaire_periode_id'],
    },
  },
  /** Schedule survey sent to parents. */
  horaire_sondage: {
    fields: {
      id: 'Int32',
      horaire_periode_id: 'Int32',
      /** 1 by SMS, 2 on the parents' portal. */
      type: 'Int32',
      /** 0 preparation, 1 sent, 2 waiting for answer (1 and 2 set by the server). */
      statut: 'Int32',
      /** At most 255 characters, required. */
      description: 'String',
      /** First surveyed day (camelCase name). */
      dateDebut: 'DateTime',
      /** Last surveyed day (camelCase name). */
      dateFin: 'DateTime',
      /** Required; 2012-01-01 for SMS surveys. */
      debut_inscription: 'DateTime',
      /** Required; 2012-01-02 for SMS surveys. */
      fin_inscription: 'DateTime',
    },
    one: {
      horaire_periode: ['horaire_periode', 'horaire_periode_id'],
    },
  },
  /** Answer of a parent to a survey. */
  horaire_sondage_reponse: {
    fields: {
      id: 'Int32',
      horaire_sondage_id: 'Int32',
      date_reponse: 'DateTime',
      /** The child. */
      personne_id: 'String',
      /** The answering parent. */
      parent_id: 'String',
      /** At most 255 characters. */
      note: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Schedule or attendance code. */
  horairecode: {
    fields: {
      /** 240 A absent, 242 holiday, 243 M sick, 244 P presence, 245 R replacement, 246 V holidays, 967 C presence confirmed; letter B bus (school). */
      id: 'Int32',
      /** Letter; system: P present, R replacement, A absent, M sick, V holidays, B bus, C presence confirmed by a parent, F, E. */
      code: 'String',
      description: 'String',
      /** What it is for: `typeCode`. */
      type: 'Int32',
      /** ARGB text #FFrrggbb. */
      color: 'String',
      /** ARGB text. */
      font_color: 'String',
      /** 1: absence needs a replacement; 1 an absence with this code needs a replacement. */
      remplace: 'Int32',
      /** Replacement availability. */
      dispo: 'Int32',
      /** 1 presence code; 0, 1. */
      defaut_presence: 'Int32',
      /** Allowed in timesheets. */
      transfert_ft: 'Boolean',
      /** Timesheet code it maps to. */
      horairecode_ft_id: 'Int32',
      /** -1 system rows; -1 system code. */
      bc_id: 'Int32',
      /** Task code of the employee punch clock; 1 task. */
      tache_presence: 'Int32',
    },
  },
  /** Employee proposed for an unstaffed schedule. */
  liste_rappel: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** Accumulated hours. */
      cumul_heure: 'Double',
      qualifie: 'Boolean',
      /** Seniority, shown as sent. */
      anciennete: 'Double',
      statut_emploi_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
    many: {
      liste_rappel_detail: ['liste_rappel_detail', 'liste_rappel_id'],
    },
  },
  /** Reason line of a proposed employee. */
  liste_rappel_detail: {
    fields: {
      id: 'Int32',
      liste_rappel_id: 'Int32',
      description: 'String',
      remplacement_possible: 'Boolean',
    },
  },
  /** The client's single row of schedule and timesheet settings. */
  liste_rappel_param: {
    fields: {
      id: 'Int32',
      /** Default code of new schedule rows. */
      horairecode_default_id: 'Int32',
      /** Weeks per pay period; 1 one-week pay periods, any other value two weeks. */
      pay_week: 'Int32',
      /** First day of a pay cycle. */
      date_debut_cycle_paie: 'DateTime',
      /** 0 "Standard" (management screen), 1 "Simplifiée" (timesheet by lines). */
      type_ft_employe: 'Int32',
      ft_import_horaire: 'Int32',
      /** Only time of day counts. */
      presence_delai: 'DateTime',
      bc_id: 'Int32',
    },
    one: {
      horairecode: ['horairecode', 'horairecode_default_id'],
    },
  },
  log_horaire: {
    fields: {
      id: 'Int32',
    },
  },
  remplacement: {
    fields: {
      id: 'Int32',
    },
  },
  /** Employment status. */
  statut_emploi: {
    fields: {
      id: 'Int32',
      description: 'String',
      /** Place in the recall order. */
      ordre_liste_rappel: 'Int32',
    },
  },
});
