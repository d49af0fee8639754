import { Component, inject } from '@angular/core';
import { Editor, noteTools } from '#kit/editor/editor';
import { Common } from '../../../../common/common.ts';
import { Dossier } from '../dossier.ts';

/** What the staff keep in mind about a child. */
@Component({
  selector: 'app-notes-enfant',
  template: `
    @if (dossier.enfant()?.enfant; as fiche) {
      <app-editor label="Notes" hideLabel [tools]="tools" [readonly]="isIOS" [(value)]="fiche.note" />
    }
  `,
  imports: [Editor],
})
export class NotesEnfant {
  protected readonly dossier = inject(Dossier);
  protected readonly tools = noteTools;
  protected readonly isIOS = inject(Common).isIOS();
}
