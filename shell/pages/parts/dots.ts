import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Three dots that stand for a button's label while its action runs. */
@Component({
  selector: 'app-dots',
  imports: [TranslatePipe],
  template: `<i></i><i></i><i></i><span>{{ 'LOADING' | translate }}</span>`,
  styles: `
    :host {
      display: inline-flex;
      gap: 0.375rem;
    }
    i {
      width: 0.5rem;
      height: 0.5rem;
      border-radius: 50%;
      background: var(--mat-sys-primary);
      animation: dots 1.2s infinite;
      &:nth-child(2) {
        animation-delay: 0.2s;
      }
      &:nth-child(3) {
        animation-delay: 0.4s;
      }
    }
    span {
      position: absolute;
      clip-path: inset(50%);
    }
    @keyframes dots {
      30% {
        opacity: 0.25;
      }
    }
  `,
})
export class Dots {}
