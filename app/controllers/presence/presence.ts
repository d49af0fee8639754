import { Component, inject } from '@angular/core';
import { activate } from '../../layout/activate.ts';
import { Carte } from './carte.ts';
import { Direct } from './direct.ts';
import { Jour } from './jour.ts';
import { Saisie } from './saisie.ts';

/** Today's attendance: every group with its children, and one tap for an arrival or a departure. */
@Component({
  selector: 'app-presence',
  templateUrl: './presence.html',
  styleUrl: './presence.scss',
  imports: [Carte],
  providers: [Direct, Jour, Saisie],
})
export class Presence {
  protected readonly jour = inject(Jour);
  private readonly direct = inject(Direct);

  constructor() {
    activate({
      title: 'Présence',
      autosave: true,
      showOfflineMode: true,
      showWhenRefreshing: true,
      prime: false,
      load: async (forceRemote) => {
        await this.jour.load(forceRemote);
        this.direct.start();
      },
    });
  }
}
