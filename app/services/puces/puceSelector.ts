import { Component, booleanAttribute, computed, inject, input, model, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../common/common.ts';
import { type Puce, PuceDialog, inventoryMonth } from './puceDialog.ts';

/**
 * The attendance badge of a person: `<app-puce-selector [(selected)]="personne.puce_id" [code] [date] (pick) (remove) />`.
 * It changes nothing by itself but `selected`. With `add`, it is a button that gives one badge after the other.
 */
@Component({
  selector: 'app-puce-selector',
  template: `
    @if (add()) {
      <button matButton type="button" [disabled]="disabled()" (click)="open()">
        <app-icon name="fa-plus" /> Ajouter une puce
      </button>
    } @else {
      <app-field kind="text" [label]="label()" readonly [value]="text()" />
      @if (selected()) {
        <button
          matIconButton
          id="ButtonRemoveChildPuce"
          type="button"
          aria-label="Retirer la puce"
          [disabled]="disabled()"
          (click)="remove.emit()"
        >
          <app-icon name="fa-times" />
        </button>
      } @else {
        <button
          matIconButton
          id="ButtonChildPuce"
          type="button"
          aria-label="Choisir une puce"
          [disabled]="disabled()"
          (click)="open()"
        >
          <app-icon name="fa-pencil" />
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: end;
      gap: 4px;
    }
    app-field {
      flex: 1;
    }
  `,
  imports: [Field, Icon, MatButton, MatIconButton],
})
export class PuceSelector {
  private readonly common = inject(Common);
  /** Id of the badge that the person has. Another one can be chosen once it is removed. */
  readonly selected = model<number | null>(null);
  readonly label = input('Puce');
  readonly code = input<string | null>();
  readonly date = input<Date | string | null>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly add = input(false, { transform: booleanAttribute });
  readonly pick = output<Puce>();
  readonly remove = output();

  protected readonly text = computed(() => {
    const date = this.date();
    return [this.code(), date && `(${inventoryMonth(date)})`].filter(Boolean).join(' ');
  });

  protected async open(): Promise<void> {
    const puce = await this.common.showUibModal(PuceDialog, undefined);
    if (!puce) return;
    if (!this.add()) this.selected.set(puce.id);
    this.pick.emit(puce);
  }
}
