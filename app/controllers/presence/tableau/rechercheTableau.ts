import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressBar } from '@angular/material/progress-bar';
import { prenomNom } from '#domain/rules/noms';
import { config } from '../../../common/config.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';

/** Milliseconds between two searches. */
const interval = 10_000;
/** Searches after which the support staff can help. */
const patience = 6;

/** Waits for a board that does not report yet, and closes when it does. */
@Component({
  selector: 'app-recherche-tableau',
  templateUrl: './rechercheTableau.html',
  styles: 'p { max-width: 44ch; }',
  imports: [MatButton, MatProgressBar, ModalFrame],
})
export class RechercheTableau {
  readonly modal = inject<Modal<void, void>>(Modal);
  private readonly datacontext = inject(Datacontext);
  private readonly count = this.datacontext.tableau.getAllLocalSync().length;
  private readonly searches = signal(0);
  private readonly isSearching = signal(false);
  protected readonly canAskSupport = computed(() => this.searches() >= patience);
  protected readonly address = signal('');

  constructor() {
    const timer = setInterval(() => {
      this.searches.update((searches) => searches + 1);
      void this.search();
    }, interval);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
    void this.search();
    void this.datacontext.personne.getResponsableConnected().then((responsable) => {
      const client = this.datacontext.bureau_coord.getFirstLocal();
      const body = `Nom: ${prenomNom(responsable)}\nClient: ${client?.nom ?? ''} (${client?.id ?? ''})`;
      const subject = "Besoin d'assistance pour activer mon tableau";
      this.address.set(
        `mailto:${config.supportEmail}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`,
      );
    });
  }

  private async search(): Promise<void> {
    if (this.isSearching()) return;
    this.isSearching.set(true);
    try {
      const tableaux = await this.datacontext.tableau.getAll({ forceRemote: true, inBackground: true });
      if (tableaux.length > this.count) this.modal.close();
    } catch (error) {
      console.error(error);
    } finally {
      this.isSearching.set(false);
    }
  }
}
