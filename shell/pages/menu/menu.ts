import { Component, computed, inject, viewChild } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { Router, RouterOutlet } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { AppConfig } from '../../core/config.ts';
import { ModalService } from '../../core/modal.ts';
import { modals } from '../../core/modals.ts';
import { defaultUrl } from '../../core/profileStep.ts';
import { PushNotificationService } from '../../core/pushNotification.ts';
import { StorageService } from '../../core/storage.ts';
import { openBrowser } from '../parts/browser.ts';
import { Logo } from '../parts/logo.ts';
import { Sheet } from '../parts/sheet.ts';
import { type Product, productsOf } from '../shortcuts/products.ts';
import { FrameService } from './frameService.ts';

/** Everything that a signed-in user sees: the side menu, and the pages beside it. */
@Component({
  selector: 'app-menu',
  templateUrl: './menu.html',
  styleUrls: ['../parts/rows.scss', './menu.scss'],
  imports: [Icon, Logo, MatSlideToggle, RouterOutlet, Sheet, TranslatePipe],
})
export class MenuPage {
  private readonly config = inject(AppConfig);
  private readonly modals = inject(ModalService);
  private readonly router = inject(Router);
  protected readonly frame = inject(FrameService);
  protected readonly storage = inject(StorageService);

  readonly mainMenu = viewChild.required(Sheet);

  protected readonly version = this.config.version;
  protected readonly applicationName = computed(() => {
    if (this.storage.is_bc()) return 'Tolvanex BC';
    return this.config.isSchoolMode ? 'Tolvanex École' : 'Tolvanex ZIV';
  });
  /** The other products; the school edition has its own address and is not offered from inside. */
  protected readonly products = productsOf(this.config.isSchoolMode).filter(({ link }) => link !== 'ecole');

  constructor() {
    void inject(PushNotificationService).initPushNotif();
  }

  protected openFrame(): void {
    this.frame.showFrame();
    void this.router.navigateByUrl(defaultUrl, { replaceUrl: true });
  }

  protected openProduct({ link }: Product): void {
    openBrowser(this.config.environment.links[link]);
  }

  protected openSettings(): void {
    void this.modals.openFrom(modals.SettingsPage);
  }

  protected openAbout(): void {
    void this.modals.openFrom(modals.AboutPage);
  }

  protected setNewMenu(on: boolean): void {
    void this.storage.newMenu.set(String(on));
  }
}
