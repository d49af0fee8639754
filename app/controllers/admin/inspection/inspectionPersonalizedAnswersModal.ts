import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { InspectionPersonalizedAnswersEditModal } from './inspectionPersonalizedAnswersEditModal.ts';
import type { TypeChoix } from './inspectionService.ts';

/** The client's own lists of answers. Gives them as they are when it closes. */
@Component({
  selector: 'app-inspection-personalized-answers-modal',
  template: `
    <app-modal title="Type de choix de réponses" [leave]="leave" [cancel]="null">
      <ul class="liste">
        @for (type of rows(); track type.id) {
          <li>
            <button class="nom" type="button" (click)="open(type)">{{ type.name }}</button>
          </li>
        } @empty {
          <li class="vide">Aucun type de choix de réponses</li>
        }
      </ul>
      <button modalActions matButton="filled" type="button" (click)="ajouter()">Ajouter</button>
    </app-modal>
  `,
  styleUrl: './listes.scss',
  imports: [MatButton, ModalFrame],
})
export class InspectionPersonalizedAnswersModal {
  readonly modal = inject<Modal<readonly TypeChoix[], readonly TypeChoix[]>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly types = signal(this.modal.params);
  protected readonly rows = computed(() =>
    this.types().toSorted((a, b) => a.name.localeCompare(b.name, 'fr')),
  );
  protected readonly leave = () => this.modal.close(this.types());

  protected async ajouter(): Promise<void> {
    const text = await this.confirmDialog.prompt({ title: 'Ajouter', message: 'Type de choix de réponses' });
    if (text === undefined) return;
    if (!text) return void this.confirmDialog.show('Type de choix de réponses non-créé.');
    await this.open({ id: 0, name: this.confirmDialog.resizeMaxLength(text, 50), answers: [] });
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
