import { Component, computed, input } from '@angular/core';

/**
 * `<app-icon name="fa-user-clock" />`: as large as the text around it, in its colour.
 * Next to a text it is decoration; alone it takes a `label` for those who don't see it.
 * The build gathers the icons from the names that stand whole in the sources; `loadIcons` brings them.
 */
@Component({
  selector: 'app-icon',
  template: '<svg><use [attr.href]="address()" /></svg>',
  styles: `
    :host {
      display: inline-block;
      width: 1.25em;
      height: 1.25em;
      vertical-align: -0.25em;
      flex: none;
    }
    svg {
      display: block;
      width: 100%;
      height: 100%;
      fill: currentColor;
    }
  `,
  host: {
    '[attr.role]': 'label() ? "img" : null',
    '[attr.aria-label]': 'label() || null',
    '[attr.aria-hidden]': 'label() ? null : true',
  },
})
export class Icon {
  /** With or without its `fa-`. */
  readonly name = input.required<string>();
  readonly label = input('');
  protected readonly address = computed(() => `#fa-${this.name().replace(/^fa-/, '')}`);
}
