import { Component, inject } from '@angular/core';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { conditions } from './conditions.ts';

/** On which days a child is offered a place of a group. */
@Component({
  selector: 'app-condition-modal',
  template: `
    <app-modal title="Condition d'envoi">
      <p>Enfant : {{ modal.params.enfant }}<br />Groupe : {{ modal.params.groupe }}</p>
      <ul class="choices">
        @for (condition of conditions; track condition.value) {
          <li>
            <button
              type="button"
              [attr.aria-current]="condition.value === modal.params.type_envoi || null"
              (click)="modal.close(condition.value)"
            >
              {{ condition.text }}
            </button>
          </li>
        }
      </ul>
    </app-modal>
  `,
  imports: [ModalFrame],
})
export class ConditionModal {
  readonly modal =
    inject<
      Modal<{ readonly enfant: string; readonly groupe: string; readonly type_envoi: number | null }, number>
    >(Modal);
  protected readonly conditions = conditions;
}
