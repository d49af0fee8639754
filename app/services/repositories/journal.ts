import { inject } from '@angular/core';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { today } from '#kit/timing/house';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import { type Projected, toEntityQuery } from './query.ts';

/** Daily journals of the children. */
export class JournalRepository {
  readonly base = new AbstractRepository('journal', { order: 'personne.nom, personne.prenom' });
  private readonly networkManager = inject(NetworkManager);

  /** The rows of a grid: today's journals of an installation's children, with the child and her group. */
  async getJournauxKds(installation_id: number): Promise<Projected[]> {
    const predicate = {
      date_journal: { ge: today(), lt: today(1) },
      personne: { installation_id, personne_type_id: typePersonne.enfant, statut: etat.actif },
    } as const;
    await this.base.getAll({ predicate });
    return this.base.getPartialLocal({
      select: 'id, personne.id, personne.bc_id, personne.milieu_familial.nom, personne.prenom, personne.nom',
      predicate,
    });
  }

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
