import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ShowMarkup } from '#kit/markup/show';
import type { Prompt } from '../confirmDialog.ts';
import { leaving } from './leaving.ts';
import { Modal } from './modal.ts';

@Component({
  selector: 'app-prompt-box',
  templateUrl: './promptBox.html',
  styleUrl: './box.scss',
  imports: [MatButton, ShowMarkup],
})
export class PromptBox {
  readonly modal = inject<Modal<Prompt, string>>(Modal);

  constructor() {
    leaving(() => this.modal.close());
  }

  protected confirm(event: Event, text: string): void {
    event.preventDefault();
    this.modal.close(text.trim());
  }
}
