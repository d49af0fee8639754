import { family } from './model.ts';

/** What happens with an employee or a child and is worth keeping: calls, meetings, warnings. */
export const evenements = family({
  evenement: {
    fields: {
      id: 'Int32',
      /** The employee or the child. */
      personne_id: 'String',
      installation_id: 'Int32',
      evenement_type_id: 'Int32',
      /** 11 under way, 18 done. */
      statut: 'Int32',
      /** 0 phone, 1 in person, 2 letter, 3 e-mail, 4 fax, 7 SMS, 8 video. */
      communication: 'Int32',
      /** 0 private, 1 public. */
      visibilite: 'Int32',
      date: 'DateTime',
      /** Due date. */
      echeance: 'DateTime',
      titre: 'String',
      /** HTML. */
      description: 'String',
      /** Minutes spent on it in the editor. */
      duree: 'Int32',
    },
    one: {
      personne: ['personne', 'personne_id'],
      evenement_type: ['evenement_type', 'evenement_type_id'],
    },
  },
  /** What was done about an event later. */
  evenement_suivi: {
    fields: {
      id: 'Int32',
      evenement_id: 'Int32',
      date: 'DateTime',
      /** As the event's. */
      communication: 'Int32',
      titre: 'String',
      /** 0 under way, 1 done. */
      statut: 'Int32',
    },
    one: {
      evenement: ['evenement', 'evenement_id'],
    },
  },
  evenement_type: {
    fields: {
      id: 'Int32',
      titre: 'String',
      /** 0 employees, 1 children. */
      type: 'Int32',
      notification: 'Int32',
      /** Unit: `uniteRappel`. */
      frequence_rappel: 'Int32',
      /** 0 to 10. */
      unite_rappel: 'Int32',
    },
  },
});
