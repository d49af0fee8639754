import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeBack } from '../../../kit/entities/saves.ts';
import { Logger } from '../../common/logger.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { NetworkManager } from '../../services/networkManager.ts';

const refused = 400;

/**
 * Saves what taps record. The cards have changed before: whatever the network does, nobody waits for it. Each action
 * leaves alone, so that a refusal takes back that one and no other. It goes on when the screen is left.
 */
@Injectable({ providedIn: 'root' })
export class Enregistrement {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly logError = inject(Logger).getLogFn('presence', 'error');
  /** Actions that have not arrived yet. */
  readonly enAttente = signal(0);
  private readonly isWaiting = computed(() => this.enAttente() > 0);

  constructor() {
    // Closing the page now would lose them: the browser asks first.
    effect((end) => {
      if (!this.isWaiting()) return;
      const ask = (event: Event) => event.preventDefault();
      addEventListener('beforeunload', ask);
      end(() => removeEventListener('beforeunload', ask));
    });
  }

  /** `geste` names the action for the user: "Arrivée de Léa Tremblay". False: its rows were taken back. */
  async savePresence(geste: string, rows: readonly object[]): Promise<boolean> {
    if (!untracked(this.datacontext.database.isOnline)) return this.saveLocal();
    this.enAttente.update((count) => count + 1);
    try {
      if (await this.datacontext.save({ only: rows, inBackground: true })) return true;
      takeBack(rows);
      this.logError(`À refaire, car ce n'est pas enregistré : ${geste}`);
    } catch (error) {
      console.error(error);
      takeBack(rows);
      const { status, message } = error as { status?: number; message: string };
      // The server's own words; other failures have none for people.
      this.networkManager.loadingErrorDialog(status === refused ? `${geste} : ${message}` : geste);
    } finally {
      this.enAttente.update((count) => count - 1);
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
