import { Component, type ElementRef, afterRenderEffect, computed, input, viewChild } from '@angular/core';
import { FieldBase, FieldFrame } from './base.ts';

export interface Choice<V> {
  readonly value: V;
  readonly text: string;
}

/** `<app-choice label="Statut" [choices]="statuts" [(value)]="enfant.statut" />`: one of a few values. */
@Component({
  selector: 'app-choice',
  imports: [FieldFrame],
  template: `
    <app-field-frame [of]="this">
      <select
        #entry
        class="entry"
        [id]="id"
        [disabled]="disabled() || readonly()"
        [attr.aria-required]="required() || null"
        [attr.aria-invalid]="!!problems().length || null"
        [attr.aria-describedby]="id + '-notes'"
        (change)="value.set(offered()[entry.selectedIndex].value)"
      >
        @for (choice of offered(); track $index) {
          <option>{{ choice.text }}</option>
        }
      </select>
    </app-field-frame>
  `,
  styleUrl: './entry.scss',
})
export class ChoiceField<V> extends FieldBase<V> {
  readonly choices = input.required<readonly Choice<V>[]>();
  /** What stands for no choice; without it a choice can't be taken back. */
  readonly empty = input<string>();

  /** A number and its text form are the same choice. */
  private readonly isCurrent = ({ value }: Choice<V | null>) => {
    const [own, current] = [value, this.value()].map((one) => String(one ?? ''));
    // Records have one text form for all of them.
    return value === this.value() || (own === current && own !== String({}));
  };

  protected readonly offered = computed((): readonly Choice<V | null>[] => {
    const choices = this.choices();
    const isOpen = !this.readonly() && !this.disabled();
    const none = { value: null, text: this.empty() || (choices.length || !isOpen ? '' : 'Aucun choix') };
    if (this.empty() !== undefined || (this.value() ?? null) === null) return [none, ...choices];
    // A value that is no longer offered stays what it is until someone chooses another.
    return choices.some(this.isCurrent)
      ? choices
      : [{ value: this.value(), text: withoutText(this.value(), choices) }, ...choices];
  });
  private readonly entry = viewChild.required<ElementRef<HTMLSelectElement>>('entry');

  constructor() {
    super();
    // "No choice" leaves the list once something is chosen: the browser by itself would show the one that follows.
    afterRenderEffect(() => {
      this.entry().nativeElement.selectedIndex = this.offered().findIndex(this.isCurrent);
    });
  }
}

/** A number of minutes speaks for itself; the key of a closed group tells nobody anything. */
function withoutText(value: unknown, choices: readonly Choice<unknown>[]): string {
  const isSpeaking = choices.some((choice) => choice.text.includes(String(choice.value)));
  return isSpeaking ? String(value) : choices.length ? "(n'est plus offert)" : '';
}
