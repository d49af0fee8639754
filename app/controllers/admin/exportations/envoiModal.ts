import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

/** What another application was sent: a picture, or a record as it left. */
@Component({
  selector: 'app-envoi-modal',
  template: `
    <app-modal title="Données envoyées">
      @if (modal.params.photo; as photo) {
        <img alt="Photo envoyée" [src]="'data:image/png;base64,' + photo" />
      } @else {
        <pre><code>{{ modal.params.texte }}</code></pre>
      }
      <button modalActions matButton="outlined" type="button" (click)="modal.close()">Fermer</button>
    </app-modal>
  `,
  styles: `
    img {
      display: block;
      max-width: min(400px, 100%);
      margin: auto;
    }
    pre {
      margin: 0;
      white-space: pre-wrap;
      overflow-wrap: anywhere;
    }
  `,
  imports: [MatButton, ModalFrame],
})
export class EnvoiModal {
  readonly modal = inject<Modal<{ photo?: string; texte?: string }, void>>(Modal);
}
