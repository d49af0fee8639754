import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import { toEntityQuery } from './query.ts';

/** Daily journals of the children. */
export class JournalRepository {
  readonly base = new AbstractRepository('journal', { order: 'personne.nom, personne.prenom' });
  private readonly networkManager = inject(NetworkManager);

  /** Some of a child's journals, the newest first, and how many there are in all. */
  async getJournauxPersonne(personne_id: string, skip: number, take: number) {
    const query = toEntityQuery('journal', { predicate: { personne_id } })
      .orderByDesc('date_journal')
      .skip(skip)
      .take(take)
      .inlineCount();
    const { results, inlineCount } = await this.networkManager.executeQuery(query, this.base.manager);
    return { results: results as Entity<'journal'>[], inlineCount: inlineCount ?? 0 };
  }
}
