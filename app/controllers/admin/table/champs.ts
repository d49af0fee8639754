import { Component, booleanAttribute, computed, input } from '@angular/core';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { CheckField } from '#kit/fields/check';
import { Field } from '#kit/fields/field';
import { fieldLabel } from '../../../services/fieldDictionary.ts';
import type { Champ, Ligne } from './listes.ts';

/** The fields of a row, one under another. */
@Component({
  selector: 'app-champs',
  template: `
    @for (champ of champs(); track champ.name) {
      @let locked = synchronised() && !champ.own;
      @if (champ.kind === 'check') {
        <app-check
          [label]="label(champ)"
          [readonly]="locked"
          [value]="$any(values()[champ.name])"
          (valueChange)="values()[champ.name] = $event"
        />
      } @else {
        <app-field
          [kind]="champ.kind"
          [label]="label(champ)"
          [required]="!!champ.required"
          [placeholder]="champ.placeholder ?? ''"
          [readonly]="locked"
          [rows]="champ.rows ?? 1"
          [min]="0"
          [max]="champ.max"
          [value]="$any(values()[champ.name])"
          (valueChange)="values()[champ.name] = $event"
          [problemsOf]="$any([ligne(), champ.name])"
        />
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
  `,
  imports: [CheckField, Field, ProblemsOf],
})
export class Champs {
  readonly ligne = input.required<Ligne>();
  /** Says what the fields are called. */
  readonly type = input.required<string>();
  readonly champs = input.required<readonly Champ[]>();
  readonly synchronised = input(false, { transform: booleanAttribute });

  protected readonly values = computed(() => this.ligne() as unknown as Record<string, unknown>);
  protected readonly label = ({ name }: Champ): string => fieldLabel(this.type(), name);
}
