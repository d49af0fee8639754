import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';

interface Params {
  readonly title: string;
  /** The button with which there may be problems. */
  readonly bouton: string;
  /** Closing it would leave everything as it is; without this, the user has to decide. */
  readonly canWait: boolean;
  /** Whom the changes are about. */
  readonly personnes?: string;
}

/** What becomes of that which was recorded without a connection. */
@Component({
  selector: 'app-hors-connexion-modal',
  templateUrl: './horsConnexionModal.html',
  styleUrl: './horsConnexionModal.scss',
  imports: [MatButton, ModalFrame],
})
export class HorsConnexionModal {
  readonly modal = inject<Modal<Params, 'save' | 'cancel' | 'document'>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly advanceDiv = signal(false);

  /** One tap must not delete a day of visits. */
  protected async effacer(): Promise<void> {
    const message =
      "Tout ce qui a été fait hors-connexion sur cet appareil, par vous ou par une collègue, sera supprimé définitivement. Voulez-vous vraiment l'effacer?";
    if (await this.confirmDialog.agrees(message, 'Effacer')) this.modal.close('cancel');
  }
}
