import { Component, inject, input } from '@angular/core';
import { Common } from '../../../common/common.ts';
import { minutesToHours } from '../../../common/texts.ts';
import type { SituationBanque } from '../service/ftService.ts';
import { showDetailBanque } from './detailBanque.ts';

/** A card for each balance of an employee that holds now; a tap shows what counts in it. */
@Component({
  selector: 'app-cartes-banques',
  template: `
    @for (banque of banques(); track banque.solde.row) {
      @let holds = banque.minimum < banque.available && banque.available < banque.maximum;
      <button type="button" [class.danger]="!holds" (click)="showDetailBanque(common, banque.solde)">
        <b>{{ banque.name }}</b>
        <small>{{ banque.detail }}</small>
        <span>{{ minutesToHours(floor(banque.used)) }} <small>courant</small></span>
        <span>{{ minutesToHours(floor(banque.available)) }} <small>solde</small></span>
      </button>
    }
  `,
  styleUrl: './cartesBanques.scss',
})
export class CartesBanques {
  readonly banques = input.required<readonly SituationBanque[]>();
  protected readonly common = inject(Common);
  protected readonly showDetailBanque = showDetailBanque;
  protected readonly floor = Math.floor;
  protected readonly minutesToHours = minutesToHours;
}
