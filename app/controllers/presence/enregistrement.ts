import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeBack } from '../../../kit/entities/saves.ts';
import { Logger } from '../../common/logger.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { KeptSaves } from '../../services/keptSaves.ts';
import { Leftovers } from '../../services/leftovers.ts';
import { NetworkManager } from '../../services/networkManager.ts';
import { hasLostSession, toDoAgain } from '../../services/networkRules.ts';

/** Milliseconds after which nobody finds the spoken words any more. */
const heard = 3000;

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
  private readonly logError = inject(Logger).getLogFn('presence', 'error');
  private readonly restes = inject(Leftovers).gestes;
  private readonly own = signal(0);
  /** Actions that have not arrived yet, those of earlier pages included. */
  readonly enAttente = computed(() => this.own() + this.restes().length);
  /** The device has them: they are sent even when the page is closed. */
  readonly isKept = inject(KeptSaves).isKept;
  private readonly isWaiting = computed(() => this.own() > 0);

  constructor() {
    // Closed now, nobody else would see them until this user comes back to this device: the browser asks first.
    effect((end) => {
      if (!this.isWaiting()) return;
      const ask = (event: Event) => event.preventDefault();
      addEventListener('beforeunload', ask);
      end(() => removeEventListener('beforeunload', ask));
    });
  }

  /** `geste` names the action for the user: "Arrivée de Léa Tremblay". False: its rows were taken back. */
  async savePresence(geste: string, rows: readonly object[]): Promise<boolean> {
    // Others see it on the card.
    void this.announcer.announce(geste, 'polite', heard);
    if (!untracked(this.datacontext.database.isOnline)) return this.saveLocal();
    this.own.update((count) => count + 1);
    try {
      if (await this.datacontext.save({ only: rows, inBackground: true, geste })) return true;
      takeBack(rows);
      this.logError(`À refaire, car ce n'est pas enregistré : ${geste}`);
    } catch (error) {
      console.error(error);
      // Nothing is lost by it: the device keeps the action until the user has signed in again.
      if (hasLostSession(error) && untracked(this.isKept)) return false;
      takeBack(rows);
      this.networkManager.loadingErrorDialog(toDoAgain(geste, error));
    } finally {
      this.own.update((count) => count - 1);
    }
    return false;
  }

  /** What the device cannot keep now stays on the card, and goes with the next tap. */
  private async saveLocal(): Promise<boolean> {
    try {
      await this.datacontext.presence_debuts.saveLocal();
    } catch (error) {
      this.logError((error as Error).message, error);
    }
    return true;
  }
}
