import { Component, input } from '@angular/core';

/** On narrow windows a row is a card: `<app-lines [of]="[['Date:', date], ['De:', auteur]]" />` in its cell. */
@Component({
  selector: 'app-lines',
  template: `
    <dl>
      @for (line of of(); track line[0]) {
        <dt>{{ line[0] }}</dt>
        <dd>{{ line[1] }}</dd>
      }
    </dl>
  `,
  styles: `
    dl {
      margin: 4px 0;
      white-space: nowrap;
    }
    dt {
      float: left;
      clear: left;
      margin-inline-end: 4px;
      color: var(--app-quiet);
    }
    dd {
      margin: 0;
      overflow: hidden;
      text-overflow: ellipsis;
    }
  `,
})
export class Lines {
  readonly of = input.required<readonly (readonly [string, string])[]>();
}
