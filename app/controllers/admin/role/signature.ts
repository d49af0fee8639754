import { Component, inject } from '@angular/core';
import { Editor, noteTools } from '#kit/editor/editor';
import { Common } from '../../../common/common.ts';
import { DossierUtilisateur } from './dossier.ts';

/** What stands under the e-mails that a user sends. */
@Component({
  selector: 'app-signature-courriel',
  template: `
    <app-editor label="Signature" [tools]="tools" [readonly]="isIOS" [(value)]="dossier.personne()!.note" />
  `,
  imports: [Editor],
})
export class Signature {
  protected readonly dossier = inject(DossierUtilisateur);
  protected readonly isIOS = inject(Common).isIOS();
  protected readonly tools = noteTools;
}
