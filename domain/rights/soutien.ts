import type { soutien as types } from '../entities/soutien.ts';
import { everyone, own, rights, unused, type Right } from './model.ts';

const published: Right = { read: [everyone], change: [] };

/** Who reads and changes what the support desk publishes. */
export const soutien = rights<typeof types>({
  all_contacts: unused,
  component: unused,
  customfieldvalue: unused,
  issuelink: published,
  issuevote: { read: [everyone], change: [own()] },
  jira_question: unused,
  jira_question_keys: unused,
  jiraaction: published,
  jiraissue: published,
  nodeassociation: unused,
  project: unused,
  recherche_exclusion: unused,
});
