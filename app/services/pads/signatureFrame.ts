import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { media } from '#kit/media/media';
import { ModalFrame } from '../../common/modal/frame.ts';

/** A dialog with pads to sign on, where the window has room for them. */
@Component({
  selector: 'app-signature-frame',
  template: `
    <app-modal wide title="Signature">
      <!-- A device that is turned for a moment must not lose what was drawn. -->
      <div [hidden]="!isWide()"><ng-content /></div>
      @if (!isWide()) {
        <p>La largeur de l'écran est trop petite pour afficher les signatures.</p>
        <p>Essayer de mettre votre appareil en mode paysage.</p>
      }
      <!-- Nobody clears or accepts what she doesn't see. -->
      @if (isWide()) {
        <div modalActions>
          <button matButton type="button" [id]="'ButtonSignatureDelete' + number()" (click)="clear.emit()">
            Effacer
          </button>
          <button
            matButton="filled"
            type="button"
            [id]="'ButtonSignatureSign' + number()"
            (click)="sign.emit()"
          >
            Signer
          </button>
        </div>
      }
    </app-modal>
  `,
  imports: [MatButton, ModalFrame],
})
export class SignatureFrame {
  /** Tells the buttons of one dialog from those of another. */
  readonly number = input.required<number>();
  readonly clear = output();
  readonly sign = output();
  protected readonly isWide = media('(min-width: 480px)');
}
