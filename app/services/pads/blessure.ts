import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Pad } from '#kit/pads/pad';
import { ModalFrame } from '../../common/modal/frame.ts';
import { OnePad } from './onePad.ts';
import { Silhouette } from './silhouette.ts';

/** Where a child was hurt, drawn over the outline of a body. */
@Component({
  selector: 'app-blessure',
  template: `
    <app-modal title="Blessure">
      <app-silhouette>
        <app-pad label="Endroit de la blessure" [ratio]="3.25" [image]="image" />
      </app-silhouette>
      <div modalActions>
        <button matButton id="ButtonIncidentDelete" type="button" (click)="pad()?.clear()">Effacer</button>
        <button matButton="filled" id="ButtonIncidentConfirm" type="button" (click)="accept()">
          Confirmer
        </button>
      </div>
    </app-modal>
  `,
  styles: 'app-silhouette { margin: 0 auto; }',
  imports: [MatButton, ModalFrame, Pad, Silhouette],
})
export class Blessure extends OnePad {
  protected readonly refusal = "Aucune identification n'a été effectuée.";
}
