import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { Field } from '#kit/fields/field';
import { ShowMarkup } from '#kit/markup/show';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import type { Choice, Question } from './questions.ts';

/** Shows what somebody else has saved beside what the user has written. Gives the value that stays for each question. */
@Component({
  selector: 'app-conflicts-modal',
  templateUrl: './conflictsModal.html',
  styleUrl: './conflictsModal.scss',
  imports: [Field, MatButton, MatRadioButton, MatRadioGroup, ModalFrame, ShowMarkup],
})
export class ConflictsModal {
  readonly modal = inject<Modal<readonly Question[], readonly unknown[]>>(Modal);
  protected readonly questions = this.modal.params;
  protected readonly isAddedAgain = this.questions.every((question) => question.isAddedAgain);
  protected readonly titles = {
    both: 'Garder les deux',
    stored: 'Garder ce qui est déjà enregistré',
    own: 'Garder ma version',
  } as const satisfies Record<Choice['kind'], string>;
  /** Where both can stay, nothing is lost by it. */
  protected readonly chosen = signal<readonly (Choice | undefined)[]>(
    this.questions.map(({ choices }) => choices.find(({ kind }) => kind === 'both')),
  );
  /** Both texts where they are too long for their field together: nobody but the user can say what goes. */
  protected readonly shortened = signal(
    this.questions.map(({ choices, longest }) => {
      const both = choices.find(({ kind }) => kind === 'both')?.value as string | undefined;
      return both && longest && both.length > longest ? both : undefined;
    }),
  );
  protected readonly excess = computed(() =>
    this.questions.map(({ longest }, i) => {
      const text = this.chosen()[i]?.kind === 'both' ? this.shortened()[i] : undefined;
      return text && longest ? Math.max(0, text.length - longest) : 0;
    }),
  );
  protected readonly isComplete = computed(
    () => this.chosen().every((choice) => !!choice) && this.excess().every((count) => !count),
  );

  protected choose(index: number, choice: Choice): void {
    this.chosen.update((before) => before.with(index, choice));
  }

  protected shorten(index: number, text: string | null): void {
    this.shortened.update((before) => before.with(index, text ?? ''));
  }

  protected save(): void {
    const shortened = this.shortened();
    this.modal.close(
      this.chosen().map((choice, i) => (choice!.kind === 'both' ? shortened[i] : undefined) ?? choice!.value),
    );
  }
}
