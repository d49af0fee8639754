import { family } from './model.ts';

/** Support tickets and the knowledge base. */
export const soutien = family({
  /** Contacts. */
  all_contacts: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Tracker components. */
  component: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Custom field values. */
  customfieldvalue: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Links between issues. */
  issuelink: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
      source: 'Int32',
      destination: 'Int32',
    },
  },
  /** A person's vote on an issue. */
  issuevote: {
    key: ['issueid', 'personne_id'],
    fields: {
      issueid: 'Int32',
      personne_id: 'String',
      /** 1 for, -1 against, 0 withdrawn. */
      vote: 'Int32',
    },
  },
  /** Questions. */
  jira_question: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Question keys. */
  jira_question_keys: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Comments on an issue. */
  jiraaction: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
      issueid: 'Int32',
      actionbody: 'String',
    },
  },
  /** Issue of the support tracker. */
  jiraissue: {
    key: ['ID'],
    fields: {
      /** Key, upper-case name. */
      ID: 'Int32',
      /** KB article, FAQ, VOTE open to votes, DEMANDE. */
      type: 'String',
      summary: 'String',
      description: 'String',
    },
  },
  /** Issue-to-node associations. */
  nodeassociation: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Tracker projects. */
  project: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
  /** Search exclusions. */
  recherche_exclusion: {
    key: ['ID'],
    fields: {
      ID: 'Int32',
    },
  },
});
