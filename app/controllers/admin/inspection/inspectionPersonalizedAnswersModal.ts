import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { InspectionPersonalizedAnswersEditModal } from './inspectionPersonalizedAnswersEditModal.ts';
import type { TypeChoix } from './inspectionService.ts';

const maxLength = 50;

/** The client's own lists of answers. Gives them as they are when it closes. */
@Component({
  selector: 'app-inspection-personalized-answers-modal',
  template: `
    <app-modal title="Type de choix de réponses" [leave]="leave" [cancel]="null">
      <app-grid
        label="Types de choix de réponses"
        [rows]="types()"
        [options]="grille"
        (picked)="open($event.row)"
      />
      <button modalActions matButton="filled" type="button" (click)="ajouter()">Ajouter</button>
    </app-modal>
  `,
  imports: [Grid, MatButton, ModalFrame],
})
export class InspectionPersonalizedAnswersModal {
  readonly modal = inject<Modal<readonly TypeChoix[], readonly TypeChoix[]>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly types = signal(this.modal.params);
  protected readonly grille = inject(Datacontext).getGridOptions<TypeChoix>({
    hideToolbar: true,
    empty: 'Aucun type de choix de réponses',
    sort: { field: 'name' },
    columns: [{ field: 'name', title: 'Type de choix de réponses' }],
  });
  protected readonly leave = () => this.modal.close(this.types());

  protected async ajouter(): Promise<void> {
    const text = await this.confirmDialog.prompt({ title: 'Ajouter', message: 'Type de choix de réponses' });
    if (text === undefined) return;
    if (!text) return void this.confirmDialog.show('Type de choix de réponses non-créé.');
    const opened = this.open({ id: 0, name: text.slice(0, maxLength), answers: [] });
    // What was cut is told above the editor.
    this.confirmDialog.resizeMaxLength(text, maxLength);
    await opened;
  }

  protected async open(type: TypeChoix): Promise<void> {
    const saved = await this.common.showUibModal(InspectionPersonalizedAnswersEditModal, type);
    if (saved === undefined) return;
    this.types.update((types) => {
      if (!type.id) return saved ? [...types, saved] : types;
      return types.flatMap((one) => (one.id === type.id ? (saved ?? []) : one));
    });
  }
}
