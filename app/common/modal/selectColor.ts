import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ColourPicker } from '#kit/colour/colourPicker';
import { ModalFrame } from './frame.ts';
import { Modal } from './modal.ts';

@Component({
  selector: 'app-select-color',
  template: `
    <app-modal title="Couleur">
      <app-colour-picker large [(selected)]="color" />
      <button
        modalActions
        matButton="filled"
        id="ButtonColorOK"
        type="button"
        (click)="modal.close({ color: color() })"
      >
        OK
      </button>
    </app-modal>
  `,
  imports: [ColourPicker, MatButton, ModalFrame],
})
export class SelectColor {
  readonly modal = inject<Modal<{ selected: string | null }, { color: string | null }>>(Modal);
  protected readonly color = signal(this.modal.params.selected);
}
