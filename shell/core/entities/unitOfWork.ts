import { inject } from '@angular/core';
import type { Entity } from 'breeze-client';
import type { TypeName } from '#domain/entities/index';
import { AlertService } from '../alert.ts';
import { EventBus } from '../eventBus.ts';
import { NetworkManager } from '../networkManager.ts';
import type { EntityManagerProvider } from './providers.ts';
import { Repository } from './repository.ts';

/**
 * The rows that a feature of the shell works on, in a cache of its own: what it saves or drops touches no other feature.
 * A sign-out empties it.
 */
export class UnitOfWork {
  private readonly alert = inject(AlertService);
  private readonly network = inject(NetworkManager);
  private readonly provider: EntityManagerProvider;
  readonly manager;

  constructor(provider: EntityManagerProvider) {
    this.provider = provider;
    this.manager = provider.newManager();
    inject(EventBus).subscribe('internal_logout', () => this.clear());
  }

  createRepository<N extends TypeName>(type: N): Repository<N> {
    return new Repository(type, this.manager, async (query) => {
      await this.provider.prepare();
      return (await this.network.executeQuery(query, this.manager)).results;
    });
  }

  /** Before the first query, rows can only be created after this. */
  prepare(): Promise<void> {
    return this.provider.prepare();
  }

  hasChanges(): boolean {
    return this.manager.hasChanges();
  }

  /** Saves every pending change. When it fails, the changes stay pending. */
  async commit(): Promise<Entity[]> {
    return (await this.network.saveChanges(this.manager)).entities;
  }

  /** A save that nobody waits for: a failure is shown here. True when everything is saved. */
  async commitInProcess(): Promise<boolean> {
    try {
      await this.commit();
      return true;
    } catch (error) {
      console.error('The save has failed:', error instanceof Error ? error.message : '');
      await this.alert.messageConst(reasonOf(error));
      return false;
    }
  }

  rollback(): void {
    this.manager.rejectChanges();
  }

  clear(): void {
    this.manager.clear();
  }
}

/** What the server has against a save, when it says so. */
export function reasonOf(error: unknown): string {
  const { entityErrors = [] } = error as { readonly entityErrors?: readonly { errorMessage: string }[] };
  return entityErrors.map(({ errorMessage }) => errorMessage).join(' ') || 'SAVE_ERROR';
}
