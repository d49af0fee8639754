import { family } from './model.ts';

/** Home-daycare supervision: visits, reports, regulations, follow-ups. */
export const visites = family({
  /** Report list: summary row per home daycare or installation. */
  C_rapport_visite_liste: {
    fields: {
      /** Temporary key from the client's generator offline. */
      id: 'Int32',
      mf_id: 'String',
      installation_id: 'Int32',
      /** Latest non-archived report. */
      date: 'DateTime',
      /** Non-archived reports. */
      compte: 'Int32',
      /** Reports whose PDF is missing. */
      rebuild: 'Int32',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
      installation: ['installation', 'installation_id'],
    },
  },
  /** Report template. */
  rapport_visite: {
    fields: {
      id: 'Int32',
      /** The report's name. */
      description: 'String',
    },
    many: {
      rapport_visite_categorie: ['rapport_visite_categorie', 'rapport_visite_id'],
      rapport_visite_detail: ['rapport_visite_detail', 'rapport_visite_id'],
    },
  },
  /** Category of a template. */
  rapport_visite_categorie: {
    lastHolds: ['ordre'],
    fields: {
      id: 'Int32',
      rapport_visite_id: 'Int32',
      ordre: 'Int32',
      /** Title. */
      description: 'String',
    },
  },
  /** Personalised answer list. */
  rapport_visite_choix: {
    fields: {
      id: 'Int32',
      /** Its name, at most 50 characters. */
      description: 'String',
    },
    many: {
      rapport_visite_reponse: ['rapport_visite_reponse', 'rapport_visite_choix_id'],
    },
  },
  /** Question of a template. */
  rapport_visite_detail: {
    lastHolds: ['ordre'],
    fields: {
      id: 'Int32',
      rapport_visite_id: 'Int32',
      rapport_visite_categorie_id: 'Int32',
      rapport_visite_choix_id: 'Int32',
      /** At most 45 characters. */
      code: 'String',
      /** Question text, 1 to 250 characters. */
      description: 'String',
      /** Place in its category. */
      ordre: 'Int32',
      /** Answer type; 0 Texte, 1 OK-NOTE-SUIVI-N/A, 2 Oui-Non, 3 Date, 4 Nombre, 5 CO-NCO-RE-N/A, 7 Oui-Non-N/A, 8 Choix de réponses. */
      type: 'Int32',
      /** 1: the answer carries a note; 0, 1. */
      include_note: 'Int32',
    },
    one: {
      rapport_visite_categorie: ['rapport_visite_categorie', 'rapport_visite_categorie_id'],
      rapport_visite_choix: ['rapport_visite_choix', 'rapport_visite_choix_id'],
    },
  },
  /** Answer of a personalised list. */
  rapport_visite_reponse: {
    fields: {
      id: 'Int32',
      rapport_visite_choix_id: 'Int32',
      /** At most 255 characters. */
      reponse: 'String',
    },
  },
  /** One filled-in report. */
  rapport_visite_resultat: {
    // Of two who have it signed, the second is told so: nobody chooses between signatures.
    lastHolds: ['signature', 'signature2', 'date_visite'],
    files: ['signature', 'signature2'],
    fields: {
      /** Home daycare id + milliseconds, or installation id plus milliseconds. */
      id: 'String',
      /** Template. */
      rapport_visite_id: 'Int32',
      /** Author. */
      personne_id: 'String',
      /** Creation, local date and time. */
      date_rapport: 'DateTime',
      /** Template's description at creation. */
      rapport_description: 'String',
      /** 0 or absent active, 1 archived. */
      archived: 'Int32',
      /** Owner of a visit report. */
      mf_id: 'String',
      /** Owner of an inspection. */
      installation_id: 'Int32',
      /** Image data URL, or {NO_SIGNATURE}; data URL, {NO_SIGNATURE} when completed without signature, empty while in progress. */
      signature: 'String',
      /** Author's signature image. */
      signature2: 'String',
      /** Completion; written as ISO text with UTC offset. */
      date_visite: 'DateTime',
      /** Generated PDF in documents. */
      document_id: 'String',
    },
    one: {
      rapport_visite: ['rapport_visite', 'rapport_visite_id'],
      milieu_familial: ['milieu_familial', 'mf_id'],
      installation: ['installation', 'installation_id'],
      personne: ['personne', 'personne_id'],
    },
    many: {
      rapport_visite_resultat_detail: ['rapport_visite_resultat_detail', 'rapport_visite_resultat_id'],
      rapport_visite_resultat_signature: ['rapport_visite_resultat_signature', 'rapport_visite_resultat_id'],
    },
  },
  /** One answer of a report, copying its question. */
  rapport_visite_resultat_detail: {
    fields: {
      /** Temporary key until saved. */
      id: 'Int32',
      rapport_visite_resultat_id: 'String',
      /** The question. */
      rapport_visite_detail_id: 'Int32',
      categorie_ordre: 'Int32',
      categorie_description: 'String',
      detail_code: 'String',
      detail_description: 'String',
      detail_ordre: 'Int32',
      /** As rapport_visite_detail.type. */
      detail_type: 'Int32',
      detail_include_note: 'Int32',
      /** Answer as text; "Non" for new type-2 rows; type 1: empty, Ok, Note, Suivi, N/A; 2: Non (new row), true, false; 3: YYYY-MM-DD; 5: empty, Conforme, Non-Conforme, RE, N/A; 7: empty, Oui, Non, N/A; 8: empty or a reponse. */
      text_value: 'String',
      note: 'String',
    },
    one: {
      rapport_visite_resultat: ['rapport_visite_resultat', 'rapport_visite_resultat_id'],
      rapport_visite_detail: ['rapport_visite_detail', 'rapport_visite_detail_id'],
    },
  },
  /** Stored signature of a report. */
  rapport_visite_resultat_signature: {
    files: ['signature'],
    fields: {
      id: 'Int32',
      rapport_visite_resultat_id: 'String',
      /** Image data URL. */
      signature: 'String',
      /** 1 home daycare, 2 author. */
      type: 'Int32',
    },
    one: {
      rapport_visite_resultat: ['rapport_visite_resultat', 'rapport_visite_resultat_id'],
    },
  },
  /** Regulation. */
  reglement: {
    fields: {
      id: 'Int32',
      /** Short label. */
      code: 'String',
      description: 'String',
    },
  },
  /** Chapter of a regulation. */
  reglement_chapitre: {
    fields: {
      id: 'Int32',
      reglement_id: 'Int32',
      code: 'String',
    },
    one: {
      reglement: ['reglement', 'reglement_id'],
    },
  },
  /** Article of a section. */
  reglement_detail: {
    fields: {
      id: 'Int32',
      reglement_section_id: 'Int32',
      /** The article's text. */
      description: 'String',
      code: 'String',
    },
    one: {
      reglement_section: ['reglement_section', 'reglement_section_id'],
    },
  },
  /** Section of a chapter. */
  reglement_section: {
    fields: {
      id: 'Int32',
      reglement_chapitre_id: 'Int32',
      code: 'String',
    },
    one: {
      reglement_chapitre: ['reglement_chapitre', 'reglement_chapitre_id'],
    },
  },
  /** Follow-up definition. */
  suivi: {
    fields: {
      id: 'Int32',
      titre: 'String',
      /** 230 notices, supports, personalised follow-ups; 199 training. */
      suivi_type: 'Int32',
      /** Compared as text; with 230: 12 Avis, 2 Soutiens, 0 Suivis personnalisés; with 199: 1 training reference. */
      sub_type: 'Int32',
      /** 0 to 999. */
      unite_rappel: 'Int32',
      /** Unit: `uniteRappel`. */
      frequence_rappel: 'Int32',
    },
  },
  /** Follow-up event of a home daycare. */
  suivi_date: {
    fields: {
      id: 'Int32',
      suivi_id: 'Int32',
      mf_id: 'String',
      personne_id: 'String',
      /** Parent event. */
      parent_id: 'Int32',
      /** Text beginning YYYYMMDD. */
      date: 'String',
      /** Text beginning YYYYMMDD. */
      date_reelle: 'String',
      /** Status code; 0 Non-reçu, 1 Reçu, 2 Conforme, 3 Correction à effectuer, 4 En attente de correction, 5 Contravention envoyée, 6 Suspendue, 7 Lettre 150 jours, 8 Lettre 120 jours, 9 Renouvelée, 10 Non-conforme, 11 En cours, 12 Mandat-poste, 13 Chèque, 14 Carte de crédit, 15 Dépôt bancaire, 16 Comptant, 17 Chèque encaissé, 18 Complété, 19 Internet, 20 À facturer, 21 Facture envoyée, 22 Payé, 23 Suspendu, 24 Annulé, 25 Dossier incomplet. */
      traiter: 'Int32',
      note: 'String',
      /** "1" groups, "0" activities of training rows; training rows: 1 group, 0 activity (texts). */
      note2: 'String',
      /** Id of the group of an activity. */
      note3: 'String',
      /** Hours of training. */
      value: 'String',
      /** Group: paid; activity: Dév. de l'enfant. */
      type1: 'Int32',
      /** Activity: Rôle de la RSG. */
      type2: 'Int32',
      /** Activity: Santé, sécurité et alimentation. */
      type3: 'Int32',
    },
    one: {
      suivi: ['suivi', 'suivi_id'],
    },
  },
  /** Follow-up dates of one home daycare. */
  suivi_date_mf: {
    fields: {
      id: 'Int32',
      mf_id: 'String',
      assurance_date_reelle: 'DateTime',
      reconnaissance_date_reelle: 'DateTime',
      evacuation_date_reelle: 'DateTime',
    },
    one: {
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
  },
  /** Follow-up dates of a person of a home daycare. */
  suivi_date_personne: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      empechement_date_reelle: 'DateTime',
      secourisme_date_reelle: 'DateTime',
      dev_enfant_date: 'DateTime',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Follow-up dates of one provider. */
  suivi_date_rsg: {
    fields: {
      id: 'Int32',
      personne_id: 'String',
      empechement_date_reelle: 'DateTime',
      secourisme_date_reelle: 'DateTime',
      dev_enfant_date: 'DateTime',
      role_rsg_date: 'DateTime',
      prog_educ_date: 'DateTime',
      securite_date: 'DateTime',
      hygiene_date: 'DateTime',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Planned visit to a home daycare. */
  visitemf: {
    fields: {
      /** Planner's person id followed by milliseconds. */
      id: 'String',
      /** Who plans it. */
      personne_id: 'String',
      /** Home daycare chosen in the calendar. */
      rsg_id: 'String',
      mf_id: 'String',
      /** The day. */
      ladate: 'DateTime',
      /** The day after. */
      ladate_fin: 'DateTime',
      /** Empty: all-day visit. */
      debut: 'DateTime',
      fin: 'DateTime',
      note: 'String',
      /** 1 done, 0 not done. */
      statut: 'Int32',
      /** Key of domainevaleur. */
      type: 'Int32',
    },
    one: {
      domainevaleur: ['domainevaleur', 'type'],
      milieu_familial: ['milieu_familial', 'mf_id'],
    },
  },
});
