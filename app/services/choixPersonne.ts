import { Component, computed, input, linkedSignal, model } from '@angular/core';
import { MatAutocomplete, MatOption } from '@angular/material/autocomplete';
import type { Entity } from '#domain/entities/index';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { fold, mark, matches } from '#kit/text/fold';
import { faceOf } from './grids.ts';

const most = 8;

/** Finds one of many persons by a part of her name: `<app-choix-personne [personnes] [(selected)]="personneId" />`. */
@Component({
  selector: 'app-choix-personne',
  template: `
    <span class="label">{{ label() }}</span>
    <app-search-box
      [label]="placeholder()"
      [suggestions]="names"
      [value]="text()"
      (valueChange)="type($event)"
    />
    <mat-autocomplete
      #names="matAutocomplete"
      autoActiveFirstOption
      [displayWith]="nameOf"
      (optionSelected)="choose($event.option.value)"
    >
      @for (personne of proposed(); track personne.id) {
        <mat-option [value]="personne">
          <app-avatar [face]="faceOf(personne, true)" />
          @for (piece of mark(personne.nomcomplet, text()); track $index) {
            <span [class.found]="piece.found">{{ piece.text }}</span>
          }
        </mat-option>
      } @empty {
        @if (personnes().length && text().length > 1) {
          <mat-option disabled>Aucun résultat.</mat-option>
        }
      }
    </mat-autocomplete>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .label {
      display: block;
      margin-bottom: 4px;
      font: var(--mat-sys-label-medium);
    }
    .found {
      font-weight: 700;
    }
    app-avatar {
      margin-inline-end: 8px;
    }
  `,
  imports: [Avatar, MatAutocomplete, MatOption, SearchBox],
})
export class ChoixPersonne {
  readonly label = input('Nom');
  readonly placeholder = input('Sélectionner une personne');
  readonly personnes = input.required<readonly Entity<'personne'>[]>();
  readonly selected = model.required<string | null>();
  /** The name of who was chosen before, for when she has left and is not offered any more. */
  readonly known = input('');

  protected readonly faceOf = faceOf;
  protected readonly mark = mark;
  protected readonly nameOf = (personne: Entity<'personne'> | string | null): string =>
    typeof personne === 'object' ? (personne?.nomcomplet ?? '') : personne;
  protected readonly text = linkedSignal(
    () =>
      this.personnes().find(({ id }) => id === this.selected())?.nomcomplet ??
      (this.selected() ? this.known() : ''),
  );
  protected readonly proposed = computed(() => {
    const text = this.text();
    if (text.length < 2) return [];
    return this.personnes()
      .filter(({ nomcomplet }) => matches(nomcomplet, text))
      .sort((a, b) => a.nomcomplet.localeCompare(b.nomcomplet, 'fr'))
      .slice(0, most);
  });

  /** A name written out in full is hers, unless several bear it; any other text is nobody until she is chosen. */
  protected type(text: string): void {
    const named = this.personnes().filter(({ nomcomplet }) => fold(nomcomplet) === fold(text.trim()));
    this.selected.set(named.length === 1 ? named[0]!.id : null);
    this.text.set(text);
  }

  protected choose(personne: Entity<'personne'>): void {
    this.selected.set(personne.id);
    this.text.set(personne.nomcomplet);
  }
}
