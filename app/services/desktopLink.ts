import { Component, inject, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { config } from '../common/config.ts';
import { Security } from './security.ts';

/** `<app-desktop-link view="EnfantView" />`: inside the desktop host, a button that opens its own view of the same. */
@Component({
  selector: 'app-desktop-link',
  imports: [Icon, MatIconButton],
  styles: `
    :host:empty {
      display: none;
    }
  `,
  template: `
    @if (isBureau) {
      <button matIconButton type="button" aria-label="Ouvrir dans Tolvanex" (click)="open()">
        <app-icon name="fa-desktop" />
      </button>
    }
  `,
})
export class DesktopLink {
  readonly view = input.required<string>();
  private readonly security = inject(Security);
  protected readonly isBureau = config.isBureau;

  protected open(): void {
    void this.security.callDesktopIntegration(this.view());
  }
}
