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
import { type Choix, InspectionService, type TypeChoix } from './inspectionService.ts';

/** One list of answers, changed on a copy. Gives it as it is stored, or null once it is deleted. */
@Component({
  selector: 'app-inspection-personalized-answers-edit-modal',
  template: `
    <app-modal [title]="name()" [canDelete]="!!modal.params.id" (deleted)="supprimer()">
      <app-grid
        label="Choix de réponses"
        [rows]="rows()"
        [options]="grille"
        (picked)="$event.field === 'name' && modifier($event.row)"
      >
        <ng-template gridCell="supprimer" [of]="rows()" let-choix>
          <button
            matIconButton
            type="button"
            [attr.aria-label]="'Supprimer ' + choix.name"
            (click)="enlever(choix)"
          >
            <app-icon name="fa-trash" />
          </button>
        </ng-template>
      </app-grid>
      <div modalActions>
        <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="renommer()">
          Modifier le type
        </button>
        <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="ajouter()">
          Ajouter
        </button>
        <button matButton="filled" type="button" [disabled]="work.busy()" (click)="enregistrer()">
          Enregistrer
        </button>
      </div>
    </app-modal>
  `,
  imports: [Grid, GridCell, Icon, MatButton, MatIconButton, ModalFrame],
})
export class InspectionPersonalizedAnswersEditModal {
  readonly modal = inject<Modal<TypeChoix, TypeChoix | null>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(InspectionService);
  protected readonly name = signal(this.modal.params.name);
  private readonly answers = signal(this.modal.params.answers);
  protected readonly work = working();
  protected readonly rows = computed(() => this.answers().filter(({ isDeleted }) => !isDeleted));
  protected readonly grille = inject(Datacontext).getGridOptions<Choix>({
    hideToolbar: true,
    selectable: 'cell',
    empty: 'Aucun choix de réponses',
    sort: { field: 'name' },
    columns: [
      { field: 'name', title: 'Choix de réponses' },
      { field: 'supprimer', title: ' ', width: 60, sortable: false, filterable: false },
    ],
  });

  /** What the user writes, cut to its limit; nothing when she cancels or leaves it empty, which is told. */
  private async ask(message: string, empty: string, maxLength: number, defaultValue?: string) {
    const title = defaultValue === undefined ? 'Ajouter' : 'Modifier';
    const text = await this.confirmDialog.prompt({ title, message, defaultValue });
    if (text === '') await this.confirmDialog.show(empty);
    return text && this.confirmDialog.resizeMaxLength(text, maxLength);
  }

  protected async ajouter(): Promise<void> {
    const name = await this.ask('Choix de réponse', 'Choix de réponse non-créé.', 255);
    if (name) this.answers.update((answers) => [...answers, { id: 0, name }]);
  }

  protected async modifier(choix: Choix): Promise<void> {
    const name = await this.ask(
      'Modifier le choix de réponse',
      'Choix de réponse non-modifié.',
      255,
      choix.name,
    );
    if (name) this.replace(choix, { ...choix, name });
  }

  protected enlever(choix: Choix): void {
    this.replace(choix, { ...choix, isDeleted: true });
  }

  private replace(choix: Choix, by: Choix): void {
    this.answers.update((answers) => answers.map((one) => (one === choix ? by : one)));
  }

  protected async renommer(): Promise<void> {
    const name = await this.ask(
      'Modifier le type de choix de réponses',
      'Type de choix de réponses non-modifié.',
      50,
      this.name(),
    );
    if (name) this.name.set(name);
  }

  protected async enregistrer(): Promise<void> {
    const former = this.modal.params;
    const type = { id: former.id, name: this.name(), answers: this.answers() };
    const saved = await this.work(() => this.service.savePersonnalizedQuestion(type, former));
    if (saved) this.modal.close(saved);
  }

  protected async supprimer(): Promise<void> {
    const message = 'Voulez-vous vraiment supprimer le type de choix de réponse ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    const { id } = this.modal.params;
    const isDeleted = await this.work(() => !id || this.service.deletePersonnalizedQuestion(id));
    if (isDeleted) this.modal.close(null);
  }
}
