import { Component, computed, inject } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { Database } from '../../../services/database.ts';
import { Avis } from './avis.ts';
import { Jour } from '../jour/jour.ts';

/** The way to parents' notices, also when there is nothing new. */
@Component({
  selector: 'app-cloche',
  template: `
    @if (isShown()) {
      <button
        class="choix"
        id="ButtonPresenceHophop"
        type="button"
        aria-label="Notifications"
        [class.panne]="avis.isHophopOffline()"
        (click)="avis.showNotifications()"
      >
        <app-icon name="fa-bell" />
        @if (avis.affiches().length; as count) {
          <b>{{ count }}</b>
        }
      </button>
    }
  `,
  styleUrl: '../presence/barre.scss',
  styles: `
    .panne app-icon {
      color: maroon;
    }
  `,
  imports: [Icon],
})
export class Cloche {
  private readonly jour = inject(Jour);
  protected readonly avis = inject(Avis);
  private readonly isOnline = inject(Database).isOnline;
  protected readonly isShown = computed(
    () => this.avis.notificationActive() && this.isOnline() && this.jour.filteredPersonneType() === -1,
  );
}
