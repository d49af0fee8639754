import { Component } from '@angular/core';
import { DialogRef } from '@angular/cdk/dialog';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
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
  private readonly dialog = inject(DialogRef, { optional: true });
  private readonly router = inject(Router);

  protected close(): void {
    if (this.dialog) this.dialog.close();
    else void this.router.navigateByUrl('/menu/sub');
  }
}
