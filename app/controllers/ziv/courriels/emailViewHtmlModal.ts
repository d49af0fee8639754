import { Component, inject } from '@angular/core';
import { sanitize } from '#kit/markup/sanitize';
import { ShowMarkup } from '#kit/markup/show';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

/** The message as one recipient got it. */
@Component({
  selector: 'app-email-view-html-modal',
  template: `
    <app-modal title="Message">
      <div [markup]="message"></div>
    </app-modal>
  `,
  styles: 'div { overflow-wrap: anywhere; }',
  imports: [ModalFrame, ShowMarkup],
})
export class EmailViewHtmlModal {
  readonly modal = inject<Modal<{ readonly html: string }, void>>(Modal);
  protected readonly message = sanitize(this.modal.params.html);
}
