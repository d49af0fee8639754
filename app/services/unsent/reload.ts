import { Injectable, inject, signal, untracked } from '@angular/core';
import { Database } from '../database.ts';
import { Datacontext } from '../datacontext.ts';
import { Security } from '../security.ts';
import { Unsent } from './unsent.ts';

/** What keeps the page from loading itself anew. */
type Obstacle = 'changes' | 'connection';

/** Milliseconds. */
const betweenTries = 30_000;

/** The page loads itself anew only when nothing is lost by it, and when it can load again. */
@Injectable({ providedIn: 'root' })
export class Reload {
  private readonly database = inject(Database);
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);
  private readonly unsent = inject(Unsent);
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
      const isKept = !this.hasChanges() || (await this.datacontext.save().catch(() => false));
      return isKept ? null : 'changes';
    }
    if (this.hasChanges()) return 'changes';
    if (!(await this.security.hasInternetConnection(true))) return 'connection';
    return this.hasChanges() ? 'changes' : null;
  }

  /** A refusal that the device could not keep is lost with the page too. */
  private hasChanges(): boolean {
    const { hasChanges, isKept, refus } = this.unsent;
    return untracked(() => hasChanges() || (!isKept() && refus().length > 0));
  }
}
