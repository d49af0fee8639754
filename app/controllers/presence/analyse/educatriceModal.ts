import { Component, inject, signal } from '@angular/core';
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
          kind="number"
          label="Éducatrices"
          [messages]="probleme()"
          [value]="heure.educatrice_requise"
          (valueChange)="set($event)"
        />
        <span>{{ phrase(heure.educatrice_requise ?? 0) }}</span>
      </div>
      <div modalActions>
        <button matButton="outlined" type="button" (click)="leave()">Annuler</button>
        <button
          matButton="filled"
          type="button"
          [disabled]="!!probleme() || work.busy()"
          (click)="work(save)"
        >
          OK
        </button>
      </div>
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
  protected readonly heure = this.modal.params.heure;
  protected readonly titre = toTime(this.heure.heure);
  protected readonly probleme = signal('');
  protected readonly work = working();
  protected readonly phrase = phrase;

  protected set(count: number | null): void {
    const isCount = count !== null && Number.isInteger(count) && count >= 0 && count <= 30;
    this.probleme.set(isCount ? '' : 'Écrivez un nombre de 0 à 30.');
    if (isCount) this.heure.educatrice_requise = count;
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.edition.changes().length || (await this.edition.save())) this.modal.close(true);
  };

  protected readonly leave = () => {
    this.edition.cancel(true);
    this.modal.close();
  };
}
