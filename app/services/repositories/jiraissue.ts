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
