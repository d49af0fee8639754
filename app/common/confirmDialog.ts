import { Injectable, inject } from '@angular/core';
import { type Text, html } from '#kit/markup/markup';
import { Common } from './common.ts';
import { ConfirmBox } from './modal/confirmBox.ts';
import { PromptBox } from './modal/promptBox.ts';

export interface Question {
  readonly message: Text;
  /** Without it: "Confirmation" when there is something to choose, else "Message". */
  readonly title?: string;
  /** The main button. Without any label there is one button "OK". */
  readonly okLabel?: string;
  readonly otherLabel?: string;
  readonly other2Label?: string;
  readonly cancelLabel?: string;
  /** What it tells holds until this ends: then it closes by itself. */
  readonly until?: Promise<unknown>;
}

export type Answer = 'ok' | 'other' | 'other2' | 'cancel';

export interface Prompt {
  readonly message: Text;
  readonly title?: string;
  readonly defaultValue?: string;
  readonly deletes?: boolean;
  readonly maxLength?: number;
}

/** The small boxes that ask or tell something. Their buttons close them; Escape as the one that changes nothing. */
@Injectable({ providedIn: 'root' })
export class ConfirmDialog {
  private readonly common = inject(Common);

  /** Shows a message and gives the button that closed it. */
  async show(question: Question | Text): Promise<Answer> {
    const params = typeof question === 'object' && 'message' in question ? question : { message: question };
    return (await this.common.showUibModal(ConfirmBox, params, { box: true })) ?? 'cancel';
  }

  /** Whether the user goes on: "Oui" or "Non", or a verb beside "Annuler". */
  async agrees(message: Text, okLabel = 'Oui'): Promise<boolean> {
    const cancelLabel = okLabel === 'Oui' ? 'Non' : 'Annuler';
    return (await this.show({ message, okLabel, cancelLabel })) === 'ok';
  }

  /** Cuts a text that is longer than its field can keep, and says so. */
  resizeMaxLength(text: string | null | undefined, maxLength: number): string {
    if (!text || text.length <= maxLength) return text ?? '';
    const cut = text.slice(0, maxLength);
    void this.show(
      `La valeur dépasse la limite de ${maxLength} caractères. Elle a été modifiée pour ${cut}.`,
    );
    return cut;
  }

  /** Asks for a text, and gives it without blanks at its ends; undefined when the user cancels. */
  prompt(prompt: Prompt): Promise<string | undefined> {
    return this.common.showUibModal(PromptBox, prompt, { box: true, windowClass: 'prompt-dialog' });
  }

  /** What can't be undone takes more than a tap: true once the user has written "supprimer". */
  promptDeletion(prompt: Prompt, { exact = false } = {}): Promise<boolean> {
    return this.writes(
      { ...prompt, deletes: true },
      (typed) => (exact ? typed : typed.toLowerCase()) === 'supprimer',
      "Vous n'avez pas confirmé la suppression en inscrivant 'supprimer'. La suppression n'a pas été effectuée.",
    );
  }

  /** The same for what touches many people at once, with a word that the message names. */
  promptWord(word: string, prompt: Prompt, { exact = false } = {}): Promise<boolean> {
    const read = (typed: string) => (exact ? typed : typed.toLowerCase());
    return this.writes(
      prompt,
      (typed) => read(typed) === word,
      (typed) =>
        html`Vous avez inscrit '<b>${read(typed)}</b>' au lieu de '<b>${word}</b>'. La modification n'a pas
        été effectuée.`,
    );
  }

  /** Another word does nothing, and the user is told. */
  private async writes(
    prompt: Prompt,
    isRight: (typed: string) => boolean,
    refusal: Text | ((typed: string) => Text),
  ): Promise<boolean> {
    const typed = await this.prompt(prompt);
    if (typed === undefined) return false;
    if (isRight(typed)) return true;
    await this.show(typeof refusal === 'function' ? refusal(typed) : refusal);
    return false;
  }
}
