import { Component, computed, input } from '@angular/core';
import type { Choice } from '#kit/fields/choice';
import { Icon } from '#kit/icons/icon';

/** How near a due date is, as the server tells it. */
export const rappelStatuts: readonly Choice<number>[] = [
  { value: 0, text: '' },
  { value: 1, text: 'Délai de rappel atteint' },
  { value: 2, text: 'Échéance dépassée' },
];

const getRappelStatutDescription = (statut: number | null | undefined): string =>
  rappelStatuts.find(({ value }) => value === statut)?.text ?? '';

/** The sign of a due date that comes near or has passed: `<app-rappel [statut]="ligne.rappelStatut" />` */
@Component({
  selector: 'app-rappel',
  template: `
    @if (description(); as text) {
      <app-icon
        [class.late]="statut() === 2"
        [name]="statut() === 2 ? 'fa-exclamation-triangle' : 'fa-exclamation-circle'"
        [label]="text"
        [title]="text"
      />
    }
  `,
  styles: `
    /* The thin edge keeps the light signs visible on white. */
    app-icon {
      font-size: 1.2rem;
      color: #4fbbd4;
      stroke: #1d5c6b;
      stroke-width: 8;
    }
    .late {
      color: #faa604;
      stroke: #7a4b00;
    }
  `,
  imports: [Icon],
})
export class Rappel {
  readonly statut = input<number | null>();
  protected readonly description = computed(() => getRappelStatutDescription(this.statut()));
}
