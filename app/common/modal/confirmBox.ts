import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Answer, Question } from '../confirmDialog.ts';
import { Modal } from './modal.ts';

@Component({ selector: 'app-confirm-box', templateUrl: './confirmBox.html', imports: [MatButton] })
export class ConfirmBox {
  readonly modal = inject<Modal<Question, Answer>>(Modal);
  protected readonly question = this.modal.params;
  protected readonly title =
    this.question.title || (this.question.okLabel && this.question.cancelLabel ? 'Confirmation' : 'Message');
  protected readonly buttons = buttonsOf(this.question);
}

interface Button {
  readonly answer: Answer;
  readonly label: string;
}

export function buttonsOf({ okLabel, otherLabel, other2Label, cancelLabel }: Question): Button[] {
  const buttons = [
    { answer: 'ok' as const, label: okLabel },
    { answer: 'other' as const, label: otherLabel },
    { answer: 'other2' as const, label: other2Label },
    { answer: 'cancel' as const, label: cancelLabel },
  ].filter((button): button is Button => !!button.label);
  return buttons.length ? buttons : [{ answer: 'ok', label: 'OK' }];
}
