import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { media } from '../../../kit/media/media.ts';
import { Pad } from '../../../kit/pads/pad.ts';
import { ModalFrame } from '../../common/modal/frame.ts';
import { OnePad } from './onePad.ts';
import { TooNarrow } from './tooNarrow.ts';

/** One signature that is required: of a period of attendance sheets, or of an incident. */
@Component({
  selector: 'app-signature-poids',
  template: `
    <app-modal title="Signature">
      <app-pad
        id="CanvasSignature2"
        class="sign"
        label="Signature"
        [hidden]="!isWide()"
        [ratio]="1 / 5.7"
        [image]="image"
      />
      @if (!isWide()) {
        <app-too-narrow />
      }
      <div modalActions>
        <button matButton id="ButtonSignatureDelete2" type="button" (click)="pad()?.clear()">Effacer</button>
        <button
          matButton="filled"
          id="ButtonSignatureSign2"
          type="button"
          [disabled]="!isWide()"
          (click)="accept()"
        >
          Signer
        </button>
      </div>
    </app-modal>
  `,
  styleUrl: './pads.scss',
  imports: [MatButton, ModalFrame, Pad, TooNarrow],
})
export class SignaturePoids extends OnePad {
  protected readonly isWide = media('(min-width: 480px)');
  protected readonly refusal = 'Une signature est obligatoire.';
}
