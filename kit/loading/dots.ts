import { Component, input } from '@angular/core';

/** Three dots: something is on its way. They are as large as the text around them. */
@Component({
  selector: 'app-dots',
  template: '<i></i><i></i><i></i><span>{{ label() }}</span>',
  styles: `
    :host {
      display: inline-flex;
      gap: 0.4em;
    }
    i {
      width: 0.5em;
      height: 0.5em;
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
        transform: scale(0.75);
      }
    }
  `,
})
export class Dots {
  /** For screen readers. */
  readonly label = input('Chargement');
}
