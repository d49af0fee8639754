import { Component, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { MenuPage } from './menu.ts';

/** Opens the side menu, wherever it stands. */
@Component({
  selector: 'app-side-menu-button',
  imports: [Icon, MatIconButton, TranslatePipe],
  template: `
    <button
      matIconButton
      type="button"
      id="btnMainMenu"
      [attr.aria-label]="'MENU' | translate"
      (click)="menu.mainMenu().open()"
    >
      <app-icon name="fa-bars" />
    </button>
  `,
  styles: 'button { color: inherit; }',
})
export class SideMenuButton {
  protected readonly menu = inject(MenuPage);
}
