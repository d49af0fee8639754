import { signal, untracked } from '@angular/core';
import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Installation = Entity<'installation'>;

/** The client's sites. */
export class InstallationRepository {
  readonly base = new AbstractRepository('installation', { order: 'nom' });
  /** Of all that there ever were: archived ones in the cache would be offered by every list. */
  private readonly noms = signal<ReadonlyMap<number | null, string | null>>(new Map());

  /** Also the archived ones. */
  getAllStatus(query?: RemoteQuery<'installation'>): Promise<Installation[]> {
    return this.base.getAll({ ...query, parameters: { allStatus: true } });
  }

  /** Brings the names of those that reports are about, also after they were archived. */
  async getNamed(ids: readonly (number | null)[]): Promise<void> {
    if (!ids.some((id) => id && !untracked(() => this.nomDe(id)))) return;
    const rows = await this.base.getFromSelect<Pick<Installation, 'id' | 'nom'>>({
      select: 'id,nom',
      parameters: { allStatus: true },
    });
    this.noms.set(new Map(rows.map(({ id, nom }) => [id, nom])));
  }
  nomDe(id: number | null): string {
    return (id && (this.base.getLocalById(id)?.nom ?? this.noms().get(id))) || '';
  }

  /** A new active site. */
  create(): Installation {
    return this.base.create({ statut: etat.actif, type: 0 });
  }
}
