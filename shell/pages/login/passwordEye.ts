import { Component, model } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';

/** Shows and hides a typed password: an eye while it is hidden, a crossed one while it can be read. */
@Component({
  selector: 'app-password-eye',
  imports: [Icon, MatIconButton, TranslatePipe],
  template: `
    <button
      matIconButton
      type="button"
      [attr.aria-label]="(type() === 'text' ? 'HIDE_PASSWORD' : 'SHOW_PASSWORD') | translate"
      (click)="type.set(type() === 'text' ? 'password' : 'text')"
    >
      <app-icon [name]="type() === 'text' ? 'fa-eye-slash' : 'fa-eye'" />
    </button>
  `,
})
export class PasswordEye {
  readonly type = model.required<'password' | 'text'>();
}
