import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';

/** What a field must be like, one line a rule: green once it is met. */
@Component({
  selector: 'app-field-rules',
  imports: [Icon, TranslatePipe],
  template: `
    <ul>
      @for (rule of rules(); track rule.key) {
        <li [class.met]="rule.met">
          <app-icon [name]="rule.met ? 'fa-check' : 'fa-xmark'" />{{ rule.key | translate }}
        </li>
      }
    </ul>
  `,
  styles: `
    ul {
      margin: -0.75rem 0 0.75rem;
      padding: 0 0 0 0.25rem;
      color: var(--app-danger);
      font: var(--mat-sys-body-small);
      list-style: none;
    }
    li {
      display: flex;
      gap: 0.375rem;
      padding: 0.125rem 0;
    }
    .met {
      color: var(--app-success);
    }
  `,
})
export class FieldRules {
  readonly rules = input.required<readonly { readonly key: string; readonly met: boolean }[]>();
}
