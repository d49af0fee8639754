import { Injectable, inject, untracked } from '@angular/core';
import { lookAgain } from '#kit/timing/lookAgain';
import { Datacontext } from '../../../services/datacontext.ts';

/** Brings the allergies that the office enters during the day to a screen that stays open. */
@Injectable()
export class SuiviAllergies {
  private readonly datacontext = inject(Datacontext);

  constructor() {
    lookAgain(async () => {
      const { allergie_personne, database } = this.datacontext;
      if (!untracked(database.isOnline)) return;
      await allergie_personne.getAll({ forceRemote: true, expands: 'allergie', inBackground: true });
    });
  }
}
