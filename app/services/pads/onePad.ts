import { Directive, inject, viewChild } from '@angular/core';
import { Pad } from '#kit/pads/pad';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Modal } from '../../common/modal/modal.ts';
import { drawingOf } from './signaturePad.ts';

interface Signed {
  signature: string | null;
}

/** A dialog with one pad that must not stay empty. It writes the drawing onto the record and gives true. */
@Directive()
export abstract class OnePad {
  readonly modal = inject<Modal<{ readonly signature: Signed }, true>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly pad = viewChild(Pad);
  protected readonly image = drawingOf(this.modal.params.signature.signature);
  protected abstract readonly refusal: string;

  protected async accept(): Promise<void> {
    const image = this.pad()?.toImage();
    if (!image) {
      await this.confirmDialog.show({ message: this.refusal, okLabel: 'OK' });
      return;
    }
    this.modal.params.signature.signature = image;
    this.modal.close(true);
  }
}
