import { Injector, inject, runInInjectionContext } from '@angular/core';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import type { SubSettings } from '../../kit/requests/settings.ts';
import { NetworkManager } from './networkManager.ts';
import { openRepositories } from './repositories/index.ts';

/** What the data context loads after the first screen: the entity cache, its repositories and the work on them. */
export class EntityStore {
  private readonly injector = inject(Injector);
  private readonly networkManager = inject(NetworkManager);
  readonly manager = inject(EntityManagerFactory).manager;
  readonly repositories = openRepositories((make) => runInInjectionContext(this.injector, make));
  private primed?: Promise<void>;

  async loadMetadata(): Promise<void> {
    if (!this.manager.metadataStore.hasMetadataFor(this.manager.serviceName))
      await this.manager.fetchMetadata();
  }

  prime(forceRefresh: boolean): Promise<void> {
    if (!this.primed || forceRefresh) this.primed = this.load();
    return this.primed;
  }

  async save(override?: Partial<SubSettings>): Promise<boolean> {
    await this.networkManager.saveChanges(this.manager, override);
    return true;
  }

  cancel(_silent: boolean): void {
    this.manager.rejectChanges();
  }

  private async load(): Promise<void> {
    const { personne, enfant, installation, milieu_familial } = this.repositories;
    const forced = { forceRemote: true };
    await Promise.all([personne, enfant, installation, milieu_familial].map(({ getAll }) => getAll(forced)));
  }
}
