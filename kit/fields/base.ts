import {
  Component,
  Directive,
  type Signal,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  model,
} from '@angular/core';
import { pressed } from '../gestures/pressed.ts';

let count = 0;

/** Stands beside a field and knows what is wrong with its value. */
export abstract class FieldProblems {
  abstract readonly problems: Signal<readonly string[]>;
}

/** What all fields have: a label, a value and what is wrong with it. */
@Directive()
export abstract class FieldBase<V> {
  readonly label = input.required<string>();
  /** `[(value)]="enfant.prenom"` */
  readonly value = model<V | null>(null);
  /** What validation says of the value. */
  readonly messages = input<string | readonly string[] | null>();
  readonly hint = input('');
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly readonly = input(false, { transform: booleanAttribute });
  /** For fields in a table, whose heading says it already. */
  readonly hideLabel = input(false, { transform: booleanAttribute });

  private readonly known = inject(FieldProblems, { optional: true, self: true });
  readonly id = `field-${++count}`;
  readonly problems = computed(() => [
    ...this.refusals(),
    ...[this.messages() ?? []].flat(),
    ...(this.known?.problems() ?? []),
  ]);
  /** The same as the page tells it: messages come and go between two taps, since they move what stands below. */
  readonly told = linkedSignal<{ now: readonly string[]; isStill: boolean }, readonly string[]>({
    source: () => ({ now: this.problems(), isStill: pressed() }),
    computation: ({ now, isStill }, before) => (isStill && before ? before.value : now),
  });

  /** What the field itself does not accept. */
  protected refusals(): readonly string[] {
    return [];
  }
}

/** Label, border and messages around the entry of a field. */
@Component({
  selector: 'app-field-frame',
  templateUrl: './frame.html',
  styleUrl: './frame.scss',
})
export class FieldFrame {
  readonly of = input.required<Omit<FieldBase<unknown>, 'value'>>();
}
