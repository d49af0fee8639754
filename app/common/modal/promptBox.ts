import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import type { Prompt } from '../confirmDialog.ts';
import { Modal } from './modal.ts';

@Component({ selector: 'app-prompt-box', templateUrl: './promptBox.html', imports: [FormsModule, MatButton] })
export class PromptBox {
  readonly modal = inject<Modal<Prompt, string>>(Modal);
  protected readonly text = signal(this.modal.params.defaultValue ?? '');
}
