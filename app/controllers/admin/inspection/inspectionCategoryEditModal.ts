import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type Categorie, InspectionService, type Modele } from './inspectionService.ts';
import { inOrder, moved, nextOrder, renumbered } from './ordre.ts';

const maxLength = 50;

/** The categories of a template, changed on a copy and saved together. Gives the template as it is stored then. */
@Component({
  selector: 'app-inspection-category-edit-modal',
  templateUrl: './inspectionCategoryEditModal.html',
  imports: [Grid, GridCell, Icon, MatButton, MatIconButton, ModalFrame],
})
export class InspectionCategoryEditModal {
  readonly modal = inject<Modal<{ readonly report: Modele }, Modele>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(InspectionService);
  private readonly categories = signal(this.modal.params.report.categories);
  /** Deleted ones stay in the list until the save, which names them. */
  private readonly deleted = signal<readonly Categorie[]>([]);
  protected readonly rows = computed(() => inOrder(this.categories()));
  protected readonly work = working();
  protected readonly grille = inject(Datacontext).getGridOptions<Categorie>({
    hideToolbar: true,
    selectable: 'cell',
    empty: 'Aucune catégorie',
    columns: [
      { field: 'ordre', title: 'Ordre', width: 112, sortable: false, filterable: false },
      { field: 'description', title: 'Catégorie', sortable: false },
      { field: 'supprimer', title: ' ', width: 60, sortable: false, filterable: false },
    ],
  });

  protected deplacer(categorie: Categorie, by: 'up' | 'down'): void {
    this.categories.update((categories) => moved(categories, categorie, by));
  }

  protected async ajouter(): Promise<void> {
    const text = await this.confirmDialog.prompt({ message: 'Description de la nouvelle catégorie' });
    if (text === undefined) return;
    if (!text) return void this.confirmDialog.show('Catégorie non-créée.');
    const description = this.confirmDialog.resizeMaxLength(text, maxLength);
    this.categories.update((categories) => [
      ...categories,
      { id: 0, ordre: nextOrder(categories), description, details: [] },
    ]);
  }

  protected async renommer(categorie: Categorie): Promise<void> {
    const text = await this.confirmDialog.prompt({
      title: 'Modifier',
      message: 'Modifier la catégorie',
      defaultValue: categorie.description,
    });
    if (text === undefined) return;
    if (!text) return void this.confirmDialog.show('Catégorie non-modifiée.');
    const description = this.confirmDialog.resizeMaxLength(text, maxLength);
    this.categories.update((categories) =>
      categories.map((one) => (one === categorie ? { ...one, description } : one)),
    );
  }

  protected supprimer(categorie: Categorie): void {
    this.deleted.update((deleted) => [...deleted, { ...categorie, isDeleted: true }]);
    this.categories.update((categories) => renumbered(categories.filter((one) => one !== categorie)));
  }

  protected async enregistrer(): Promise<void> {
    const all = [...this.categories(), ...this.deleted()];
    const report = await this.work(() => this.service.saveCategories(this.modal.params.report, all));
    if (report) this.modal.close(report);
  }
}
