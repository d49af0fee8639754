import { inject } from '@angular/core';
import type { TypeName } from '#domain/entities/index';
import { Common } from '../../common/common.ts';
import { events } from '../../common/events.ts';
import { Database } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import { type RemoteQuery, toEntityQuery } from '../repositories/query.ts';
import { exportOf } from '../store/text.ts';
import { stages } from './tables.ts';

/** Copies to the device what work without a connection needs. */
export class Download {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly networkManager = inject(NetworkManager);

  /** The first failure ends it. What was copied so far does no harm: the next download replaces it. */
  async run(): Promise<void> {
    for (const { title, types } of stages) {
      const copies = Object.entries(types) as [TypeName, RemoteQuery<TypeName>][];
      this.common.broadcast(events.refreshStart, { steps: copies.length * 2, title });
      await Promise.all(copies.map(([type, query]) => this.copy(type, query)));
    }
  }

  /** Each type passes through a cache of its own: the application's stays as it is, whatever happens here. */
  private async copy(type: TypeName, query: RemoteQuery<TypeName>): Promise<void> {
    const manager = this.manager.createEmptyCopy();
    // Where the network goes meanwhile, the children still arrive: she gets her screen back.
    const options = { noRetryDialog: true };
    await this.networkManager.executeQuery(toEntityQuery(type, query), manager, options);
    this.common.broadcast(events.progressStep, { step: 1 });
    const rows = manager.getEntities(type);
    // A start without a connection learns the metadata from the persons' row.
    const includeMetadata = type === 'personne';
    await this.database.saveCopy(type, exportOf(manager, rows, includeMetadata));
    this.common.broadcast(events.progressStep, { step: 1 });
  }
}
