import { Component, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { FrameService } from './frameService.ts';

/** Names the installation whose data shows, and opens the choice of another one where the screen shows a single one. */
@Component({
  selector: 'app-installation-button',
  imports: [Icon, MatButton, TranslatePipe],
  template: `
    @if (frame.state().allInstallation) {
      <!-- There is nothing to choose. -->
      <div>
        <app-icon name="fa-building" /><span>{{ 'ALL_INSTALLATON' | translate }}</span>
      </div>
    } @else {
      @let name = frame.state().installationName;
      <button
        matButton
        type="button"
        id="btnOpenInstallations"
        [attr.aria-label]="('CHANGE_INSTALLATION' | translate) + ' ' + name"
        (click)="frame.openInstallations()"
      >
        <div>
          <app-icon name="fa-building" />
          @if (!iconOnly()) {
            <span>{{ name }}</span>
          }
        </div>
      </button>
    }
  `,
  styles: `
    :host {
      min-width: 0;
    }
    button {
      max-width: 100%;
      min-width: 2.75rem;
    }
    div {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      min-width: 0;
      font: var(--mat-sys-label-large);
    }
    app-icon {
      flex: none;
    }
    span {
      max-width: 16rem;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class InstallationButton {
  /** Without the name of the one installation. */
  readonly iconOnly = input(false);
  protected readonly frame = inject(FrameService);
}
