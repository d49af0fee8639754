import {
  DestroyRef,
  Injectable,
  Injector,
  type Type,
  inject,
  runInInjectionContext,
  signal,
} from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import type { EntityStore } from './entityStore.ts';
import type { SubSettings } from '../../kit/requests/settings.ts';
import type { Repositories } from './repositories/index.ts';
import { Grids } from './grids.ts';
import { Security } from './security.ts';

/**
 * The one way to the server's entities. It starts small: the entity client and the repositories follow by themselves,
 * and `datacontext.enfant` is there once `opened` has resolved, which every screen's route waits for.
 */
@Injectable({ providedIn: 'root' })
class DatacontextService {
  private readonly common = inject(Common);
  private readonly security = inject(Security);
  private readonly grids = inject(Grids);
  private readonly injector = inject(Injector);
  private readonly ready = Promise.withResolvers<void>();
  private store?: EntityStore;

  readonly getGridOptions = this.grids.getGridOptions;
  readonly getGridData = this.grids.getGridData;
  readonly rowSelect = this.grids.rowSelect;
  readonly select = this.grids.select;
  readonly refreshRow = this.grids.refreshRow;
  readonly rowAddClass = this.grids.rowAddClass;
  readonly rowRemoveClass = this.grids.rowRemoveClass;

  /** The metadata is there: entities can be read and made. */
  readonly whenReady = this.ready.promise;
  readonly isContextReady = signal(false);
  /** The repositories are there; before the sign-in their lists are empty. */
  readonly opened = this.open();

  get manager(): EntityManager {
    return this.opening().manager;
  }

  /** Loads the lists that all screens share, once; `forceRefresh` loads them again. */
  async prime(forceRefresh = false): Promise<void> {
    await this.opened;
    return this.opening().prime(forceRefresh);
  }

  /** Sends every pending change. False: something is not valid, and a dialog says what. */
  async save(override?: Partial<SubSettings>): Promise<boolean> {
    return this.opening().save(override);
  }

  /** Takes every pending change back. */
  cancel(silent = false): void {
    this.opening().cancel(silent);
  }

  private opening(): EntityStore {
    if (!this.store) throw new Error('The data context is still opening.');
    return this.store;
  }

  private async open(): Promise<void> {
    const { EntityStore } = await import('./entityStore.ts');
    this.store = runInInjectionContext(this.injector, () => new EntityStore());
    Object.defineProperties(this, Object.getOwnPropertyDescriptors(this.store.repositories));
    if (this.security.isLoggingCompleted()) void this.setAdapter();
    else this.common.on(events.setAdapter, () => void this.setAdapter(), this.injector.get(DestroyRef));
  }

  /** After the sign-in: the metadata, then the screens. */
  private async setAdapter(): Promise<void> {
    try {
      await this.opening().loadMetadata();
    } catch (error) {
      console.error(error);
      this.ready.reject(error);
      return;
    }
    this.isContextReady.set(true);
    this.ready.resolve();
    this.common.broadcast(events.loginConfirmed);
  }
}

export type Datacontext = DatacontextService & Repositories;
export const Datacontext = DatacontextService as Type<Datacontext>;
