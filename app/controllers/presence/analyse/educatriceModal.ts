/*
 * Corrects one declared count directly on its entity, inside an edition of the data context. The
 * field writes into the entity while the user types, so each way out must settle the edition:
 * `save` keeps the change and closes with true, `leave` cancels it and closes without a result.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Field } from '#kit/fields/field';
import { toTime } from '#kit/fields/write';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { phrase } from './etapes.ts';

/** Corrects the declared number of educators of one time of the week. Gives true once it is saved. */
@Component({
  selector: 'app-educatrice-modal',
  template: `
    <app-modal [title]="titre" [leave]="leave">
      <div class="ligne">
        <app-field
          kind="whole"
          label="Éducatrices"
          [min]="0"
          [max]="30"
          [(value)]="heure.educatrice_requise"
        />
        <span>{{ phrase(heure.educatrice_requise ?? 0) }}</span>
      </div>
      <button
        modalActions
        matButton="filled"
        type="button"
        [disabled]="heure.educatrice_requise === null || work.busy()"
        (click)="work(save)"
      >
        OK
      </button>
    </app-modal>
  `,
  styles: `
    .ligne {
      display: flex;
      align-items: end;
      gap: 8px;
    }
    span {
      padding-bottom: 10px;
    }
  `,
  imports: [Field, MatButton, ModalFrame],
})
export class EducatriceModal {
  readonly modal =
    inject<Modal<{ readonly heure: Entity<'presence_educatrice_requise_heure'> }, true>>(Modal);
  private readonly edition = inject(Datacontext).edit();
  /**
   * No draft is made here: the field is bound to this object, which is why leaving has to undo the
   * edition. An emptied field makes the count null and disables OK, while 0 is accepted.
   */
  protected readonly heure = this.modal.params.heure;
  protected readonly titre = toTime(this.heure.heure);
  protected readonly work = working();
  protected readonly phrase = phrase;

  protected readonly save = async (): Promise<void> => {
    // With nothing changed the server is not asked and the dialog still closes with true. If the
    // save does not succeed, it stays open with the typed number.
    if (!this.edition.changes().length || (await this.edition.save())) this.modal.close(true);
  };

  protected readonly leave = () => {
    // The change is taken back before closing, otherwise the entity would keep a number that was
    // never saved.
    this.edition.cancel(true);
    this.modal.close();
  };
}
