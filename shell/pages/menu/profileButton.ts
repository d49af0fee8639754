import { Component, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { StorageService } from '../../core/storage.ts';
import { Sheet } from '../parts/sheet.ts';
import { FrameService } from './frameService.ts';

/** The user's own menu: account, help, sign-out. */
@Component({
  selector: 'app-profile-popup',
  imports: [Icon, MatIconButton, Sheet, TranslatePipe],
  template: `
    <button
      matIconButton
      type="button"
      id="btnProfile"
      [attr.aria-label]="'PROFILE_MENU' | translate"
      (click)="sheet.open($event)"
    >
      <app-icon name="fa-circle-user" />
    </button>
    <app-sheet #sheet [label]="'PROFILE_MENU' | translate">
      <p>{{ email() }}</p>
      @if (!frame.state().showEmptyHeader) {
        <!-- Who has no role has no screens. -->
        <button class="row" type="button" id="btnAccount" (click)="frame.account()">
          <app-icon name="fa-user-gear" />{{ 'ACCOUNT_SETTINGS' | translate }}
        </button>
      }
      <button class="row" type="button" id="btnHelp" (click)="frame.help()">
        <app-icon name="fa-circle-question" />{{ 'HELP' | translate }}
      </button>
      <button class="row" type="button" id="btnLogout" (click)="frame.logout()">
        <app-icon name="fa-right-from-bracket" />{{ 'LOGOUT' | translate }}
      </button>
    </app-sheet>
  `,
  styleUrl: '../parts/rows.scss',
})
export class ProfilePopupComponent {
  protected readonly frame = inject(FrameService);
  protected readonly email = inject(StorageService).email;
}
