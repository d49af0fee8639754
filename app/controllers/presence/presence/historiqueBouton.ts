/*
 * Shows administrators a button that gathers the people of the current choice and passes them,
 * with the day's options, to the history dialog.
 */
import { Component, computed, inject } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { Jour } from '../jour/jour.ts';
import { Selection } from '../jour/selection.ts';

/** Opens the list of corrected hours, for administrators. */
@Component({
  selector: 'app-historique-bouton',
  template: `
    @if (isShown()) {
      <button class="choix" type="button" (click)="showHistoriqueModifDialog()">
        <app-icon name="fa-history" />
        <span>Historique des modifications</span>
      </button>
    }
  `,
  styleUrl: './barre.scss',
  imports: [Icon],
})
export class HistoriqueBouton {
  private readonly common = inject(Common);
  private readonly jour = inject(Jour);
  private readonly selection = inject(Selection);
  /**
   * Needs both the configuration switch and the administrator right; the right is read through a
   * signal, so the button follows it.
   */
  protected readonly isShown = computed(
    () => config.presence.isPresenceHistoryActivated && this.jour.droits().hasAdmin,
  );

  /** Of the group on the screen, or of everybody when no single one is chosen. */
  protected async showHistoriqueModifDialog(): Promise<void> {
    // Imported on the click, so the dialog's code is not loaded for those who never open it.
    const { HistoriqueModal } = await import('./historiqueModal.ts');
    const type = this.jour.filteredPersonneType();
    const groupes = this.jour.groupes().filter(({ personne_type_id }) => personne_type_id === type);
    // Searched only among groups of the type on screen. A current group of another type, or none,
    // finds nothing, and everybody of that type is taken instead.
    const chosen = groupes.find(({ id }) => id === this.selection.currentGroupe());
    const personnes = (chosen ? [chosen] : groupes).flatMap((groupe) => groupe.personnes);
    await this.common.showUibModal(HistoriqueModal, { personnes, options: this.jour.options() });
  }
}
