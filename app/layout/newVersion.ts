import { Injectable, effect, inject, untracked } from '@angular/core';
import { Common } from '../common/common.ts';
import { type Notification, events } from '../common/events.ts';
import { Modals } from '../common/modal/open.ts';
import { Navigation } from '../common/navigation.ts';
import { Security } from '../services/security.ts';
import { Reload } from '../services/unsent/reload.ts';

const notLoaded =
  "Cette partie de l'application n'a pas pu être chargée. Vérifiez votre connexion à Internet, puis essayez de nouveau.";
const waits =
  "Cette partie de l'application n'a pas pu être chargée. Terminez ce que vous avez commencé, puis ouvrez une autre page : elle se chargera.";

/**
 * A page that stayed open while a new version was installed asks for files that are gone, also for the dialogs of a
 * screen that is there; and browsers never ask again for one that got lost. Loading anew brings them, as soon as nothing
 * that was typed is lost by it.
 */
@Injectable({ providedIn: 'root' })
export class NewVersion {
  private readonly common = inject(Common);
  private readonly modals = inject(Modals);
  private readonly reload = inject(Reload);
  private readonly security = inject(Security);
  /** On the open screen. Not all that is written there stands in the entity cache before it is sent. */
  private hasTyped = false;
  private isDue = false;
  /** Loading anew each time that somebody taps goes round in no circle. */
  private isTapped = false;

  constructor() {
    const { current } = inject(Navigation);
    addEventListener('input', () => (this.hasTyped = true), { capture: true });
    addEventListener('click', () => (this.isTapped = true), { capture: true });
    this.common.on(events.fileMissing, () => void this.mend());
    effect(() => {
      current();
      this.hasTyped = false;
      if (this.isDue) void this.reload.fullReload();
    });
  }

  /** Just after its start it is the server that fails, and loading again would not end. */
  isOld(): boolean {
    return performance.now() > 60_000;
  }

  private async mend(): Promise<void> {
    const mayReload = this.isOld() || this.isTapped;
    if (!mayReload || !(await this.security.hasInternetConnection(true)))
      return this.tell(notLoaded, 'error');
    if (!this.hasTyped && !untracked(this.modals.opened).length) {
      await this.reload.fullReload();
      if (!untracked(this.reload.obstacle)) return;
    }
    this.isDue = true;
    this.tell(waits, 'warning');
  }

  private tell(message: string, type: Notification['type']): void {
    this.common.broadcast(events.tolvanexNotification, { message, type });
  }
}
