import { Component, inject, signal } from '@angular/core';
import { Dots } from '#kit/loading/dots';
import { html } from '#kit/markup/markup';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { tellFailure } from '../../../services/failure.ts';
import type { Plage } from './calendrier.ts';
import { HoraireEnfantService } from './horaireEnfantService.ts';

interface Params {
  readonly personneIds: readonly string[];
  /** Numbers of the days, 1 for the first one of the range. */
  readonly days: readonly number[];
  readonly plage: Plage;
}

const actions = [
  {
    id: 'ferie',
    title: 'Ajouter un férié',
    label: 'Les codes seront supprimés et un code de férié sera inscrit pour la sélection effectuée:',
  },
  {
    id: 'supprimerFerie',
    title: 'Supprimer un férié',
    label: 'Les codes fériés seront supprimés pour la sélection effectuée:',
  },
] as const;
type Action = (typeof actions)[number];

const plural = (count: number, word: string) => `${count} ${word}${count > 1 ? 's' : ''}`;

/** A holiday for several children and days at once, or its end. It gives true once that is done. */
@Component({
  selector: 'app-horaire-enfants-batch-modal',
  template: `
    <app-modal [title]="title" [leave]="leave">
      @if (executing()) {
        <app-dots label="Modification de l'horaire" />
      } @else {
        <ul class="choices" aria-label="Action">
          @for (action of actions; track action.id) {
            <li>
              <button type="button" (click)="choose(action)">
                <span
                  ><b>{{ action.title }}</b
                  ><br />{{ action.label }}</span
                >
              </button>
            </li>
          }
        </ul>
      }
    </app-modal>
  `,
  imports: [Dots, ModalFrame],
})
export class HoraireEnfantsBatchModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(HoraireEnfantService);
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly enfants = this.modal.params.personneIds.length;
  private readonly jours = this.modal.params.days.length;

  protected readonly actions = actions;
  protected readonly title = `${plural(this.enfants, 'enfant')} - ${plural(this.jours, 'jour')}`;
  protected readonly executing = signal(false);

  protected readonly leave = (): void => {
    if (!this.executing()) this.modal.close();
  };

  protected async choose(action: Action): Promise<void> {
    if (await this.isConfirmed(action)) await this.execute(action);
  }

  /** What touches several children takes more than a click. */
  private async isConfirmed({ title, label }: Action): Promise<boolean> {
    const { enfants, jours } = this;
    if (enfants === 1) {
      const message = `${label} 1 enfant et ${jours} jour(s).`;
      return (
        (await this.confirmDialog.show({
          title,
          message,
          okLabel: 'Exécuter',
          cancelLabel: 'Annuler',
        })) === 'ok'
      );
    }
    return this.confirmDialog.promptWord('confirmer', {
      title,
      maxLength: 10,
      message: html`${label} <b>${enfants} enfant(s) et ${jours} jour(s)</b>. Écrire le mot '<b>confirmer</b>'
        dans le champ ci-bas pour confirmer l'exécution de l'action qui affectera <b>${enfants} enfants</b>.`,
    });
  }

  /** After a failure the dialog stays, and the user knows of it. */
  private async execute(action: Action): Promise<void> {
    const { personneIds, plage, days } = this.modal.params;
    this.executing.set(true);
    try {
      await this.service.batchUpdate(action.id, personneIds, plage, days);
      this.modal.close(true);
    } catch (error) {
      await tellFailure(this.confirmDialog, "La modification n'a pas pu être effectuée", error);
    } finally {
      this.executing.set(false);
    }
  }
}
