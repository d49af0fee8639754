import { Component, type WritableSignal, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

export interface OptionsRapport {
  readonly typeAffichage: 'Verticale' | 'Horizontale';
  readonly afficherFtApprouve: boolean;
  readonly afficherSignature: boolean;
}

/** How the report of the timesheets should look. Gives true when it is wanted. */
@Component({
  selector: 'app-rapport-fts',
  template: `
    <app-modal title="Impression de rapports">
      <p>{{ modal.params.count }} Employé(s) sélectionné(s)</p>
      <mat-radio-group
        aria-label="Disposition"
        [value]="options().typeAffichage"
        (change)="set({ typeAffichage: $event.value })"
      >
        <mat-radio-button value="Verticale">Verticale</mat-radio-button>
        <mat-radio-button value="Horizontale">Horizontale</mat-radio-button>
      </mat-radio-group>
      <h3>Option(s)</h3>
      <mat-checkbox
        [checked]="options().afficherFtApprouve"
        (change)="set({ afficherFtApprouve: $event.checked })"
        >Seulement les feuilles de temps approuvées</mat-checkbox
      >
      @if (options().typeAffichage === 'Verticale') {
        <mat-checkbox
          [checked]="options().afficherSignature"
          (change)="set({ afficherSignature: $event.checked })"
          >Afficher la signature</mat-checkbox
        >
      }
      <button modalActions matButton="filled" type="button" (click)="modal.close(true)">Télécharger</button>
    </app-modal>
  `,
  styles: `
    mat-checkbox {
      display: block;
    }
    h3 {
      margin: 16px 0 0;
      font: var(--mat-sys-title-small);
    }
  `,
  imports: [MatButton, MatCheckbox, MatRadioButton, MatRadioGroup, ModalFrame],
})
export class RapportFts {
  readonly modal =
    inject<Modal<{ readonly count: number; readonly options: WritableSignal<OptionsRapport> }, boolean>>(
      Modal,
    );
  protected readonly options = this.modal.params.options;

  protected set(options: Partial<OptionsRapport>): void {
    this.options.update((old) => ({ ...old, ...options }));
  }
}
