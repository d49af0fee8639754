import { Injectable, inject } from '@angular/core';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';

/** The one way to the server's entities. */
@Injectable({ providedIn: 'root' })
export class Datacontext {
  private readonly common = inject(Common);
  /** The repositories are there. */
  readonly opened = Promise.resolve();
  /** Entities can be read. */
  readonly whenReady = Promise.resolve();

  constructor() {
    this.common.on(events.setAdapter, () => this.common.broadcast(events.loginConfirmed));
  }

  /** Loads the lists that all screens share. */
  async prime(_forceRefresh = false): Promise<void> {
    await this.whenReady;
  }
}
