import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { AppConfig } from '../../core/config.ts';
import { openBrowser } from '../parts/browser.ts';
import { type Product, productsOf } from './products.ts';

/** The maker's other applications: a button that shows their icons, and the list that it opens. */
@Component({
  selector: 'app-app-shortcuts',
  imports: [Icon, TranslatePipe],
  template: `
    <button
      class="opener"
      type="button"
      popovertarget="app-shortcuts"
      [attr.aria-label]="'OTHER_APPS' | translate"
    >
      @for (product of products; track product.name) {
        <span class="tile" [style.background]="product.colour"><app-icon [name]="product.icon" /></span>
      }
    </button>

    <div popover id="app-shortcuts">
      <header>
        <h2>{{ 'OTHER_APPS' | translate }}</h2>
        <button
          class="close"
          type="button"
          popovertarget="app-shortcuts"
          popovertargetaction="hide"
          [attr.aria-label]="'CLOSE' | translate"
        >
          <app-icon name="fa-xmark" />
        </button>
      </header>
      @for (product of products; track product.name) {
        <button class="row" type="button" (click)="open(product)">
          <span class="tile" [style.background]="product.colour"><app-icon [name]="product.icon" /></span>
          {{ product.name }}
        </button>
      }
    </div>
  `,
  styleUrls: ['../parts/rows.scss', './shortcuts.scss'],
})
export class AppShortcutsComponent {
  private readonly config = inject(AppConfig);
  protected readonly products = productsOf(this.config.isSchoolMode);

  protected open({ link }: Product): void {
    openBrowser(this.config.environment.links[link]);
  }
}
