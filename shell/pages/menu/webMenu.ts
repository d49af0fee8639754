import { Component, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { StorageService } from '../../core/storage.ts';
import { Logo } from '../parts/logo.ts';
import { ActionBar } from './actionBar.ts';
import { FrameService } from './frameService.ts';
import { InstallationButton } from './installationButton.ts';
import { ProfilePopupComponent } from './profileButton.ts';
import { SideMenuButton } from './sideMenuButton.ts';
import { Tabs } from './tabs.ts';

/** The header of the desktop layout: the menu groups, and below them the entries of the active one. */
@Component({
  selector: 'app-web-menu',
  imports: [
    ActionBar,
    Icon,
    InstallationButton,
    Logo,
    MatIconButton,
    ProfilePopupComponent,
    SideMenuButton,
    Tabs,
    TranslatePipe,
  ],
  templateUrl: './webMenu.html',
  styleUrl: './bar.scss',
})
export class WebMenuComponent {
  protected readonly frame = inject(FrameService);
  protected readonly state = this.frame.state;
  protected readonly is_bc = inject(StorageService).is_bc();
}
