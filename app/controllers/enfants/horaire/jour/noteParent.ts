import { Component, input } from '@angular/core';

/** What a parent has written on a planned day. */
@Component({
  selector: 'app-note-parent',
  template: `
    @if (note(); as note) {
      <b>Note du parent</b>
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
}
