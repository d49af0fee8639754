import { Component, inject, input } from '@angular/core';
import { AppConfig } from '../../core/config.ts';

/** Our mark and name; the school edition has its own colour and says so. */
@Component({
  selector: 'app-logo',
  template: `
    <img [src]="'assets/images/logo' + (isSchool ? '-ecole' : '') + '.svg'" alt="" />
    @if (!small()) {
      <span
        >Tolvanex
        @if (isSchool) {
          <small>École</small>
        }
      </span>
    } @else {
      <span class="hidden">Tolvanex</span>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: 0.35em;
      font-weight: 700;
      letter-spacing: -0.02em;
      line-height: 1;
      white-space: nowrap;
    }
    img {
      width: 1.45em;
      height: 1.45em;
      border-radius: 27%;
      box-shadow: 0 0 0 0.08em rgb(255 255 255 / 30%);
    }
    small {
      margin-left: 0.3em;
      font-size: 0.7em;
      font-weight: 500;
      letter-spacing: 0;
    }
    .hidden {
      position: absolute;
      clip-path: inset(50%);
    }
  `,
})
export class Logo {
  /** The mark alone. */
  readonly small = input(false);
  protected readonly isSchool = inject(AppConfig).isSchoolMode;
}
