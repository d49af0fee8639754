/*
 * Sets up the attendance screen and hands the framework one load routine through activate(). The
 * five providers belong to this component, so each opening of the screen gets fresh instances,
 * which the components under it share.
 */
import { Component, inject } from '@angular/core';
import { activate } from '../../layout/activate.ts';
import { Alphabet } from './alphabet.ts';
import { Barre } from './barre.ts';
import { Direct } from './direct.ts';
import { GroupeAffiche } from './groupe.ts';
import { Jour } from './jour.ts';
import { Saisie } from './saisie.ts';
import { Selection } from './selection.ts';
import { Verifications } from './verifications.ts';

/** Today's attendance: every group with its children, and one tap for an arrival or a departure. */
@Component({
  selector: 'app-presence',
  templateUrl: './presence.html',
  styleUrl: './presence.scss',
  imports: [Alphabet, Barre, GroupeAffiche],
  providers: [Direct, Jour, Saisie, Selection, Verifications],
})
export class Presence {
  protected readonly jour = inject(Jour);
  protected readonly selection = inject(Selection);
  private readonly direct = inject(Direct);
  private readonly verifications = inject(Verifications);

  constructor() {
    activate({
      title: 'Présence',
      autosave: true,
      showOfflineMode: true,
      showWhenRefreshing: true,
      prime: false,
      // The order matters: the selection is initialised only once the day's load has ended, and a
      // failed load stops both later steps. The verifications are started without being awaited,
      // so they don't hold up the end of the load.
      load: async (forceRemote) => {
        await this.direct.during(() => this.jour.load(forceRemote));
        this.selection.initialize();
        void this.verifications.load();
      },
    });
  }
}
