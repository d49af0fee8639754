import { Component, computed, input, booleanAttribute, linkedSignal, model } from '@angular/core';
import { colourName } from './colour.ts';

const defaultColors: readonly string[] =
  '#7bd148 #5484ed #46d6db #7ae7bf #51b749 #fbd75b #ffb878 #ff887c #dc2127 #dbadff #ffffff'.split(' ');

const otherColors: readonly string[] = `
  #ffffff #000000 #ffb878 #ff9100 #e67e22 #e74c3c #ff3d00 #ff887c #943126 #935116 #9a7d0a #fbd75b #f1c40f #ffc400
  #ffea00 #c6ff00 #7bd148 #76ff03 #51b749 #212f3c #34495e #21618c #117864 #1d8348 #2ecc71 #1abc9c #1de9b6 #00e676
  #00b0ff #00e5ff #46d6db #3498db #2979ff #3d5afe #5484ed #651fff #9b59b6 #7f167f #633974 #460c68 #d500f9 #cb1c8d
  #f50057 #ff1744 #dc2127 #f56eb3 #dbadff #ecf0f1 #979a9a #7ae7bf
`
  .trim()
  .split(/\s+/);

let count = 0;

/**
 * A palette for a person's own colour: `<app-colour-picker large [(selected)]="personne.couleur_photo" />`.
 * Colours are stored with their opacity first, as `#FF7bd148`; white stands for no colour of one's own.
 */
@Component({
  selector: 'app-colour-picker',
  template: `
    @for (colour of palette(); track colour) {
      <input
        type="radio"
        [name]="name"
        [id]="'ColorPickerChildPhoto' + colour"
        [attr.aria-label]="nameOf(colour)"
        [checked]="colour === highlighted()"
        [class.selected]="colour === highlighted()"
        [style.background]="colour"
        [style.border-color]="colour === '#ffffff' ? 'lightgray' : colour"
        (click)="pick(colour)"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
    }
    input {
      width: 49px;
      height: 49px;
      margin: 0;
      appearance: none;
      cursor: pointer;
      border: 1px solid;
    }
    .selected {
      outline: 2px solid black;
      outline-offset: -2px;
    }
  `,
  host: { role: 'radiogroup', 'aria-label': 'Couleur' },
})
export class ColourPicker {
  readonly selected = model<string | null>(null);
  /** For a palette in a popup: false after each choice. */
  readonly open = model(true);
  readonly colors = input<readonly string[]>();
  readonly large = input(false, { transform: booleanAttribute });

  /** Arrow keys go from one colour of the palette to the next. */
  protected readonly name = `colours-${++count}`;
  protected readonly nameOf = colourName;
  protected readonly palette = computed(() => this.colors() ?? (this.large() ? otherColors : defaultColors));
  /** A value without colour leaves the highlight where it was. */
  protected readonly highlighted = linkedSignal<string | null, string | null>({
    source: this.selected,
    computation: (selected, before) =>
      selected?.length === 9 ? selected.replace('#FF', '#') : (before?.value ?? null),
  });

  protected pick(colour: string): void {
    this.selected.set(colour === '#ffffff' ? null : colour.replace('#', '#FF'));
    this.highlighted.set(colour);
    this.open.set(false);
  }
}
