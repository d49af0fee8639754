import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Grid, type GridPick } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { InspectionCategoryEditModal } from './inspectionCategoryEditModal.ts';
import { InspectionDetailEditModal } from './inspectionDetailEditModal.ts';
import { InspectionPersonalizedAnswersModal } from './inspectionPersonalizedAnswersModal.ts';
import {
  type Categorie,
  InspectionService,
  type Modele,
  type Question,
  type TypeChoix,
} from './inspectionService.ts';
import { inOrder, moved, nextOrder, renumbered } from './ordre.ts';

interface Result {
  /** The template as it is now; none after its deletion. */
  readonly report: Modele | null;
  readonly typesChoix: readonly TypeChoix[];
  readonly isCopied: boolean;
}

/**
 * One template: its questions, by category. Everything is saved at once but the order of the questions, which waits for
 * its own button.
 */
@Component({
  selector: 'app-inspection-edit-modal',
  templateUrl: './inspectionEditModal.html',
  styleUrl: './inspectionEditModal.scss',
  imports: [Grid, GridCell, Icon, MatButton, MatIconButton, ModalFrame, Tick],
})
export class InspectionEditModal {
  readonly modal =
    inject<Modal<{ readonly report: Modele; readonly typesChoix: readonly TypeChoix[] }, Result>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(InspectionService);

  protected readonly report = signal(this.modal.params.report);
  private readonly typesChoix = signal(this.modal.params.typesChoix);
  protected readonly categories = computed(() => inOrder(this.report().categories));
  private readonly categorieId = signal<number | undefined>(this.modal.params.report.categories[0]?.id);
  protected readonly categorie = computed(() =>
    this.report().categories.find(({ id }) => id === this.categorieId()),
  );
  /** The questions in an order that is not saved yet. */
  protected readonly deplacees = signal<readonly Question[] | null>(null);
  private readonly questions = computed(() => this.deplacees() ?? this.categorie()?.details ?? []);
  private readonly types = new Map(
    this.service.getDetailTypes().map(({ id, description }) => [id, description]),
  );
  protected readonly rows = computed(() => {
    const noms = new Map(this.typesChoix().map(({ id, name }) => [id, name]));
    return inOrder(this.questions()).map((question) => ({
      ...question,
      question,
      typeDesc: question.rapportVisiteChoixId
        ? (noms.get(question.rapportVisiteChoixId) ?? '')
        : (this.types.get(question.type) ?? ''),
      note: question.includeNote === 1,
    }));
  });

  protected readonly grille = inject(Datacontext).getGridOptions<ReturnType<typeof this.rows>[number]>({
    excelFileName: this.modal.params.report.description,
    pdfFileName: this.modal.params.report.description,
    selectable: 'cell',
    columns: [
      {
        field: 'ordre',
        title: 'Ordre',
        kind: 'text',
        width: 112,
        sortable: false,
        filterable: false,
        exportable: false,
      },
      { field: 'code', title: 'Code', width: 100, sortable: false },
      { field: 'description', title: 'Question', sortable: false },
      { field: 'typeDesc', title: 'Type', width: 200, sortable: false, media: '(min-width: 768px)' },
      {
        field: 'note',
        title: 'Inclure une note',
        width: 150,
        sortable: false,
        filterable: false,
        media: '(min-width: 768px)',
      },
    ],
  });

  protected select(categorie: Categorie | undefined): void {
    this.deplacees.set(null);
    this.categorieId.set(categorie?.id);
  }

  protected deplacer(question: Question, by: 'up' | 'down'): void {
    const before = this.questions();
    const after = moved(before, question, by);
    if (after !== before) this.deplacees.set(after);
  }

  protected readonly saveOrder = once(async () => {
    const [questions, categorie] = [this.deplacees(), this.categorie()];
    if (!questions || !categorie) return;
    if (!(await this.service.saveDetailOrders(this.report().id, categorie.id, questions))) return;
    this.setQuestions(questions);
    this.deplacees.set(null);
  });

  protected pick({ row, field }: GridPick<{ readonly question: Question }>): void {
    if (field !== 'ordre') void this.editer(row.question);
  }

  protected readonly ajouter = once(async () => {
    if (!this.categorie()) {
      await this.confirmDialog.show("Vous devez ajouter une catégorie avant d'ajouter une question.");
      return;
    }
    await this.editer({
      id: 0,
      description: '',
      type: 0,
      ordre: nextOrder(this.questions()),
      includeNote: 0,
      code: '',
      rapportVisiteChoixId: null,
    });
  });

  private async editer(detail: Question): Promise<void> {
    const params = {
      reportId: this.report().id,
      categoryId: this.categorie()!.id,
      detail,
      typesChoix: this.typesChoix(),
    };
    const result = await this.common.showUibModal(InspectionDetailEditModal, params);
    if (!result) return;
    this.typesChoix.set(result.typesChoix);
    const { saved } = result;
    if (saved === undefined) return;
    const change = (list: readonly Question[]): readonly Question[] => {
      if (!saved) return renumbered(list.filter(({ id }) => id !== detail.id));
      // Its place is saved by a button of its own.
      const replaced = (one: Question) => (one.id === detail.id ? { ...saved, ordre: one.ordre } : one);
      return detail.id ? list.map(replaced) : [...list, saved];
    };
    this.setQuestions(change(this.categorie()!.details));
    this.deplacees.update((questions) => questions && change(questions));
  }

  private setQuestions(details: readonly Question[]): void {
    const id = this.categorieId();
    this.report.update((report) => ({
      ...report,
      categories: report.categories.map((one) => (one.id === id ? { ...one, details } : one)),
    }));
  }

  protected readonly modifierCategories = once(async () => {
    const report = await this.common.showUibModal(InspectionCategoryEditModal, { report: this.report() });
    if (!report) return;
    this.report.set(report);
    this.select(report.categories[0]);
  });

  protected readonly renommer = once(async () => {
    const report = this.report();
    const description = await this.confirmDialog.prompt({
      title: 'Modifier',
      message: 'Renommer le rapport',
      defaultValue: report.description,
    });
    if (description === undefined) return;
    if (!description) return void this.confirmDialog.show('Rapport non-renommé.');
    const saved = await this.service.saveReport({ id: report.id, description }, report.description);
    if (saved) this.report.update((now) => ({ ...now, description: saved.description }));
  });

  protected readonly dupliquer = once(async () => {
    const { id, description } = this.report();
    const message = `Désirez-vous créer un nouveau rapport à partir du rapport ${description} ?`;
    if (!(await this.confirmDialog.agrees(message)) || !(await this.service.duplicateReport(id))) return;
    await this.confirmDialog.show(`Le nouveau rapport '${description} - copie' a été créé.`);
    this.fermer(this.report(), true);
  });

  protected readonly supprimer = once(async () => {
    const { id, description } = this.report();
    const isConfirmed = await this.confirmDialog.promptDeletion({
      title: 'Supprimer',
      message: `Pour confirmer la suppression du rapport ${description}, saisir 'supprimer'.`,
    });
    if (isConfirmed && (await this.service.deleteReport(id))) this.fermer(null);
  });

  protected readonly choixDeReponses = once(async () => {
    const typesChoix = await this.common.showUibModal(InspectionPersonalizedAnswersModal, this.typesChoix());
    if (typesChoix) this.typesChoix.set(typesChoix);
  });

  protected readonly leave = () => this.fermer(this.report());

  private fermer(report: Modele | null, isCopied = false): void {
    this.modal.close({ report, typesChoix: this.typesChoix(), isCopied });
  }
}
