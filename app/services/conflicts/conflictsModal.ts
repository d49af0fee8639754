import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { ShowMarkup } from '#kit/markup/show';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import type { Choice, Question } from './questions.ts';

/** Shows what somebody else has saved beside what the user has written. Gives the value that stays for each question. */
@Component({
  selector: 'app-conflicts-modal',
  templateUrl: './conflictsModal.html',
  styleUrl: './conflictsModal.scss',
  imports: [MatButton, MatRadioButton, MatRadioGroup, ModalFrame, ShowMarkup],
})
export class ConflictsModal {
  readonly modal = inject<Modal<readonly Question[], readonly unknown[]>>(Modal);
  protected readonly questions = this.modal.params;
  protected readonly titles = {
    both: 'Garder les deux',
    stored: 'Garder ce qui est déjà enregistré',
    own: 'Garder ma version',
  } as const satisfies Record<Choice['kind'], string>;
  /** Where both can stay, nothing is lost by it. */
  protected readonly chosen = signal<readonly (Choice | undefined)[]>(
    this.questions.map(({ choices }) => choices.find(({ kind }) => kind === 'both')),
  );
  protected readonly isComplete = computed(() => this.chosen().every((choice) => !!choice));

  protected choose(index: number, choice: Choice): void {
    this.chosen.update((before) => before.with(index, choice));
  }

  protected save(): void {
    this.modal.close(this.chosen().map((choice) => choice!.value));
  }
}
