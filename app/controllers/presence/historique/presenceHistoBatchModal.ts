import { Component, inject, signal } from '@angular/core';
import { Dots } from '#kit/loading/dots';
import { html, lines } from '#kit/markup/markup';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { tellFailure } from '../../../services/failure.ts';
import { type Correction, corrections, selectionDe } from './corrections.ts';
import { PresenceHistoEnfantService } from './presenceHistoEnfantService.ts';

interface Params {
  readonly personneIds: readonly string[];
  /** From 1, Monday. */
  readonly days: readonly number[];
  readonly selectedStart: Date;
  readonly selectedEnd: Date;
}

/** Corrects the attendance of many children and days at once. Gives true once something was sent. */
@Component({
  selector: 'app-presence-histo-batch-modal',
  template: `
    <app-modal [title]="selection.titre" [leave]="leave">
      @if (executing()) {
        <app-dots />
      } @else {
        <ul class="choices">
          @for (correction of corrections; track correction.id) {
            <li>
              <button type="button" (click)="choose(correction)">
                <span
                  ><b>{{ correction.title }}</b
                  ><br />{{ correction.label }}</span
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
export class PresenceHistoBatchModal {
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(PresenceHistoEnfantService);

  protected readonly corrections = corrections;
  protected readonly selection = selectionDe(
    this.modal.params.personneIds.length,
    this.modal.params.days.length,
  );
  protected readonly executing = signal(false);
  /** A request whose answer got lost may have been carried out all the same. */
  private readonly sent = signal(false);
  protected readonly leave = () => this.modal.close(this.sent());

  protected async choose(correction: Correction): Promise<void> {
    if (await this.isConfirmed(correction)) await this.execute(correction);
  }

  /** Many children at once take more than a tap: a word that names what will happen. */
  private async isConfirmed({ title, label, mot }: Correction): Promise<boolean> {
    const { enfants, jours } = this.selection;
    if (enfants === 1) {
      const message = `${label}1 enfant et ${jours} jour(s).`;
      const question = { title, message, okLabel: 'Exécuter', cancelLabel: 'Annuler' };
      return (await this.confirmDialog.show(question)) === 'ok';
    }
    const message = html`${label}<b>${enfants} enfant(s) et ${jours} jour(s)</b>. Écrire le mot
      '<b>${mot}</b>' dans le champ ci-bas pour confirmer l'exécution de l'action qui affectera
      <b>${enfants} enfants</b>.`;
    return this.confirmDialog.promptWord(mot, { message }, { exact: true });
  }

  private async execute({ id: action }: Correction): Promise<void> {
    const { personneIds, days, selectedStart, selectedEnd } = this.modal.params;
    this.executing.set(true);
    this.sent.set(true);
    try {
      const refus = await this.service.batchUpdate({
        action,
        days,
        enfantIds: personneIds,
        startDate: selectedStart,
        endDate: selectedEnd,
      });
      if (refus.length) {
        const many = refus.length > 1;
        const names = refus.map(({ nom, raison }) => `${nom} : ${raison}`);
        const start = many
          ? `${refus.length} enfants n'ont pas été modifiés.`
          : "Un enfant n'a pas été modifié.";
        await this.confirmDialog.show({ message: lines([start, ...names].join('\n')), okLabel: 'OK' });
      }
      this.modal.close(true);
    } catch (error) {
      await tellFailure(this.confirmDialog, "La correction n'a pas pu être effectuée", error);
    } finally {
      this.executing.set(false);
    }
  }
}
