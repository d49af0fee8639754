import { Component, input, output } from '@angular/core';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Choice } from '#kit/fields/choice';

/** `<app-choix label="Enfants" [choices]="…" [value]="…" (chosen)="…" />`: all answers show, and a tap applies one. */
@Component({
  selector: 'app-choix',
  template: `
    <span>{{ label() }}</span>
    <mat-button-toggle-group
      hideSingleSelectionIndicator
      [attr.aria-label]="label()"
      [value]="value()"
      (change)="chosen.emit($event.value)"
    >
      @for (choice of choices(); track choice.value) {
        <mat-button-toggle [value]="choice.value">{{ choice.text }}</mat-button-toggle>
      }
    </mat-button-toggle-group>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 6px 16px;
      align-items: center;
      min-height: 44px;
      padding-block: 4px;
    }
    span {
      flex: 1 1 260px;
      max-width: 360px;
    }
  `,
  imports: [MatButtonToggle, MatButtonToggleGroup],
})
export class Choix<V> {
  readonly label = input.required<string>();
  readonly choices = input.required<readonly Choice<V>[]>();
  readonly value = input<V | null>();
  readonly chosen = output<V>();
}
