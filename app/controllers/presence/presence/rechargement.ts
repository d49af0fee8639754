import { DestroyRef, Injectable, inject, untracked } from '@angular/core';
import { wait } from '#kit/timing/wait';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { events } from '../../../common/events.ts';
import { Logger } from '../../../common/logger.ts';
import { Database } from '../../../services/database.ts';
import { Reload } from '../../../services/unsent/reload.ts';
import { Security } from '../../../services/security.ts';
import { Jour } from '../jour/jour.ts';

const minute = 60_000;
/** Milliseconds for which the page may stay covered before it is known whether the server answers. */
const patience = 3000;

/** Keeps a screen fresh that stays open for days: it loads anew every night, and after a long sleep of the phone. */
@Injectable()
export class Rechargement {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly jour = inject(Jour);
  private readonly owner = inject(DestroyRef);
  private readonly reload = inject(Reload);
  private readonly security = inject(Security);
  private readonly warn = inject(Logger).getLogFn('presence', 'warning');
  private startPauseTime?: number;
  private retry?: ReturnType<typeof setInterval>;

  constructor() {
    const { reloadEveryDayAt } = config.presence;
    // It holds for the page, whichever screen is open by then.
    if (reloadEveryDayAt >= 0) reloadTimer ??= reloadAt(reloadEveryDayAt, this.reload);
    // Timers go on when a computer wakes: who opens it in the morning must not find yesterday.
    const clock = setInterval(() => this.checkDay(), 10_000);
    this.owner.onDestroy(() => {
      clearInterval(clock);
      clearInterval(this.retry);
    });
    if (!this.common.isMobile()) return;
    const listener = () => (document.hidden ? this.noteTimePause() : this.checkIfNeedFullReload());
    document.addEventListener('visibilitychange', listener);
    this.owner.onDestroy(() => document.removeEventListener('visibilitychange', listener));
  }

  /** False: the network is gone. The cards stay as they are, and the day is loaded once it is back. */
  async canLoad(): Promise<boolean> {
    clearInterval(this.retry);
    const isConnected = await this.isConnected();
    // The user may have left the screen meanwhile.
    if (isConnected || this.owner.destroyed) return !this.owner.destroyed;
    this.warn('Pas de connexion. Vous pouvez continuer.');
    this.retry = setInterval(async () => {
      if (!(await this.isConnected()) || this.owner.destroyed) return;
      clearInterval(this.retry);
      this.common.broadcast(events.refresh);
    }, 10_000);
    return false;
  }

  /** A network that only keeps silent is as good as none. */
  private async isConnected(): Promise<boolean> {
    if (!untracked(this.database.isOnline)) return true;
    const silence = wait(patience).then(() => false);
    return Promise.race([this.security.hasInternetConnection(), silence]);
  }

  /** A day has begun, or the true time is known only now: the cards are those of today at once, and load behind it. */
  checkDay(): void {
    this.jour.followPeriods();
    if (this.jour.beginNewDay()) this.common.broadcast(events.refresh);
  }

  private noteTimePause(): void {
    this.startPauseTime = Date.now();
  }

  private checkIfNeedFullReload(): void {
    const minutes = Math.floor((Date.now() - (this.startPauseTime ?? Date.now())) / minute);
    if (minutes > 60) this.reload.whenPossible();
    else if (minutes > 10) this.common.broadcast(events.refresh);
  }
}

let reloadTimer: ReturnType<typeof setTimeout> | undefined;

/** Out here it holds the service alone. From inside the class it would keep the first screen with all of its cards. */
const reloadAt = (hour: number, reload: Reload) =>
  setTimeout(() => reload.whenPossible(), untilTomorrow(hour));

/** Milliseconds until that hour of the next day. */
function untilTomorrow(hour: number): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, hour).getTime() - now.getTime();
}
