import { Component, inject } from '@angular/core';
import { Field } from '#kit/fields/field';
import { DossierEmploye } from './dossier.ts';

@Component({
  selector: 'app-notes-employe',
  template: `<app-field kind="text" label="Note" rows="8" [(value)]="dossier.employe()!.note" />`,
  imports: [Field],
})
export class Notes {
  protected readonly dossier = inject(DossierEmploye);
}
