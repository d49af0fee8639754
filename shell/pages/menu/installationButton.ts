import { Component, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { FrameService } from './frameService.ts';

/** Names the installation whose data shows, and opens the choice of another one. */
@Component({
  selector: 'app-installation-button',
  imports: [Icon, MatButton, TranslatePipe],
  template: `
    @let name =
      frame.state().allInstallation ? ('ALL_INSTALLATON' | translate) : frame.state().installationName;
    <button
      matButton
      type="button"
      id="btnOpenInstallations"
      [attr.aria-label]="('CHANGE_INSTALLATION' | translate) + ' ' + name"
      (click)="frame.openInstallations()"
    >
      <div>
        <app-icon name="fa-building" />
        @if (!iconOnly() || frame.state().allInstallation) {
          <span>{{ name }}</span>
        }
      </div>
    </button>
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
  /** The name shows only when it stands for all installations. */
  readonly iconOnly = input(false);
  protected readonly frame = inject(FrameService);
}
