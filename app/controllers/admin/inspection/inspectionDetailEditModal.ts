import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { CheckField } from '#kit/fields/check';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { InspectionPersonalizedAnswersModal } from './inspectionPersonalizedAnswersModal.ts';
import {
  type EditedQuestion,
  InspectionService,
  type Question,
  type TypeChoix,
} from './inspectionService.ts';

interface Result {
  /** The question as it is stored, null after its deletion; nothing when the dialog was closed without a save. */
  readonly saved?: Question | null;
  readonly typesChoix: readonly TypeChoix[];
}

/** One question of a template. */
@Component({
  selector: 'app-inspection-detail-edit-modal',
  templateUrl: './inspectionDetailEditModal.html',
  styleUrl: './inspectionDetailEditModal.scss',
  imports: [CheckField, ChoiceField, Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class InspectionDetailEditModal {
  readonly modal = inject<Modal<EditedQuestion, Result>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(InspectionService);
  private readonly detail = this.modal.params.detail;

  protected readonly types = this.service
    .getDetailTypes()
    .map(({ id, description }) => ({ value: id, text: description }));
  private readonly typesChoix = signal(this.modal.params.typesChoix);
  protected readonly listes = computed(() =>
    this.typesChoix().map(({ id, name }) => ({ value: id, text: name })),
  );
  protected readonly code = signal<string | null>(this.detail.code);
  protected readonly description = signal<string | null>(this.detail.description);
  protected readonly includeNote = signal<number | null>(this.detail.includeNote);
  protected readonly type = signal<number | null>(null);
  protected readonly choixId = signal(this.detail.rapportVisiteChoixId);
  protected readonly isPersonnalized = computed(() => this.service.isPersonnalizedAnswerType(this.type()));
  protected readonly work = working();

  constructor() {
    const isOffered = this.types.some(({ value }) => value === this.detail.type);
    this.setType(isOffered ? this.detail.type : this.types[0].value);
  }

  protected setType(type: number | null): void {
    this.type.set(type);
    const listes = this.typesChoix();
    const isKnown = listes.some(({ id }) => id === this.choixId());
    if (!this.isPersonnalized()) this.choixId.set(null);
    else if (!isKnown) this.choixId.set(listes[0]?.id ?? null);
  }

  protected async choixDeReponses(): Promise<void> {
    const typesChoix = await this.common.showUibModal(InspectionPersonalizedAnswersModal, this.typesChoix());
    if (!typesChoix) return;
    this.typesChoix.set(typesChoix);
    // A list that was deleted can't be offered any more.
    if (!typesChoix.some(({ id }) => id === this.choixId())) this.choixId.set(null);
  }

  protected async supprimer(): Promise<void> {
    const message = 'Voulez-vous vraiment supprimer la question ?';
    if (await this.confirmDialog.agrees(message, 'Supprimer')) await this.enregistrer(true);
  }

  protected async enregistrer(isDeleted = false): Promise<void> {
    const problem = this.problem();
    if (problem) return void this.confirmDialog.show(problem);
    const detail = {
      ...this.detail,
      code: this.code() ?? '',
      description: this.description() ?? '',
      type: this.type() ?? 0,
      rapportVisiteChoixId: this.choixId(),
      includeNote: this.includeNote() ?? 0,
      ...(isDeleted && { isDeleted }),
    };
    const saved = await this.work(() => this.service.saveDetail(this.modal.params, detail));
    if (saved !== undefined) this.modal.close({ saved, typesChoix: this.typesChoix() });
  }

  private problem(): string | undefined {
    const { length } = this.description() ?? '';
    if (!length) return 'La question ne doit pas être vide.';
    if (this.isPersonnalized() && !this.choixId())
      return 'Un type de choix de réponses doit être sélectionné.';
    return length > 250 ? 'La question ne doit pas contenir plus de 250 caractères.' : undefined;
  }

  protected readonly leave = () => this.modal.close({ typesChoix: this.typesChoix() });
}
