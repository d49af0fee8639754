import { Component, type WritableSignal, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { CheckField } from '#kit/fields/check';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { exclure, inclure, type Parametres } from './parametres.ts';

/** Whom the list proposes. A change holds from the next list on, also when the dialog is cancelled. */
@Component({
  selector: 'app-parametres-dialog',
  template: `
    <app-modal title="Paramètres de la recherche">
      @let parametres = modal.params.parametres();
      <h3>Inclure les employés :</h3>
      @for (choix of inclure; track choix.id) {
        <div>
          <app-check
            [label]="choix.label"
            [value]="parametres.inclus[choix.id]"
            (valueChange)="include(choix.id, !!$event)"
          />
        </div>
      }
      <h3>Exclure les employés :</h3>
      @for (choix of exclure; track choix.id) {
        <div>
          <app-check
            [label]="choix.label"
            [value]="parametres[choix.id]"
            (valueChange)="exclude(choix.id, !!$event)"
          />
        </div>
      }
      <button modalActions matButton="filled" type="button" (click)="modal.close(true)">Mettre à jour</button>
    </app-modal>
  `,
  styles: `
    h3 {
      margin: 12px 0 4px;
      font: var(--mat-sys-title-small);
    }
  `,
  imports: [CheckField, MatButton, ModalFrame],
})
export class ParametresDialog {
  readonly modal = inject<Modal<{ readonly parametres: WritableSignal<Parametres> }, true>>(Modal);
  protected readonly inclure = inclure;
  protected readonly exclure = exclure;

  protected include(id: (typeof inclure)[number]['id'], on: boolean): void {
    this.modal.params.parametres.update((all) => ({ ...all, inclus: { ...all.inclus, [id]: on } }));
  }

  protected exclude(id: (typeof exclure)[number]['id'], on: boolean): void {
    this.modal.params.parametres.update((all) => ({ ...all, [id]: on }));
  }
}
