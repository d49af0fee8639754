import { Component, inject } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import type { Installation } from '../../services/security.ts';

interface Params {
  readonly installations: readonly Installation[];
  readonly current: string | null;
}

@Component({
  selector: 'app-installation-modal',
  templateUrl: './installationModal.html',
  imports: [Icon, ModalFrame],
})
export class InstallationModal {
  readonly modal = inject<Modal<Params, Installation>>(Modal);
}
