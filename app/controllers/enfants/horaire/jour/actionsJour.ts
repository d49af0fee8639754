import { Component, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';

/** The buttons that end an editor of a child's planned days: `<app-actions-jour modalActions …>`. */
@Component({
  selector: 'app-actions-jour',
  template: `
    <button
      matIconButton
      type="button"
      aria-label="Supprimer de l'horaire"
      [disabled]="busy() || !canDelete()"
      (click)="deleted.emit()"
    >
      <app-icon name="fa-trash" />
    </button>
    <button matButton="outlined" type="button" [disabled]="busy()" (click)="cancelled.emit()">Annuler</button>
    <button matButton="filled" type="button" [disabled]="busy() || !canSave()" (click)="saved.emit()">
      Enregistrer
    </button>
  `,
  styles: ':host { display: contents; }',
  imports: [Icon, MatButton, MatIconButton],
})
export class ActionsJour {
  readonly busy = input.required<boolean>();
  readonly canDelete = input.required<boolean>();
  readonly canSave = input.required<boolean>();
  readonly saved = output();
  readonly deleted = output();
  readonly cancelled = output();
}
