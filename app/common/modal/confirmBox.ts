import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ShowMarkup } from '#kit/markup/show';
import type { Answer, Question } from '../confirmDialog.ts';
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

  constructor() {
    void this.question.until?.then(() => this.modal.close());
  }
}

function buttonsOf({ okLabel, otherLabel, other2Label, cancelLabel }: Question) {
  const labels = { ok: okLabel, other: otherLabel, other2: other2Label, cancel: cancelLabel };
  const buttons = Object.entries(labels) as [Answer, string | undefined][];
  const shown = buttons.filter(([, label]) => label).reverse();
  return shown.length ? shown : [['ok', 'OK'] as const];
}
