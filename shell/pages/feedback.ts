import { Component, inject } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import { AppConfig } from '../core/config.ts';
import { StorageService } from '../core/storage.ts';
import { SideMenuButton } from './menu/sideMenuButton.ts';

/** Tells whom to write to: parents their daycare, staff our support. */
@Component({
  selector: 'app-feedback',
  imports: [Icon, ShowMarkup, SideMenuButton, TranslatePipe],
  template: `
    <header>
      <app-side-menu-button />
      <h1>{{ 'SEND_FEEDBACK' | translate }}</h1>
    </header>
    <div class="notice">
      <app-icon name="fa-circle-exclamation" />
      <p [markup]="notice"></p>
    </div>
  `,
  styleUrl: './smallPage.scss',
})
export class FeedbackPage {
  protected readonly notice = sanitize(
    inject(TranslateService).instant(
      inject(StorageService).is_contact() ? 'TECH_SUPPORT_WARNING_TO_CONTACT' : 'WRITE_TO_VELMORA',
      { email: inject(AppConfig).environment.supportEmail },
    ),
  );
}
