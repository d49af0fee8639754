import { inject } from '@angular/core';
import { EntityState } from 'breeze-client';
import { statutPresence } from '#domain/entities/codes';
import type { Entity as Row, TypeName } from '#domain/entities/index';
import { today } from '#kit/timing/house';
import { wait } from '#kit/timing/wait';
import { Common } from '../../common/common.ts';
import { events } from '../../common/events.ts';
import { Database } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { type Exported, merged } from '../store/text.ts';

/** Fills the entity cache from the device: the downloaded copies, then the changes that wait to be sent. */
export class LocalStart {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly factory = inject(EntityManagerFactory);

  async run(): Promise<void> {
    const copies = await this.database.readCurrent('read');
    const changes = await this.database.readCurrent('save');
    this.factory.manager.clear();
    const steps = copies.length + 1;
    this.common.broadcast(events.refreshStart, { steps, title: 'Chargement des données locales' });
    // The persons' row brings the metadata, without which no other can be read.
    for (const { row, data } of copies.toSorted(
      (a, b) => +(b.row.id === 'personne') - +(a.row.id === 'personne'),
    )) {
      this.import(row.id, data);
      await wait(); // lets the page draw
    }
    this.import('save', merged(changes));
    // An empty list of children would be taken for the truth.
    if (this.factory.metadataStore.isEmpty()) throw new Error("Il n'y a pas de copie de cette version.");
    this.withdrawStays();
    this.common.broadcast(events.refreshEnd);
  }

  /**
   * The server takes the record of a stay back with its arrival, but has not heard yet that this one was deleted. Where
   * another arrival is left, the records count for nothing.
   */
  private withdrawStays(): void {
    const rows = <T extends TypeName>(type: T, states?: EntityState) =>
      this.factory.manager.getEntities(type, states) as unknown as Row<T>[];
    const deleted = rows('presence_debuts', EntityState.Deleted);
    if (!deleted.length) return;
    for (const record of rows('presence_histo')) {
      const isOf = ({ personne_id, installation_id, service_id, date }: Row<'presence_debuts'>) =>
        record.personne_id === personne_id &&
        record.installation_id === installation_id &&
        record.service_id === service_id &&
        !!record.start_time &&
        today(0, record.start_time).getTime() === date?.getTime();
      if (record.statut === statutPresence.sejour && deleted.some(isOf)) record.supprimer = true;
    }
  }

  /** What can't be read is left out: the rest is worth having. */
  private import(id: string, data: Exported): void {
    try {
      this.factory.manager.importEntities(data);
      this.factory.extendMetadata();
    } catch (error) {
      console.error(`[datacontext] ${id}`, error);
    }
    this.common.broadcast(events.progressStep, { step: 1 });
  }
}
