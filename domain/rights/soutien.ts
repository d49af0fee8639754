import type { soutien as types } from '../entities/soutien.ts';
import { everyone, made, own, rights, type Right } from './model.ts';

const read: Right = { read: [everyone], change: [] };

/** Who reads and changes what the support desk publishes. */
export const soutien = rights<typeof types>({
  all_contacts: made,
  component: read,
  customfieldvalue: read,
  issuelink: read,
  issuevote: { read: [everyone], change: [own()] },
  jira_question: read,
  jira_question_keys: read,
  jiraaction: read,
  jiraissue: read,
  nodeassociation: read,
  project: read,
  recherche_exclusion: read,
});
