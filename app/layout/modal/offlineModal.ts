import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';

interface Params {
  readonly isOnline: boolean;
  readonly hasInternetConnection: boolean;
}

/** Remembered between openings: who needed the help once needs it again. */
const showHelp = signal(false);

@Component({
  selector: 'app-offline-modal',
  templateUrl: './offlineModal.html',
  imports: [MatButton, ModalFrame],
})
export class OfflineModal {
  readonly modal = inject<Modal<Params, 'goOnline' | 'sentToTolvanex'>>(Modal);
  protected readonly showHelp = showHelp;
}
