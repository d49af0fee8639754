import { Component, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { StorageService } from '../../core/storage.ts';
import { Logo } from '../parts/logo.ts';
import { keyboardShown } from './keyboard.ts';
import { ActionBar } from './actionBar.ts';
import { FrameService } from './frameService.ts';
import { InstallationButton } from './installationButton.ts';
import { ProfilePopupComponent } from './profileButton.ts';
import { SideMenuButton } from './sideMenuButton.ts';
import { Tabs } from './tabs.ts';

/** The header of the phone layout; in the classic style the entries of the active group stand below it. */
@Component({
  selector: 'app-mobile-menu-header',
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
  templateUrl: './mobileMenuHeader.html',
  styleUrl: './bar.scss',
})
export class MobileMenuHeaderComponent {
  protected readonly frame = inject(FrameService);
  protected readonly state = this.frame.state;
  protected readonly is_bc = inject(StorageService).is_bc();
  protected readonly keyboardShown = keyboardShown();
}
