import { Injectable, inject, signal, untracked } from '@angular/core';
import { unreadFields } from '../../kit/fields/unread.ts';
import { Database } from './database.ts';
import { Datacontext } from './datacontext.ts';
import { NetworkManager } from './networkManager.ts';
import { Security } from './security.ts';

/** What keeps the page from loading itself anew. */
export type Obstacle = 'changes' | 'connection';

/** Milliseconds. */
const betweenTries = 30_000;

/** The page loads itself anew only when nothing is lost by it, and when it can load again. */
@Injectable({ providedIn: 'root' })
export class Reload {
  private readonly database = inject(Database);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  readonly obstacle = signal<Obstacle | null>(null);
  private isTrying = false;
  private retry?: ReturnType<typeof setInterval>;

  /** Reloads as soon as it can. */
  whenPossible(): void {
    this.retry ??= setInterval(() => void this.fullReload(), betweenTries);
    void this.fullReload();
  }

  /** Reloads, or says in `obstacle` why not now. */
  async fullReload(): Promise<void> {
    if (this.isTrying) return;
    this.isTrying = true;
    try {
      const obstacle = await this.findObstacle();
      this.obstacle.set(obstacle);
      if (!obstacle) location.reload();
    } finally {
      this.isTrying = false;
    }
  }

  private async findObstacle(): Promise<Obstacle | null> {
    if (!untracked(this.database.isOnline)) {
      // The device keeps what was changed, and the page itself.
      const isKept = !this.networkManager.hasChanges || (await this.datacontext.save().catch(() => false));
      return isKept && !this.hasUnread() ? null : 'changes';
    }
    if (this.hasChanges()) return 'changes';
    if (!(await this.security.hasInternetConnection(true))) return 'connection';
    return this.hasChanges() ? 'changes' : null;
  }

  private hasChanges(): boolean {
    return this.networkManager.hasChanges || this.hasUnread();
  }

  /** Something was typed that its field could not take. */
  private hasUnread(): boolean {
    return untracked(unreadFields).length > 0;
  }
}
