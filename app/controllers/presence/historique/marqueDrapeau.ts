import { Component, computed, input } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import type { Drapeau } from './validation.ts';

const icons = {
  A: 'fa-circle-exclamation',
  E: 'fa-triangle-exclamation',
  T: 'fa-upload',
  C: 'fa-sync',
} as const;

/** What is to be known of a record at a glance: a warning, an error, or where its export stands. */
@Component({
  selector: 'app-marque-drapeau',
  template: `
    @if (drapeau(); as drapeau) {
      <app-icon [name]="icon()" [label]="drapeau.description" [class]="drapeau.code" />
    }
  `,
  styles: `
    .A {
      color: var(--app-warning);
    }
    .E {
      color: var(--app-danger);
    }
    .T {
      color: var(--app-success);
    }
    .C {
      animation: turn 2s linear infinite;
    }
    @keyframes turn {
      to {
        rotate: 360deg;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .C {
        animation: none;
      }
    }
  `,
  imports: [Icon],
})
export class MarqueDrapeau {
  readonly drapeau = input.required<Drapeau | null>();
  protected readonly icon = computed(() => icons[this.drapeau()?.code ?? 'A']);
}
