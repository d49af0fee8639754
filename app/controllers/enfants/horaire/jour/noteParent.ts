import { Component, input } from '@angular/core';

/** What the other side has written on a planned day: a parent, most often. */
@Component({
  selector: 'app-note-parent',
  template: `
    @if (note(); as note) {
      <b>{{ label() }}</b>
      <p>{{ note }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      margin: 0;
      white-space: pre-line;
    }
  `,
})
export class NoteParent {
  readonly note = input.required<string | null>();
  readonly label = input('Note du parent');
}
