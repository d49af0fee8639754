import { Component, InjectionToken, inject } from '@angular/core';
import { Icon } from './icon.ts';

/** The icon of the menu entry that is open. A dialog has none. */
export const EMPTY_ICON = new InjectionToken<() => string | undefined>('emptyIcon');

/** Stands above the sentence of a screen without rows: `<app-empty-icon />`. */
@Component({
  selector: 'app-empty-icon',
  template: `
    @if (icon?.(); as name) {
      <app-icon [name]="name" />
    }
  `,
  styles: `
    app-icon {
      display: block;
      margin: 12px auto;
      font-size: 3rem;
      opacity: 0.35;
    }
  `,
  host: { style: 'display: block' },
  imports: [Icon],
})
export class EmptyIcon {
  protected readonly icon = inject(EMPTY_ICON, { optional: true });
}
