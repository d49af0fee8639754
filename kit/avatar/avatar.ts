import { Component, computed, input } from '@angular/core';
import { isTooLight } from '../colour/colour.ts';
import { isPrinted } from '../page/print.ts';

/** What an avatar shows of someone. */
export interface Face {
  readonly photo?: string | null;
  readonly initials?: string | null;
  /** `#rrggbb` */
  readonly colour?: string | null;
}

/** A person's round photo in a frame of her colour, or her initials on it. Decoration beside a name. */
@Component({
  selector: 'app-avatar',
  template: `
    @if (face().photo; as photo) {
      <img [loading]="isPrinted() ? 'eager' : 'lazy'" [src]="photo" alt="" [style.border-color]="colour()" />
    } @else {
      <span [style.background]="colour()" [style.color]="ink()" [style.border-color]="edge()">{{
        face().initials?.slice(0, 2)
      }}</span>
    }
  `,
  styles: `
    :host {
      display: inline-block;
      width: 2em;
      height: 2em;
      vertical-align: middle;
      flex: none;
    }
    img,
    span {
      display: grid;
      place-content: center;
      width: 100%;
      height: 100%;
      border: 1px solid;
      border-radius: 50%;
      object-fit: cover;
      font-size: 0.8em;
      font-weight: 600;
    }
    img {
      border-width: 3px;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class Avatar {
  readonly face = input.required<Face>();
  /** Paper waits for no photo: one that comes late leaves an empty circle. */
  protected readonly isPrinted = isPrinted;
  protected readonly colour = computed(() => this.face().colour ?? '#ffffff');
  protected readonly edge = computed(() =>
    this.colour() === '#ffffff' ? 'rgb(0 0 0 / 12%)' : this.colour(),
  );
  protected readonly ink = computed(() => (isTooLight(this.colour()) ? '#000000' : '#ffffff'));
}
