import { family } from './model.ts';

/** Children's files: health, documents, education. */
export const enfants = family({
  allergie: {
    fields: {
      id: 'Int32',
      /** Required on save. */
      description: 'String',
    },
  },
  /** Allergy of a person. */
  allergie_personne: {
    unique: ['personne_id', 'allergie_id'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** Required on save. */
      allergie_id: 'Int32',
      /** To allergie_severite. */
      severite_id: 'Int32',
      epipen: 'Boolean',
      note: 'String',
    },
    one: {
      allergie: ['allergie', 'allergie_id'],
      allergie_severite: ['allergie_severite', 'severite_id'],
      personne: ['personne', 'personne_id'],
    },
  },
  /** Severity of an allergy. */
  allergie_severite: {
    fields: {
      id: 'Int32',
      description: 'String',
    },
  },
  /** Child record of a person. */
  enfant: {
    key: ['personne_id'],
    fields: {
      /** The child's person; looked up as key. */
      personne_id: 'String',
      /** Set to 1 at creation. */
      id: 'Int32',
      /** Id of groupe_age. */
      groupe_age: 'Int32',
      /** 1/0. */
      heure_arrivee_manuel: 'Int32',
      /** HH:mm in steps of 15 minutes. */
      heure_arrivee_prevue: 'Time',
      /** Formatted text (HTML). */
      note: 'String',
      /** 0 preparation, 1 waiting for transfer, 2 transferred, 3 error. */
      csg_statut: 'Int32',
      /** 1/0. */
      nee_hors_quebec: 'Int32',
      /** NIREC number. */
      icsge_nirec: 'String',
      /** NECSG number. */
      icsge_necsg: 'String',
      /** File number in CSG, never edited. */
      id_csg: 'String',
      date_debut_mesure_trans: 'DateTime',
      date_fin_mesure_trans: 'DateTime',
      date_tranche_0_17: 'DateTime',
      date_tranche_18_19: 'DateTime',
      date_tranche_scolaire: 'DateTime',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Document of a child. */
  enfant_document: {
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      /** Shown as the signing date. */
      date: 'DateTime',
      /** Calendar year in which the school year begins for which it is made. */
      annee_scolaire: 'Int32',
      /** Document type, 0 to 7; 0 acceptance of the terms, 1 acetaminophen, 2 insect repellent, 3 sunscreen, 4 attendance sheet, 5 incident report, 6 photos and videos, 7 drug authorization. */
      enfant_document_type_id: 'Int32',
      /** 0 at creation. */
      poids: 'Double',
      /** Not set at creation. */
      parent_id: 'String',
      /** Base64 PNG or data address. */
      signature: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
    many: {
      enfant_document_fiche: ['enfant_document_fiche', 'enfant_document_id'],
      enfant_document_incident: ['enfant_document_incident', 'enfant_document_id'],
    },
  },
  /** Drug authorisation. */
  enfant_document_autorisation_medicament: {
    fields: {
      id: 'Int32',
      enfant_document_id: 'Int32',
      medicament_description: 'String',
      instructions: 'String',
      autorisation_debut: 'DateTime',
      autorisation_fin: 'DateTime',
      /** Runs until the child leaves. */
      autorisation_fin_frequentation: 'Boolean',
      revocated: 'Boolean',
      /** Parent signature, PNG base 64, data-URL header optional. */
      signature: 'String',
      signature_date: 'DateTime',
    },
    one: {
      enfant_document: ['enfant_document', 'enfant_document_id'],
    },
  },
  /** Form of a document (what is signed). */
  enfant_document_detail: {
    fields: {
      id: 'Int32',
      enfant_document_id: 'Int32',
      /** Copied from the activation at creation. */
      nom_autorise: 'String',
      /** Copied from the activation at creation. */
      element_autorise: 'String',
      /** Copied from the activation at creation. */
      duree_autorisation: 'String',
    },
    one: {
      enfant_document: ['enfant_document', 'enfant_document_id'],
    },
  },
  /** Attendance sheet of a period. */
  enfant_document_fiche: {
    fields: {
      id: 'Int32',
      enfant_document_id: 'Int32',
      /** Where the period was made; children may move on. */
      installation_id: 'Int32',
      date_debut: 'DateTime',
      date_fin: 'DateTime',
      date_signature: 'DateTime',
      /** Parent signature, PNG base 64, data-URL header optional. */
      signature: 'String',
    },
    one: {
      enfant_document: ['enfant_document', 'enfant_document_id'],
      installation: ['installation', 'installation_id'],
    },
  },
  /** Incident report. */
  enfant_document_incident: {
    fields: {
      id: 'Int32',
      enfant_document_id: 'Int32',
      /** Date and time of the incident. */
      date: 'DateTime',
      installation_id: 'Int32',
      /** Place, at most 50 characters. */
      lieu: 'String',
      /** At most 250 characters. */
      description_blessure: 'String',
      /** How the child was hurt, at most 250 characters. */
      comment: 'String',
      /** Witnesses, at most 250 characters. */
      temoins: 'String',
      /** Care given, at most 250 characters. */
      soins: 'String',
      /** Who wrote the report last, and signed it. */
      employe_id: 'String',
      /** Employee's signature, PNG as data URL. */
      signature_employe: 'String',
      /** Injury drawing, PNG as data URL. */
      image_emplacement: 'String',
      /** When the parent signed. */
      date_signature: 'DateTime',
      /** The parent's. */
      signature: 'String',
    },
    one: {
      enfant_document: ['enfant_document', 'enfant_document_id'],
    },
  },
  /** Weight or initials entry of a health protocol. */
  enfant_document_poids: {
    fields: {
      id: 'Int32',
      enfant_document_id: 'Int32',
      date: 'DateTime',
      parent_id: 'String',
      /** Kilograms. */
      poids: 'Double',
      poidsCalc: 'Double',
      /** Initials picture. */
      signature: 'String',
    },
    one: {
      enfant_document: ['enfant_document', 'enfant_document_id'],
    },
  },
  /** Document type of the client. */
  enfant_document_type: {
    fields: {
      /** Fixed ids 0 to 7; 0 acceptance of electronic signature terms, 1 acetaminophen protocol, 2 insect repellent protocol, 3 sunscreen protocol, 4 attendance sheet, 5 incident report, 7 drug authorisation. */
      id: 'Int32',
      /** Title shown for the type. */
      description: 'String',
      abreviation: 'String',
    },
    many: {
      enfant_document_type_defaut: ['enfant_document_type_defaut', 'enfant_document_type_id'],
    },
  },
  /** Activation of a document type for the client. */
  enfant_document_type_defaut: {
    fields: {
      id: 'Int32',
      enfant_document_type_id: 'Int32',
      /** The client's bureau_coord. */
      bc_id: 'Int32',
      /** Type 0: accepting user; 1-3: client's name. */
      nom_autorise: 'String',
      /** Type 0: acceptance time; 1-3: brand; 5: insurer's e-mail. */
      element_autorise: 'String',
      duree_autorisation: 'String',
    },
    one: {
      enfant_document_type: ['enfant_document_type', 'enfant_document_type_id'],
    },
  },
  /** Line of a child file's change history. */
  enfant_modif: {
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      date_modif: 'DateTime',
      /** Who made the change. */
      usager: 'String',
      /** French text of the change. */
      modifications: 'String',
    },
  },
  enfant_pedagogique: {
    fields: {
      id: 'Int32',
    },
  },
  /** Daily journal of a child. */
  journal: {
    lastHolds: ['responsable_id'],
    unique: ['personne_id', 'date_journal'],
    fields: {
      id: 'Int32',
      /** The child. */
      personne_id: 'String',
      /** Signed-in person, or the home daycare (client type RSG). */
      responsable_id: 'String',
      /** ISO 8601 with local offset. */
      date_journal: 'DateTime',
      /** 0 not sent, 1 sent to the parents. */
      fait: 'Int32',
      /** Five characters stored as references. */
      note: 'String',
      /** 1 to 4 stars, 0 or empty none. */
      activite_exterieur: 'Int32',
      /** 1 to 4 stars, 0 or empty none. */
      alimentation: 'Int32',
      /** 1 to 4 stars, 0 or empty none; all seven ratings: 1 to 4 stars, 0 or empty none. */
      humeur: 'Int32',
      /** 1 to 4 stars, 0 or empty none. */
      interaction: 'Int32',
      /** 1 to 4 stars, 0 or empty none. */
      participation: 'Int32',
      /** 1 to 4 stars, 0 or empty none. */
      selle: 'Int32',
      /** 1 to 4 stars, 0 or empty none. */
      sommeil: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  /** Drug, client's or system list. */
  medicament: {
    fields: {
      id: 'Int32',
      /** Required on save. */
      description: 'String',
      /** In the list that every client may copy from; empty on the client's own. */
      systeme: 'Boolean',
    },
  },
  /** Drug of a person. */
  medicament_personne: {
    unique: ['personne_id', 'medicament_id'],
    fields: {
      id: 'Int32',
      personne_id: 'String',
      /** Required on save. */
      medicament_id: 'Int32',
      note: 'String',
    },
    one: {
      medicament: ['medicament', 'medicament_id'],
    },
  },
  pedagogique: {
    fields: {
      id: 'Int32',
    },
  },
  place05_client: {
    fields: {
      id: 'Int32',
    },
  },
  place05_contact: {
    fields: {
      id: 'Int32',
    },
  },
  place05_enfant: {
    fields: {
      id: 'Int32',
    },
  },
  place05_status: {
    fields: {
      id: 'Int32',
    },
  },
});
