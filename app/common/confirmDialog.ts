import { Injectable, inject } from '@angular/core';
import { Common } from './common.ts';

export interface Question {
  readonly message: string;
  /** Without it: "Confirmation" when there is something to choose, else "Message". */
  readonly title?: string;
  /** The main button. Without any label there is one button "OK". */
  readonly okLabel?: string;
  readonly otherLabel?: string;
  readonly other2Label?: string;
  readonly cancelLabel?: string;
}

export type Answer = 'ok' | 'other' | 'other2' | 'cancel';

export interface Prompt {
  readonly message: string;
  readonly title?: string;
  readonly defaultValue?: string;
}

/** The small boxes that ask or tell something. */
@Injectable({ providedIn: 'root' })
export class ConfirmDialog {
  private readonly common = inject(Common);

  /** Shows a message and gives the button that closed it. */
  async show(question: Question | string): Promise<Answer> {
    const { ConfirmBox } = await import('./modal/confirmBox.ts');
    const params = typeof question === 'string' ? { message: question } : question;
    return (await this.common.showUibModal(ConfirmBox, params, { popover: true })) ?? 'cancel';
  }

  /** Asks for a text; undefined when the user cancels. */
  async prompt(prompt: Prompt): Promise<string | undefined> {
    const { PromptBox } = await import('./modal/promptBox.ts');
    return this.common.showUibModal(PromptBox, prompt, { popover: true });
  }
}
