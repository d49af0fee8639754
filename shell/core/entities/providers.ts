import { Injectable, inject } from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { newEntityManager, newMetadataStore, setUpEntityClient } from '#kit/entities/client';
import { unanswered } from '#kit/requests/failures';
import { wait } from '#kit/timing/wait';
import { AppConfig } from '../config.ts';
import { NetworkManager } from '../networkManager.ts';

const tries = 5;

/** The client library asks for one set-up, whichever service is used first. */
@Injectable({ providedIn: 'root' })
class EntityClient {
  constructor() {
    const network = inject(NetworkManager);
    setUpEntityClient((request) => network.sendEntityRequest(request));
  }
}

/** Makes entity managers on one entity service. Its metadata comes with the first query and stays with the page. */
export abstract class EntityManagerProvider {
  private readonly config = inject(AppConfig);
  private readonly metadataStore = (inject(EntityClient), newMetadataStore());
  private readonly managers: EntityManager[] = [];
  private prepared?: Promise<void>;
  private isRefreshAsked = false;

  protected abstract readonly service: string;

  newManager(): EntityManager {
    const manager = newEntityManager(`${this.config.hostName}breeze/${this.service}`, this.metadataStore);
    this.managers.push(manager);
    return manager;
  }

  /** Waits for the metadata. Without them a page tells that it can't load; the daily work needs none of them. */
  prepare(): Promise<void> {
    this.prepared ??= this.fetchMetadata().catch((error: unknown) => {
      this.prepared = undefined;
      throw error;
    });
    return this.prepared;
  }

  /** Whoever holds rows of this service is to read them anew. */
  askToRefresh(): void {
    this.isRefreshAsked = true;
  }

  mustRefresh(): boolean {
    return this.isRefreshAsked;
  }

  /** Takes them away from all who hold some: their next look asks the server. */
  refresh(): Promise<void> {
    this.isRefreshAsked = false;
    for (const manager of this.managers) manager.clear();
    return this.prepare();
  }

  private async fetchMetadata(): Promise<void> {
    for (let left = tries - 1; ; left--) {
      try {
        await this.newManager().fetchMetadata();
        return;
      } catch (error) {
        // Without an answer, the request has been tried often enough.
        if (!left || unanswered.includes((error as { status?: number }).status!)) throw error;
        await wait(2000);
      }
    }
  }
}

/** The main entity service. */
@Injectable({ providedIn: 'root' })
export class ZivEntityManagerProvider extends EntityManagerProvider {
  protected readonly service = 'Breeze';
}

/** The entity service of the TV screens and their pictures. */
@Injectable({ providedIn: 'root' })
export class TvEntityManagerProvider extends EntityManagerProvider {
  protected readonly service = 'BreezeTV';
}
