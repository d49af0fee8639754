import { DestroyRef, Injectable, inject } from '@angular/core';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { Reload } from '../../services/reload.ts';
import { Jour } from './jour.ts';

const minute = 60_000;

/** Keeps a screen fresh that stays open for days: it loads anew every night, and after a long sleep of the phone. */
@Injectable()
export class Rechargement {
  private readonly common = inject(Common);
  private readonly jour = inject(Jour);
  private readonly reload = inject(Reload);
  private startPauseTime?: number;

  constructor() {
    const { reloadEveryDayAt } = config.presence;
    // It holds for the page, whichever screen is open by then.
    if (reloadEveryDayAt >= 0)
      reloadTimer ??= setTimeout(() => this.reload.whenPossible(), untilTomorrow(reloadEveryDayAt));
    // Timers go on when a computer wakes: who opens it in the morning must not find yesterday.
    const clock = setInterval(() => this.checkDay(), 10_000);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
    if (!this.common.isMobile()) return;
    const listener = () => (document.hidden ? this.noteTimePause() : this.checkIfNeedFullReload());
    document.addEventListener('visibilitychange', listener);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', listener));
  }

  private checkDay(): void {
    if (this.jour.beginNewDay()) this.common.broadcast(config.events.refresh);
  }

  private noteTimePause(): void {
    this.startPauseTime = Date.now();
  }

  private checkIfNeedFullReload(): void {
    const minutes = Math.floor((Date.now() - (this.startPauseTime ?? Date.now())) / minute);
    if (minutes > 60) this.reload.whenPossible();
    else if (minutes > 10) this.common.broadcast(config.events.refresh);
  }
}

let reloadTimer: ReturnType<typeof setTimeout> | undefined;

/** Milliseconds until that hour of the next day. */
function untilTomorrow(hour: number): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, hour).getTime() - now.getTime();
}
