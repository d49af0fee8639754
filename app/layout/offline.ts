import { Injectable, inject, signal, untracked } from '@angular/core';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { Database } from '../services/database.ts';
import { Security } from '../services/security.ts';
import { Progress } from './progress.ts';

/** The way into work without a connection, and back. */
@Injectable({ providedIn: 'root' })
export class Offline {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  /** Changes wait on the device until they are sent. */
  readonly hasLocalChanges = signal(false);

  constructor() {
    this.common.on(events.hasLocalChanges, (data) => this.hasLocalChanges.set(data.hasLocalChanges));
  }

  /** The shell's offline button: starts the local copy, or says what stands in the way. */
  async ask(): Promise<void> {
    const hasInternetConnection = await this.progress.during(this.security.hasInternetConnection());
    const isOnline = untracked(this.database.isOnline);
    if (isOnline && hasInternetConnection) return this.common.broadcast(events.goOffline);
    const { OfflineModal } = await import('./modal/offlineModal.ts');
    const choice = await this.common.showUibModal(OfflineModal, { isOnline, hasInternetConnection });
    if (choice) this.common.broadcast(events[choice]);
  }
}
