import { Component, inject, input } from '@angular/core';
import { AppConfig } from '../../core/config.ts';

/** Our mark and name; the school edition has its own colour and says so. Drawn here, it needs no network. */
@Component({
  selector: 'app-logo',
  template: `
    <svg viewBox="0 0 48 48" aria-hidden="true">
      <rect width="48" height="48" [attr.fill]="isSchool ? '#3d4f9f' : '#0b6b6e'" />
      <path d="M9.5 21.5C14.5 10.5 33.5 10.5 38.5 21.5M24 15v22.5" />
      <circle cx="34" cy="32.5" r="4.7" fill="#ffc04d" />
    </svg>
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
    svg {
      width: 1.45em;
      height: 1.45em;
      border-radius: 27%;
      box-shadow: 0 0 0 0.08em rgb(255 255 255 / 30%);
    }
    path {
      fill: none;
      stroke: #fff;
      stroke-width: 6;
      stroke-linecap: round;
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
