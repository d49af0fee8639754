import { LiveAnnouncer } from '@angular/cdk/a11y';
import { DestroyRef, Injectable, computed, inject, signal, untracked } from '@angular/core';
import { painted } from '#kit/timing/painted';
import { Logger } from '../../../common/logger.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { hasLostSession } from '../../../services/networkRules.ts';
import { Suites } from '../../../services/unsent/suites.ts';
import { type Suite, Unsent } from '../../../services/unsent/unsent.ts';

/** Milliseconds after which nobody finds the spoken words any more. */
const heard = 3000;
/** Milliseconds until a device that could not write tries again. */
const betweenTries = 10_000;

/**
 * Saves what taps record. The cards have changed before: whatever the network does, nobody waits for it. Each action
 * leaves alone, so that a refusal takes back that one and no other. It goes on when the screen is left, and at the next
 * start when the page is closed.
 */
@Injectable({ providedIn: 'root' })
export class Enregistrement {
  private readonly announcer = inject(LiveAnnouncer);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly owner = inject(DestroyRef);
  private readonly logError = inject(Logger).getLogFn('presence', 'error');
  private readonly suites = inject(Suites);
  /** Actions that have not arrived yet, those of earlier pages included. */
  readonly enAttente = computed(() => this.unsent.gestes().length);
  private readonly unsent = inject(Unsent);
  /** Without a connection: the device could not write what was noted last, and closing the page would lose it. */
  readonly isLost = signal(false);
  private retry?: ReturnType<typeof setTimeout>;

  /**
   * `geste` names the action for the user: "Arrivée de Léa Tremblay"; `puis` is asked once the server has it.
   * False: its rows were taken back.
   */
  async savePresence(geste: string, rows: readonly object[], puis?: Suite): Promise<boolean> {
    void this.announce(geste);
    if (!untracked(this.datacontext.database.isOnline)) return this.saveLocal();
    try {
      const isSaved = await this.datacontext.save({ only: rows, inBackground: true, geste, puis });
      if (!isSaved) this.datacontext.giveUp(rows);
      else if (puis) await this.suites.ask(puis, geste);
      return isSaved;
    } catch (error) {
      console.error(error);
      // Nothing is lost by it: the device keeps the action until the user has signed in again.
      if (hasLostSession(error) && untracked(this.unsent.isKept)) return false;
      this.datacontext.giveUp(rows);
      this.networkManager.loadingErrorDialog();
      return false;
    }
  }

  /** Others see it on the card. */
  private async announce(geste: string): Promise<void> {
    await painted();
    if (!this.owner.destroyed) await this.announcer.announce(geste, 'polite', heard);
  }

  /** What the device cannot keep now stays on the card, and goes with the next tap or the next try. */
  private async saveLocal(): Promise<boolean> {
    try {
      await this.datacontext.presence_debuts.saveLocal();
      this.isLost.set(false);
    } catch (error) {
      if (!untracked(this.isLost)) this.logError((error as Error).message, error);
      this.isLost.set(true);
      this.retry ??= setTimeout(() => void this.saveLost(), betweenTries);
    }
    return true;
  }

  private async saveLost(): Promise<void> {
    this.retry = undefined;
    // The way back to the server is open only to those whose changes were kept.
    if (untracked(this.datacontext.database.isOnline)) this.isLost.set(false);
    if (untracked(this.isLost)) await this.saveLocal();
  }
}
