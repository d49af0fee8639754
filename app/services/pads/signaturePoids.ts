import { Component } from '@angular/core';
import { Pad } from '#kit/pads/pad';
import { OnePad } from './onePad.ts';
import { SignatureFrame } from './signatureFrame.ts';

/** One signature that is required: of a period of attendance sheets, or of an incident. */
@Component({
  selector: 'app-signature-poids',
  template: `
    <app-signature-frame [number]="2" (clear)="pad()?.clear()" (sign)="accept()">
      <app-pad id="CanvasSignature2" class="sign" label="Signature" [ratio]="1 / 5.7" [image]="image" />
    </app-signature-frame>
  `,
  styleUrl: './pads.scss',
  imports: [Pad, SignatureFrame],
})
export class SignaturePoids extends OnePad {
  protected readonly refusal = 'Une signature est obligatoire.';
}
