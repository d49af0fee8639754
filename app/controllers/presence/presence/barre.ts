import { CdkMenu, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { pageWidth } from '#kit/media/pageWidth';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { Cloche } from '../avis/cloche.ts';
import { HistoriqueBouton } from './historiqueBouton.ts';
import { Jour } from '../jour/jour.ts';
import { heuresDe } from '../jour/periodesScolaires.ts';
import { Lots } from './lots.ts';
import { Selection } from '../jour/selection.ts';

/** The tools above the cards: children or employees, which group, which period of the school day. */
@Component({
  selector: 'app-barre',
  templateUrl: './barre.html',
  styleUrl: './barre.scss',
  imports: [CdkMenu, CdkMenuItemRadio, CdkMenuTrigger, Cloche, DesktopLink, HistoriqueBouton, Icon, Lots],
})
export class Barre {
  protected readonly jour = inject(Jour);
  protected readonly selection = inject(Selection);

  protected readonly isEnfant = computed(() => this.jour.filteredPersonneType() === -1);
  /** Schools have the groups in a row of buttons, where there is room for it. */
  protected readonly hasGroupMenu = computed(
    () => this.isEnfant() && (!this.jour.isSchool() || pageWidth() < 768),
  );
  protected readonly periodes = computed(() =>
    this.jour.orderedService().map((service) => ({
      service,
      heures: heuresDe(service),
    })),
  );
}
