import { optionsInitiales } from '../rules/optionsUsager.ts';
import { everyDay, family } from './model.ts';

/** The client, its sites, groups and switches. */
export const installations = family({
  /** The client's feature switches, first row used. */
  bc_switch: {
    fields: {
      /** Key. */
      id: 'Int32',
      /** Ask who picked the child up. */
      show_pickup: 'Boolean',
      /** Child identity editable. */
      modif_enfant: 'Int32',
      /** Contacts editable. */
      modif_contact: 'Int32',
      /** 1 former contact system. */
      old_contact_system: 'Int32',
      /** Link to the desktop host's timesheets. */
      show_bureau_ft: 'Int32',
      /** SMS to parents on absence. */
      absence_sms_remplacement: 'Int32',
      /** Previous option offered at all. */
      remplacement_sms_horaire: 'Int32',
      is_presence_history_activated: 'Int32',
    },
  },
  /** The client's own record, first row used. */
  bureau_coord: {
    fields: {
      id: 'Int32',
      /** Name of the client organisation. */
      nom: 'String',
      /** 3 school service. */
      type: 'Int32',
      /** 1: attendance in editable mode; 1 punch mode, else status mode. */
      presence_allow_edit: 'Int32',
      /** Identifier towards the synchronisation server. */
      public_key: 'String',
      adresse: 'String',
      code_postal: 'String',
      ville: 'String',
      /** Area code. */
      indicatif1: 'String',
      tel1part1: 'String',
      tel1part2: 'String',
    },
  },
  /** One option value of the client; registered in both services. */
  client_option: {
    fields: {
      /** Which option; 68 one-time code required for administrators, 69 for educators, 70 for contacts. */
      option_id: 'Int32',
      /** "true" or "false". */
      value: 'String',
      client_id: 'Int32',
      id: 'Int32',
    },
  },
  dashboard_update: {
    fields: {
      id: 'Int32',
    },
  },
  /** Coded value with colour (visit types). */
  domainevaleur: {
    fields: {
      id: 'Int32',
      description: 'String',
      /** #rrggbb or #FFrrggbb. */
      color: 'String',
    },
  },
  /** Age group. */
  groupe_age: {
    fields: {
      id: 'Int32',
      /** Required on save. */
      description: 'String',
      /** 0 to 999, required on save. */
      age_min: 'Int32',
      /** 0 to 999, required on save. */
      age_max: 'Int32',
      /** 0 to 999, required on save. */
      ratio: 'Int32',
    },
  },
  /** Opening hours of a home daycare. */
  heure_ouverture: {
    fields: {
      id: 'Int32',
      mf_id: 'String',
      ...everyDay('{jour}_debut', 'Time'),
      ...everyDay('{jour}_fin', 'Time'),
    },
  },
  /** One site of the client. */
  installation: {
    lastHolds: ['meteo_id'],
    fields: {
      id: 'Int32',
      /** Required on save. */
      nom: 'String',
      /** 208 active, 220 archived. */
      statut: 'Int32',
      /** Offline selection keeps 0 only; 0 offered for inspections. */
      type: 'Int32',
      note: 'String',
      /** 0 to 999. */
      place_total: 'Int32',
      /** 0 to 999. */
      place_poupon: 'Int32',
      license: 'String',
      adresse: 'String',
      /** From the user's list of installations. */
      ville: 'String',
      code_postal: 'String',
      telephone1: 'String',
      fax: 'String',
      heure_ouverture: 'Time',
      heure_fermeture: 'Time',
      ...everyDay('debut_{jour}', 'Time'),
      ...everyDay('fin_{jour}', 'Time'),
      collation_am: 'Time',
      collation_pm: 'Time',
      heure_diner: 'Time',
      heure_souper: 'Time',
      /** City in weather_mm_current. */
      meteo_id: 'Int32',
      heure_debut_envoi_absence_sms_remplacement: 'Time',
      heure_fin_envoi_absence_sms_remplacement: 'Time',
      bc_id: 'Int32',
      /** From the user's list of installations. */
      weekend: 'Boolean',
      no_division: 'String',
      no_installation: 'String',
      /** Access code to CSG, shown masked. */
      code_acces_csg: 'String',
    },
  },
  /** A group or a home daycare. */
  milieu_familial: {
    lastHolds: ['date_modif', 'check_histo'],
    fields: {
      /** GUID text made on the device for new groups; new GUID text made on the device. */
      id: 'String',
      /** Required on save. */
      nom: 'String',
      /** 208 active, 209 inactive, 220 archived. */
      statut: 'Int32',
      /** Set at creation. */
      date_modif: 'DateTime',
      /** Set at creation. */
      check_histo: 'DateTime',
      /** Agent in charge. */
      agente_ped_id: 'String',
      /** Agent in charge. */
      agente_conf_id: 'String',
      place_total: 'Int32',
      date_reconnaissance: 'DateTime',
      note: 'String',
      /** Coordinating office. */
      bc_id: 'Int32',
      adresse: 'String',
      ville: 'String',
      code_postal: 'String',
      place_total_soir: 'Int32',
      place_total_nuit: 'Int32',
      /** 1, 0. */
      arme_feu: 'Int32',
      /** 1, 0. */
      certificat_enr_arme: 'Int32',
    },
    many: {
      heure_ouverture: ['heure_ouverture', 'mf_id'],
      personne: ['personne', 'mf_id'],
      personne_mf: ['personne_mf', 'mf_id'],
      rapport_visite_resultat: ['rapport_visite_resultat', 'mf_id'],
    },
    single: {
      suivi_date_mf: ['suivi_date_mf', 'mf_id'],
    },
  },
  /** Offline settings, first row used. */
  offline_param: {
    fields: {
      id: 'Int32',
    },
    many: {
      offline_param_mf: ['offline_param_mf', 'offline_param_id'],
      offline_param_installation: ['offline_param_installation', 'offline_param_id'],
    },
  },
  /** One installation in the offline settings. */
  offline_param_installation: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      offline_param_id: 'Int32',
      installation_id: 'Int32',
      copy_local: 'Boolean',
    },
    one: {
      installation: ['installation', 'installation_id'],
    },
  },
  /** One home daycare in the offline settings. */
  offline_param_mf: {
    lastHolds: true,
    fields: {
      id: 'Int32',
      offline_param_id: 'Int32',
      mf_id: 'String',
      /** Next planned visit. */
      prochaine_visite: 'DateTime',
      copy_local: 'Boolean',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
  },
  /** Class registered for the TV service. */
  options: {
    fields: {
      id: 'Int32',
    },
  },
  /** Application parameter, name and value. */
  parameter: {
    fields: {
      /** OtpAdmin, OtpEmploye, OtpContact: one-time-code policies. */
      name: 'String',
      /** None, mandatory, or anything else (offered). */
      value: 'String',
      id: 'Int32',
    },
  },
  pays: {
    fields: {
      id: 'Int32',
    },
  },
  province: {
    fields: {
      id: 'Int32',
    },
  },
  service: {
    fields: {
      id: 'Int32',
      /** Required on save. */
      description: 'String',
      /** School edition. */
      heure_debut: 'Time',
      /** School edition. */
      heure_fin: 'Time',
      /** Automatic departure, school edition. */
      depart_auto: 'Boolean',
      /** "PED" counts as the last period of the day. */
      import_key: 'String',
      /** Day range, shown as stored. */
      plage: 'String',
    },
  },
  /** The user's dashboard record, first row used. */
  user_dashboard: {
    fields: {
      id: 'Int32',
    },
  },
  /** Display and behaviour settings, one row per user. */
  user_option: {
    lastHolds: true,
    unique: ['id'],
    begins: optionsInitiales,
    fields: {
      /** The person's key. */
      id: 'String',
      /** Group id, "All" or "AllAlpha"; a group id, "All" or "AllAlpha". */
      presence_groupe_id: 'String',
      /** Cards as photos or text; "photos", else text list. */
      presence_type_affichage: 'String',
      /** Name order; NOM_PRENOM last name first, any other value first name first. */
      presence_affichage_nom: 'String',
      presence_absent_a_la_fin: 'Int32',
      /** Frame in the person's colour; 1 coloured photo frames. */
      presence_cadre_couleur: 'Int32',
      /** A tap records the arrival at once; 1 simple, 0 with code choice. */
      presence_click_simple: 'Int32',
      /** A tap records the departure at once; 1 simple, 0 with confirmation. */
      depart_click_simple: 'Int32',
      /** Moves between groups are offered. */
      presence_deplacement: 'Int32',
      /** School: ask for the period at opening. */
      presence_ask_service: 'Int32',
      /** 0 only expected children, 1 all (inverted box); 0 only expected children, 1 all. */
      presence_show_personne_no_contract: 'Int32',
      /** Where a child's installation is taken from; 0 installation of the file, 1 installation of the badge. */
      presence_dossier_puce: 'Int32',
      /** 0 age group of the file, 1 age of the child. */
      presence_groupe_age: 'Int32',
      /** Slot length; 5 or 15. */
      presence_minute: 'Int32',
      /** 0 previous slot, 1 next slot. */
      presence_debut_rounding: 'Int32',
      /** 0 next slot, 1 previous slot. */
      presence_fin_rounding: 'Int32',
    },
    one: {
      personne: ['personne', 'id'],
    },
  },
  weather_current: {
    fields: {
      id: 'Int32',
    },
  },
  /** Current weather per city. */
  weather_mm_current: {
    fields: {
      id: 'Int32',
      /** French name of the city. */
      nameFr: 'String',
    },
  },
});
