import { DestroyRef, Injectable, inject, untracked } from '@angular/core';
import { Datacontext } from '../../../services/datacontext.ts';

/** Milliseconds between two looks. */
const interval = 5 * 60_000;

/** Brings the allergies that the office enters during the day to a screen that stays open. */
@Injectable()
export class SuiviAllergies {
  private readonly datacontext = inject(Datacontext);
  private isReading = false;

  constructor() {
    const read = () => void this.read();
    const timer = setInterval(read, interval);
    document.addEventListener('visibilitychange', read);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', read);
    });
  }

  private async read(): Promise<void> {
    const { allergie_personne, database } = this.datacontext;
    if (document.hidden || this.isReading || !untracked(database.isOnline)) return;
    this.isReading = true;
    try {
      await allergie_personne.getAll({ forceRemote: true, expands: 'allergie', inBackground: true });
    } catch (error) {
      console.error(error);
    } finally {
      this.isReading = false;
    }
  }
}
