import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { injectClose } from './parts/close.ts';
import { ModalFrame } from './parts/modalFrame.ts';

/** The shell's settings, for administrators; a dialog, and a page of its own address. Not there yet: it says so. */
@Component({
  selector: 'app-settings',
  imports: [ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'SETTINGS' | translate" (closed)="close()">
      <p>{{ 'SETTINGS_NOT_YET' | translate }}</p>
    </app-modal-frame>
  `,
})
export class SettingsPage {
  protected readonly close = injectClose();
}
