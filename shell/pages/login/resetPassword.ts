import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormField, MatLabel } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { AlertService } from '../../core/alert.ts';
import { AuthService } from '../../core/auth.ts';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../parts/modalFrame.ts';

/** Has the server send an e-mail with a link to choose a new password. */
@Component({
  selector: 'app-reset-password-modal',
  imports: [Dots, FormsModule, MatButton, MatFormField, MatInput, MatLabel, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'FORGOT_PASSWORD' | translate" (closed)="dialog.close()">
      <form (ngSubmit)="reset()">
        <p class="explanation">{{ 'RESET_PASSWORK_LINK' | translate }}</p>
        <mat-form-field appearance="outline">
          <mat-label>{{ 'EMAIL' | translate }}</mat-label>
          <input
            matInput
            cdkFocusInitial
            name="username"
            type="email"
            autocomplete="username"
            autocapitalize="none"
            [disabled]="busy()"
            [(ngModel)]="username"
          />
        </mat-form-field>
        <button matButton="filled" class="large" id="btnReset" [disabled]="busy() || !username()">
          @if (busy()) {
            <app-dots />
          } @else {
            {{ 'RESET_PASSWORD' | translate }}
          }
        </button>
      </form>
    </app-modal-frame>
  `,
  styleUrl: './form.scss',
})
export class ResetPasswordModalComponent {
  private readonly alerts = inject(AlertService);
  private readonly auth = inject(AuthService);
  protected readonly dialog = inject(DialogRef);

  protected readonly username = signal(inject<{ username?: string }>(DIALOG_DATA).username ?? '');
  protected readonly busy = signal(false);

  protected async reset(): Promise<void> {
    if (this.busy()) return;
    this.busy.set(true);
    const sent = await this.auth.reset(this.username());
    this.busy.set(false);
    void this.alerts.messageConst(sent ? 'CONFIRM_RESET_PASSWORD' : 'ERROR_RESET_PASSWORD');
    if (sent) this.dialog.close();
  }
}
