import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { isMarkup } from '#kit/markup/markup';
import { ShowMarkup } from '#kit/markup/show';
import type { Answer, Question } from '../confirmDialog.ts';
import { leaving } from './leaving.ts';
import { Modal } from './modal.ts';

@Component({
  selector: 'app-confirm-box',
  templateUrl: './confirmBox.html',
  styleUrl: './box.scss',
  imports: [MatButton, ShowMarkup],
})
export class ConfirmBox {
  readonly modal = inject<Modal<Question, Answer>>(Modal);
  protected readonly question = this.modal.params;
  protected readonly title =
    this.question.title || (this.question.okLabel && this.question.cancelLabel ? 'Confirmation' : 'Message');
  protected readonly buttons = buttonsOf(this.question);
  protected readonly deletes = deletes(this.question);

  constructor() {
    // As the button that changes nothing; a choice without one has to be made.
    const harmless = this.question.cancelLabel ? 'cancel' : this.buttons.length === 1 && this.buttons[0][0];
    if (harmless) leaving(() => this.modal.close(harmless));
    void this.question.until?.then(() => this.modal.close());
  }
}

/** The main button of such a question is red. Its words say it, in the message where the button says "Oui". */
function deletes({ message, okLabel = '', cancelLabel }: Question): boolean {
  const text = isMarkup(message) ? message.markup : message;
  return (
    !!cancelLabel &&
    /^(supprimer|effacer|retirer)|(vraiment|définitivement) supprimer/i.test(`${okLabel} ${text}`)
  );
}

function buttonsOf({ okLabel, otherLabel, other2Label, cancelLabel }: Question) {
  const labels = { ok: okLabel, other: otherLabel, other2: other2Label, cancel: cancelLabel };
  const buttons = Object.entries(labels) as [Answer, string | undefined][];
  const shown = buttons.filter(([, label]) => label).reverse();
  return shown.length ? shown : [['ok', 'OK'] as const];
}
