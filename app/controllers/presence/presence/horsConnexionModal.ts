import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

/** What becomes of the attendance that was recorded without a connection. Closing it leaves everything as it is. */
@Component({
  selector: 'app-hors-connexion-modal',
  templateUrl: './horsConnexionModal.html',
  styleUrl: './horsConnexionModal.scss',
  imports: [MatButton, ModalFrame],
})
export class HorsConnexionModal {
  readonly modal = inject<Modal<void, 'save' | 'cancel' | 'document'>>(Modal);
  protected readonly advanceDiv = signal(false);
}
