import { Component, booleanAttribute, input, linkedSignal, model, numberAttribute } from '@angular/core';
import { MatAutocomplete, MatAutocompleteTrigger } from '@angular/material/autocomplete';
import { MatIconButton } from '@angular/material/button';
import { FocusMe } from '../gestures/focusMe.ts';
import { Icon } from '../icons/icon.ts';
import { afterPause } from '../timing/pause.ts';

/** `<app-search-box label="Rechercher un numéro" delay="500" [(value)]="recherche" />`: the text follows once typing pauses. */
@Component({
  selector: 'app-search-box',
  template: `
    <input
      #entry
      [id]="entryId()"
      type="text"
      autocomplete="off"
      enterkeyhint="search"
      [placeholder]="label()"
      [attr.aria-label]="label()"
      [value]="typed()"
      [matAutocomplete]="suggestions()!"
      [matAutocompleteDisabled]="!suggestions()"
      [focusMe]="focused()"
      (input)="type(entry.value)"
      (keydown.enter)="follow.now()"
      (blur)="follow.now()"
    />
    @if (typed()) {
      <button matIconButton type="button" aria-label="Effacer la recherche" (click)="clear(); entry.focus()">
        <app-icon name="fa-times" />
      </button>
    } @else {
      <app-icon name="fa-magnifying-glass" />
    }
  `,
  styleUrl: './searchBox.scss',
  imports: [FocusMe, Icon, MatAutocompleteTrigger, MatIconButton],
})
export class SearchBox {
  /** Says what can be searched; it stands in the empty box. */
  readonly label = input.required<string>();
  readonly value = model('');
  readonly entryId = input('');
  readonly delay = input(0, { transform: numberAttribute });
  /** The list that opens below while someone types. */
  readonly suggestions = input<MatAutocomplete>();
  /** Takes the cursor when it appears. */
  readonly focused = input(false, { transform: booleanAttribute });

  protected readonly typed = linkedSignal(() => this.value());
  protected readonly follow = afterPause(() => this.value.set(this.typed()));

  protected type(text: string): void {
    this.typed.set(text);
    this.follow.in(this.delay());
  }

  protected clear(): void {
    this.type('');
    this.follow.now();
  }
}
