import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConfig } from '../core/config.ts';
import { ModalService } from '../core/modal.ts';
import { openBrowser } from './parts/browser.ts';
import { injectClose } from './parts/close.ts';
import { Logo } from './parts/logo.ts';
import { ModalFrame } from './parts/modalFrame.ts';
import { openPolicy } from './parts/policies.ts';

/** Version, policies and rights; a dialog, and a page of its own address. */
@Component({
  selector: 'app-about',
  imports: [Logo, MatButton, ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'ABOUT_INFOS' | translate" (closed)="close()">
      <button
        matButton
        class="site"
        type="button"
        [attr.aria-label]="'WEB_SITE' | translate"
        (click)="openTolvanex()"
      >
        <app-logo />
      </button>
      <h3>Version {{ version }}</h3>
      <button
        matButton="filled"
        class="policy"
        type="button"
        (click)="openPolicy(modals, 'PRIVACY_POLICY_LONG', links.privacy)"
      >
        {{ 'PRIVACY_POLICY_LONG' | translate }}
      </button>
      <button
        matButton="filled"
        class="policy"
        type="button"
        (click)="openPolicy(modals, 'TERMS_OF_USE_LONG', links.terms)"
      >
        {{ 'TERMS_OF_USE_LONG' | translate }}
      </button>
      <small>{{ 'ALL_RIGHTS_RESERVED' | translate }}<br />{{ 'RIGHTS_DETAIL' | translate }}</small>
    </app-modal-frame>
  `,
  styles: `
    :host {
      display: grid;
      justify-content: center;
      text-align: center;
    }
    .site {
      height: auto;
      padding: 1rem;
      font-size: 2rem;
    }
    h3 {
      margin: 0 0 1.5rem;
      font: var(--mat-sys-title-medium);
    }
    .policy {
      width: 100%;
      height: 3rem;
      margin-top: 0.75rem;
    }
    small {
      display: block;
      margin-top: 1.5rem;
      color: var(--app-quiet);
    }
  `,
})
export class AboutPage {
  private readonly config = inject(AppConfig);
  protected readonly modals = inject(ModalService);
  protected readonly links = this.config.environment.links;
  protected readonly openPolicy = openPolicy;
  protected readonly close = injectClose();
  protected readonly version = this.config.version;

  protected openTolvanex(): void {
    openBrowser(this.links.site);
  }
}
