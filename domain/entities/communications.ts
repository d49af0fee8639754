import { family } from './model.ts';

/** Messages, e-mails, alerts and forms. */
export const communications = family({
  /** One recipient of an e-mail. */
  destinataire: {
    fields: {
      id: 'Int32',
      email_id: 'Int32',
      /** "-1" for an address typed by hand. */
      personne_id: 'String',
      nom: 'String',
      courriel: 'String',
      /** -1 error, 0 under way, 1 sent, 2 read. */
      statut: 'Int32',
      date: 'DateTime',
      date_lecture: 'DateTime',
      erreur: 'String',
      /** HTML, as it was sent to this recipient. */
      message: 'String',
    },
    one: {
      email: ['email', 'email_id'],
    },
  },
  /** Stored document or photo of a person. */
  documents: {
    // The last picture of somebody is the one to show: nobody chooses between two of them by their letters.
    lastHolds: ['file', 'type', 'date'],
    files: ['file'],
    fields: {
      /** GUID text made on the device. */
      id: 'String',
      /** Text "-1" on the client's logo. */
      personne_id: 'String',
      /** 1 photo, -1000 backup of local changes, -300 client's logo; uploads use -100. */
      categorie_id: 'Int32',
      /** Format of the content; JPG, PNG, TXT (absent counts as PNG). */
      type: 'String',
      /** Content in Base64 without data-URL prefix. */
      file: 'String',
      file_name: 'String',
      /** "Photo"; Photo, Sauvegarde, Logo. */
      description: 'String',
      date: 'DateTime',
      /** Who made the document. */
      usager_id: 'String',
      /** -1 on photos. */
      bc_id: 'Int32',
      /** -1 on all rows made here; -1 none. */
      mf_id: 'String',
    },
    one: {
      personne: ['personne', 'personne_id'],
    },
  },
  email: {
    fields: {
      id: 'Int32',
      /** Who writes it. */
      usager_id: 'String',
      sujet: 'String',
      /** To whom answers go. */
      repondre_a: 'String',
      /** HTML. */
      message: 'String',
      /** When it leaves. */
      date: 'DateTime',
      /** 0 draft, 1 sent or planned, 2 in the trash. */
      statut: 'Int32',
    },
  },
  /** A text to begin an e-mail with. */
  email_modele: {
    fields: {
      id: 'Int32',
      description: 'String',
      /** HTML with {Prenom}, {Nom} and {Signature}. */
      modele: 'String',
    },
  },
  email_document: {
    fields: {
      id: 'Int32',
    },
  },
  formulaire_auth: {
    fields: {
      id: 'Int32',
    },
  },
  /** A named list of contacts, to write to the same people again. */
  groupe_contact: {
    fields: {
      id: 'Int32',
      nom: 'String',
    },
  },
  groupe_contact_membre: {
    fields: {
      id: 'Int32',
      groupe_contact_id: 'Int32',
      nom: 'String',
      email: 'String',
      note: 'String',
      /** "-1" for an address typed by hand. */
      personne_id: 'String',
    },
    one: {
      groupe_contact: ['groupe_contact', 'groupe_contact_id'],
    },
  },
  link_expiration_type: {
    fields: {
      id: 'Int32',
    },
  },
  /** A sent message. */
  message: {
    fields: {
      id: 'Int32',
    },
  },
  /** One recipient of one sent message. */
  message_destinataire: {
    fields: {
      id: 'Int32',
      date_sent: 'DateTime',
      message_id: 'Int32',
      personne_id: 'String',
      /** The phone number of an SMS. */
      to: 'String',
      /** The text as it was sent. */
      body_final: 'String',
      date_answered: 'DateTime',
      answer: 'String',
    },
    one: {
      message: ['message', 'message_id'],
      personne: ['personne', 'personne_id'],
    },
  },
  mobile_log: {
    fields: {
      id: 'Int32',
    },
  },
  /** Alert catalogue. */
  rappel: {
    fields: {
      /** 5 confirm absences, 7 SMS answers, 10 place offers, 18 child badge forgotten, 19 employee badge forgotten, 21 COVID-19 declaration. */
      id: 'Int32',
      /** Shown as rappel_description. */
      description: 'String',
      /** 0 Courriel, 1 SMS, 5 Rapport. */
      send_type: 'Int32',
      /** 1 users and employees, 2 users, 3 parents. */
      type: 'Int32',
      sujet: 'String',
      /** HTML, copied into template. */
      message: 'String',
      /** HTML, copied into template2. */
      message2: 'String',
      /** Finds the follow-up row. */
      suivi_type: 'Int32',
      sub_type: 'Int32',
    },
  },
  /** The client's setting of one alert. */
  rappel_bc: {
    key: ['rappel_id'],
    fields: {
      rappel_id: 'Int32',
      /** 1 or 2: offered to users; 0 Aucun, 1 Utilisateur et employé, 2 Utilisateur, 3 Employé (or Parent). */
      statut: 'Int32',
      /** Required on save. */
      sujet: 'String',
      rappel_description: 'String',
      delai: 'Int32',
      /** HTML to employees or parents. */
      template: 'String',
      /** HTML to users. */
      template2: 'String',
      send_type: 'Int32',
      /** Unit: `uniteRappel`. */
      frequence_rappel: 'Int32',
      /** Count; 1 on a new row. */
      unite_rappel: 'Int32',
      /** Count 0 to 10. */
      unite_rappel_suivi: 'Int32',
      /** Unit. */
      frequence_rappel_suivi: 'Int32',
    },
    one: {
      rappel: ['rappel', 'rappel_id'],
    },
  },
  /** A person's subscription to an alert. */
  rappel_personne: {
    key: ['rappel_id', 'personne_id', 'key_value'],
    fields: {
      rappel_id: 'Int32',
      personne_id: 'String',
      /** "PARAM" on rows made here; PARAM. */
      key_value: 'String',
    },
    one: {
      rappel: ['rappel', 'rappel_id'],
    },
  },
  rappel_suivi_user: {
    fields: {
      id: 'Int32',
    },
  },
  trace_server_call: {
    fields: {
      id: 'Int32',
    },
  },
});
