import { Injectable, inject } from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { newEntityManager, newMetadataStore, setUpEntityClient } from '../../kit/entities/client.ts';
import { config } from '../common/config.ts';
import { NetworkManager } from './networkManager.ts';

/** The application's one entity cache and the metadata that it works with. */
@Injectable({ providedIn: 'root' })
export class EntityManagerFactory {
  readonly metadataStore = newMetadataStore();
  readonly manager: EntityManager;

  constructor() {
    const networkManager = inject(NetworkManager);
    setUpEntityClient((request) => networkManager.sendEntityRequest(request));
    this.manager = newEntityManager(config.remoteServiceName, this.metadataStore);
  }
}
