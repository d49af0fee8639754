import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Database } from '../database.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** What attendance changes; without a connection, these changes stay on the device. */
const changeTypes = [
  'presence_debuts',
  'presence_fins',
  'user_option',
  'horaire',
  'presence_histo',
  'presence_lieu',
  'presence_depart_personne',
] as const;

/** Arrivals. */
export class PresenceDebutsRepository {
  readonly base = new AbstractRepository('presence_debuts', { order: 'debut' });
  private readonly database = inject(Database);

  /** Arrivals, with what the badge readers noted about them. */
  getAll(query?: RemoteQuery<'presence_debuts'>): Promise<Entity<'presence_debuts'>[]> {
    return this.base.getAll({ expands: 'presence_debuts_reader_info', ...query });
  }

  /** Keeps the pending changes of attendance on the device; true while some wait there to be sent. */
  saveLocal(): Promise<boolean> {
    return this.database.saveAllEntityOfTypes(changeTypes, this.base.manager);
  }

  /** Takes back the changes of attendance that were not kept on the device yet. */
  cancel(): Promise<void> {
    return this.database.cancelAllEntityOfTypes(changeTypes, this.base.manager);
  }
}
