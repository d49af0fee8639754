import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { CheckField } from '#kit/fields/check';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

/** Reports that were signed lack their PDF: shall the server make it? */
@Component({
  selector: 'app-generer-modal',
  template: `
    <app-modal title="Génération des rapports" [cancel]="null">
      <p>Le rapport PDF n'a pas été généré pour {{ modal.params.total }} rapport(s).</p>
      <p>Voulez-vous générer les rapports PDF manquants automatiquement ?</p>
      @if (!modal.params.isInspection) {
        <app-check label="Envoyer le rapport à la RSG par courriel" [(value)]="send" />
      }
      <div modalActions>
        <button matButton="outlined" class="leaves" type="button" (click)="modal.close()">Non</button>
        <button matButton="filled" type="button" (click)="modal.close({ send: !!send() })">Oui</button>
      </div>
    </app-modal>
  `,
  imports: [CheckField, MatButton, ModalFrame],
})
export class GenererModal {
  readonly modal =
    inject<Modal<{ readonly total: number; readonly isInspection: boolean }, { readonly send: boolean }>>(
      Modal,
    );
  protected readonly send = signal<boolean | null>(!this.modal.params.isInspection);
}
