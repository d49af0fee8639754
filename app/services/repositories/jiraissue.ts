import { inject } from '@angular/core';
import type { Entity, TypeName } from '#domain/entities/index';
import { newEntityManager, newMetadataStore } from '#kit/entities/client';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

type Issue = Entity<'jiraissue'>;

/** The support staff's base: articles, questions, requests and what users vote for. It has an entity service of its own. */
export class JiraissueRepository {
  private readonly manager = newEntityManager(config.remoteServiceJiraName, newMetadataStore());
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  readonly base = this.of('jiraissue');
  readonly votes = this.of('issuevote');
  readonly components = this.of('component');
  readonly associations = this.of('nodeassociation');
  readonly projects = this.of('project');
  readonly customFieldValues = this.of('customfieldvalue');
  readonly rechercheExclusions = this.of('recherche_exclusion');
  readonly questions = this.of('jira_question');
  readonly questionKeys = this.of('jira_question_keys');
  readonly contacts = this.of('all_contacts');
  private readonly comments = this.of('jiraaction');
  private readonly links = this.of('issuelink');

  readonly getAllComponent = this.components.getAll.bind(this.components);
  readonly getAllNA = this.associations.getAll.bind(this.associations);
  readonly getAllVoteResultat = this.votes.getAll.bind(this.votes);
  readonly getAllProject = this.projects.getAll.bind(this.projects);
  readonly getAllCustomFieldValue = this.customFieldValues.getAll.bind(this.customFieldValues);
  readonly getAllRechercheExclusion = this.rechercheExclusions.getAll.bind(this.rechercheExclusions);
  readonly getAllJiraQuestion = this.questions.getAll.bind(this.questions);
  readonly getAllJiraQuestionKeys = this.questionKeys.getAll.bind(this.questionKeys);
  readonly getAllContacts = this.contacts.getAll.bind(this.contacts);

  readonly getAllComponentLocal = this.components.getAllLocal.bind(this.components);
  readonly getAllNALocal = this.associations.getAllLocal.bind(this.associations);
  readonly getAllVoteLocal = this.votes.getAllLocal.bind(this.votes);
  readonly getAllProjectLocal = this.projects.getAllLocal.bind(this.projects);
  readonly getAllCustomFieldValueLocal = this.customFieldValues.getAllLocal.bind(this.customFieldValues);
  readonly getAllRechercheExclusionLocal = this.rechercheExclusions.getAllLocal.bind(
    this.rechercheExclusions,
  );
  readonly getAllJiraQuestionLocal = this.questions.getAllLocal.bind(this.questions);
  readonly getAllJiraQuestionKeysLocal = this.questionKeys.getAllLocal.bind(this.questionKeys);
  readonly getAllContactsLocal = this.contacts.getAllLocal.bind(this.contacts);
  readonly getAllLinksLocal = this.links.getAllLocal.bind(this.links);

  /** Articles of the knowledge base; 0: all. */
  getAllKb(id = 0): Promise<Issue[]> {
    return this.issues('KB', id);
  }

  getAllFaq(): Promise<Issue[]> {
    return this.issues('FAQ');
  }

  /** What users may vote for. */
  getAllVote(): Promise<Issue[]> {
    return this.issues('VOTE');
  }

  getAllDemande(id = 0): Promise<Issue[]> {
    return this.issues('DEMANDE', id);
  }

  getAllComments(id: number): Promise<Entity<'jiraaction'>[]> {
    return this.comments.getAll({ forceRemote: true, parameters: { id } });
  }

  /** The links of one issue, or all of them. */
  getAllLinks(id?: number): Promise<Entity<'issuelink'>[]> {
    return this.links.getAll({ forceRemote: true, parameters: id === undefined ? undefined : { id } });
  }

  like(issue: Issue): Promise<void> {
    return this.vote(issue, 1);
  }

  dislike(issue: Issue): Promise<void> {
    return this.vote(issue, -1);
  }

  cancelVote(issue: Issue): Promise<void> {
    return this.vote(issue, 0);
  }

  /** Everybody has one vote on an issue. */
  private async vote({ ID: issueid }: Issue, vote: number): Promise<void> {
    await this.votes.getAll();
    this.votes.createOrRestore({ issueid, personne_id: this.security.getUserId(), vote });
    await this.networkManager.saveChanges(this.manager);
  }

  private issues(type: string, id = 0): Promise<Issue[]> {
    return this.base.getAll({ forceRemote: true, parameters: { type, id } });
  }

  private of<N extends TypeName>(type: N): AbstractRepository<N> {
    return new AbstractRepository(type, { manager: this.manager });
  }
}
