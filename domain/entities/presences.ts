import { family } from './model.ts';

/** Attendance: punches, day records, notices, ratios. */
export const presences = family({
  /** Server view: current attendance details. */
  C_current_presence_histo_detail: {
    fields: {
      id: 'Int32',
      /** Default ordering. */
      heure: 'DateTime',
    },
  },
  /** Health declaration of a person, 17 yes/no answers. */
  covid_questionnaire: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      bc_id: 'Int32',
      date: 'DateTime',
      /** Second person key, given by the caller. */
      personne_formulaire_id: 'String',
      symptome: 'Boolean',
      temperature: 'Boolean',
      attente_test: 'Boolean',
      test_positif: 'Boolean',
      lettre_sante_publique: 'Boolean',
      voyage: 'Boolean',
      medicament_temperature: 'Boolean',
      question_1: 'Boolean',
      question_2: 'Boolean',
      question_3: 'Boolean',
      question_4: 'Boolean',
      question_5: 'Boolean',
      question_6: 'Boolean',
      question_7: 'Boolean',
      question_8: 'Boolean',
      question_9: 'Boolean',
      question_10: 'Boolean',
    },
  },
  /** Question texts of the declaration. */
  covid_questionnaire_question: {
    fields: {
      /** Name of the answer field. */
      id: 'String',
    },
  },
  lieu: {
    fields: {
      id: 'Int32',
    },
  },
  /** A parent's arrival or departure announcement. */
  presence_arrivee_depart: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      bc_id: 'Int32',
      /** 1 new, 2 handled, 3 cleared. */
      presence_arrivee_depart_status_id: 'Int32',
      /** 6 Prêt - Arrivée, 7 Prêt - Départ, 100 Hophop - Parent en route, below 6 parents' own notices. */
      presence_arrivee_depart_action_id: 'Int32',
      note: 'String',
      date_status: 'DateTime',
      date: 'DateTime',
    },
    one: {
      personne: ['personne', 'personne_id'],
      presence_arrivee_depart_status: ['presence_arrivee_depart_status', 'presence_arrivee_depart_status_id'],
      presence_arrivee_depart_action: ['presence_arrivee_depart_action', 'presence_arrivee_depart_action_id'],
    },
  },
  /** Actions of announcements. */
  presence_arrivee_depart_action: {
    fields: {
      id: 'Int32',
      /** Notification code, Arrivée, Notification arrivée, Prêt - Arrivée (6), Notification départ, Départ, Prêt - Départ (7), Hophop - Parent en route (100), Hophop - En préparation, Hophop - Prêt, Hophop - Départ. */
      name: 'String',
    },
  },
  presence_arrivee_depart_installation: {
    fields: {
      id: 'Int32',
    },
  },
  presence_arrivee_depart_notification: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      presence_arrivee_depart_id: 'Int32',
      /** The user. */
      personne_id: 'String',
      date_read: 'DateTime',
    },
  },
  /** Statuses of announcements. */
  presence_arrivee_depart_status: {
    fields: {
      /** 1 new, 2 handled, 3 cleared. */
      id: 'Int32',
      /** "new" (1), "done" (2). */
      name: 'String',
    },
  },
  presence_cache_local: {
    fields: {
      id: 'Int32',
    },
  },
  presence_csg: {
    fields: {
      id: 'Int32',
    },
  },
  /** An arrival punch. */
  presence_debuts: {
    lastHolds: true,
    fields: {
      /** Temporary negative until saved; given for punches received live. */
      id: 'Int32',
      personne_id: 'String',
      /** The day, local midnight. */
      date: 'DateTime',
      /** Arrival date and time. */
      debut: 'DateTime',
      bc_id: 'Int32',
      installation_id: 'Int32',
      /** Period of the day, school edition. */
      service_id: 'Int32',
      /** Badge, filled only by boards. */
      puce_id: 'Int32',
      /** The tap that has made the row, the same on all of its rows. Back-ends may not keep it. */
      geste: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
    single: {
      presence_debuts_reader_info: ['presence_debuts_reader_info', 'id'],
    },
  },
  /** What the board recorded about an arrival punch. */
  presence_debuts_reader_info: {
    lastHolds: true,
    fields: {
      /** Probably the punch's key. */
      id: 'Int32',
      /** The board estimated the arrival time. */
      estimated_debut: 'Boolean',
    },
    one: {
      presence_debuts: ['presence_debuts', 'id'],
    },
  },
  /** Who picked a child up. */
  presence_depart_personne: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      bc_id: 'Int32',
      /** The child. */
      personne_id: 'String',
      service_id: 'Int32',
      /** Group of the child. */
      mf_id: 'String',
      /** The person who picks up. */
      personne_pickup_id: 'String',
      /** Relation code; 0 someone outside the file; -119 Mère biologique, -107 Père, -108 Tuteur, -109 Soeur, -110 Frère, -111 Grand-mère, -112 Grand-père, -113 Tante, -114 Oncle, -115 Cousine, -116 Cousin, -117 Autre, -101 Fille, -103 Conjoint, -118 Tutrice, -106 Mère, -120 Belle-mère, -121 Beau-père, -102 Fils, -1 Enfant, 1 Parent, other Autre. */
      personne_pickup_type_id: 'Int32',
      /** Typed name of someone else. */
      personne_autre: 'String',
      pickup_time: 'DateTime',
      /** At most 500 characters. */
      note: 'String',
      /** The tap that has made the row, the same on all of its rows. Back-ends may not keep it. */
      geste: 'String',
    },
  },
  /** Required-educators setting of an installation. */
  presence_educatrice_requise: {
    fields: {
      id: 'Int32',
      installation_id: 'Int32',
      /** Minutes; 5 or 15. */
      interval: 'Int32',
      /** Saturday and Sunday included. */
      weekend: 'Boolean',
    },
    many: {
      presence_educatrice_requise_day: ['presence_educatrice_requise_day', 'presence_educatrice_requise_id'],
    },
  },
  presence_educatrice_requise_day: {
    fields: {
      id: 'Int32',
      /** Parent setting. */
      presence_educatrice_requise_id: 'Int32',
      /** 0 Sunday, 1 Monday to 5 Friday, 6 Saturday. */
      day: 'Int32',
    },
    one: {
      presence_educatrice_requise: ['presence_educatrice_requise', 'presence_educatrice_requise_id'],
    },
    many: {
      presence_educatrice_requise_heure: [
        'presence_educatrice_requise_heure',
        'presence_educatrice_requise_day_id',
      ],
    },
  },
  presence_educatrice_requise_heure: {
    fields: {
      id: 'Int32',
      /** Parent day. */
      presence_educatrice_requise_day_id: 'Int32',
      heure: 'Time',
      /** Number of educators. */
      educatrice_requise: 'Int32',
    },
    one: {
      presence_educatrice_requise_day: [
        'presence_educatrice_requise_day',
        'presence_educatrice_requise_day_id',
      ],
    },
  },
  /** A departure punch. */
  presence_fins: {
    lastHolds: true,
    fields: {
      /** Temporary negative until saved. */
      id: 'Int32',
      personne_id: 'String',
      /** The day, local midnight. */
      date: 'DateTime',
      /** Departure date and time. */
      fin: 'DateTime',
      bc_id: 'Int32',
      installation_id: 'Int32',
      /** School period; empty for the whole day. */
      service_id: 'Int32',
      /** Badge, filled only by boards. */
      puce_id: 'Int32',
      /** The tap that has made the row, the same on all of its rows. Back-ends may not keep it. */
      geste: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
    single: {
      presence_fins_reader_info: ['presence_fins_reader_info', 'id'],
    },
  },
  /** What the board recorded about a departure punch. */
  presence_fins_reader_info: {
    lastHolds: true,
    fields: {
      /** Probably the punch's key. */
      id: 'Int32',
      /** The board estimated the departure time. */
      estimated_fin: 'Boolean',
    },
    one: {
      presence_fins: ['presence_fins', 'id'],
    },
  },
  /** One person's attendance record or day code. */
  presence_histo: {
    lastHolds: ['date_load', 'imported'],
    fields: {
      /** Temporary key k becomes -1000000+abs(k). */
      id: 'Int32',
      personne_id: 'String',
      bc_id: 'Int32',
      /** Group. */
      mf_id: 'String',
      installation_id: 'Int32',
      /** School period; empty for the whole day. */
      service_id: 'Int32',
      /** Arrival; its local date is the row's day. */
      start_time: 'DateTime',
      /** Empty while the child is present. */
      end_time: 'DateTime',
      /** 0 presence, 2 absence or any day code made on the screen. */
      statut: 'Int32',
      /** Default 240; 240 absence, 242 public holiday, 243 sickness, 244 presence, 245 replacement, 246 vacation. */
      horairecode_id: 'Int32',
      /** Schedule row of a day code. */
      horaire_id: 'Int32',
      /** Set at creation. */
      date_load: 'DateTime',
      /** 0 not yet exported; 0 or empty not exported, 1 export requested or running, 2 exported, 5 changed after its export. */
      imported: 'Int32',
      /** Installation of the badge reader that made it. */
      installation_puce_id: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      horaire: ['horaire', 'horaire_id'],
      horairecode: ['horairecode', 'horairecode_id'],
      installation: ['installation', 'installation_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
  },
  /** Move of a present child to a group or place. */
  presence_lieu: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      bc_id: 'Int32',
      /** Group moved to. */
      mf_id: 'String',
      /** Place moved to (type lieu). */
      lieu_id: 'Int32',
      service_id: 'Int32',
      /** The day. */
      date: 'DateTime',
      /** Time of the move. */
      debut: 'DateTime',
    },
  },
  /** Attendance change log line. */
  presence_modif: {
    fields: {
      id: 'Int32',
      bc_id: 'Int32',
      personne_id: 'String',
      /** When the change was made. */
      date_modif: 'DateTime',
      /** Who made it. */
      usager: 'String',
      /** The time that was changed. */
      heure: 'DateTime',
      presence_modif_type_id: 'Int32',
    },
    one: {
      presence_modif_type: ['presence_modif_type', 'presence_modif_type_id'],
    },
  },
  /** Kinds of attendance changes. */
  presence_modif_type: {
    fields: {
      id: 'Int32',
      description: 'String',
    },
  },
  presence_refresh_message: {
    fields: {
      id: 'Int32',
    },
  },
  presence_refresh_message_type: {
    fields: {
      id: 'Int32',
    },
  },
});
