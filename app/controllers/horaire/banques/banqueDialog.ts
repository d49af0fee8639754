import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { toHH_MM } from '#domain/rules/durees';
import { de, prenomNom } from '#domain/rules/noms';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { writeDate } from '#kit/fields/write';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { FtService } from '../service/ftService.ts';

interface Params {
  /** Without one, a new balance. */
  readonly solde?: Entity<'educatrice_banque'>;
  readonly employes: readonly Entity<'personne'>[];
}

/** What an employee has in an hour bank from a day on. */
@Component({
  selector: 'app-banque-dialog',
  template: `
    <app-modal [title]="title()" [leave]="cancel" [canDelete]="!isNew" (deleted)="supprimer()">
      <div class="champs">
        @if (isNew) {
          <app-choice label="Banque" required [choices]="banques" [(value)]="solde.banque_id" />
          <app-choice label="Employé" required [choices]="employes" [(value)]="solde.personne_id" />
        }
        <app-field kind="date" label="Date" required [(value)]="solde.date_solde" />
        <div class="heures">
          <app-field kind="whole" [min]="0" label="Heures" placeholder="heure(s)" [(value)]="heures" />
          <app-field
            kind="whole"
            [min]="0"
            [max]="59"
            label="Minutes"
            placeholder="minute(s)"
            [(value)]="minutes"
          />
        </div>
        <div class="heures">
          <app-field kind="text" label="Solde" readonly [value]="texte()" />
          <button
            matButton="outlined"
            type="button"
            aria-label="Changer le signe du solde"
            (click)="isNegative.set(!isNegative())"
          >
            +/-
          </button>
        </div>
      </div>
      <button
        modalActions
        matButton="filled"
        type="button"
        [disabled]="!isReady() || work.busy()"
        (click)="save()"
      >
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: `
    .champs {
      display: grid;
      gap: 12px;
    }
    .heures {
      display: flex;
      align-items: end;
      gap: 12px;
    }
    .heures app-field {
      flex: 1;
    }
  `,
  imports: [ChoiceField, Field, MatButton, ModalFrame],
})
export class BanqueDialog {
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly ftService = inject(FtService);
  private readonly edition = this.datacontext.edit();
  protected readonly isNew = !this.modal.params.solde;
  protected readonly solde = this.modal.params.solde ?? this.datacontext.banque.createSolde();
  protected readonly banques = this.datacontext.banque
    .getAllLocalSync()
    .map(({ id, description }) => ({ value: id!, text: description ?? '' }));
  protected readonly employes = this.modal.params.employes.map(({ id, nomcomplet }) => ({
    value: id!,
    text: nomcomplet,
  }));

  private readonly initial = Math.abs(this.solde.solde ?? 0);
  protected readonly heures = signal<number | null>(Math.floor(this.initial / 60));
  protected readonly minutes = signal<number | null>(this.initial % 60);
  protected readonly isNegative = signal((this.solde.solde ?? 0) < 0);
  protected readonly total = computed(() => (this.heures() ?? 0) * 60 + (this.minutes() ?? 0));
  protected readonly texte = computed(() => `${this.isNegative() ? '-' : ''}${toHH_MM(this.total())}`);
  protected readonly work = working();

  protected readonly title = computed(() => {
    const { personne } = this.solde;
    return personne ? `Solde - ${prenomNom(personne)}` : 'Solde';
  });

  /** A balance without a bank or an employee would count nowhere. */
  protected isReady(): boolean {
    const { banque_id, personne_id, date_solde } = this.solde;
    return !!banque_id && !!personne_id && !!date_solde;
  }

  protected async save(): Promise<void> {
    this.solde.solde = this.isNegative() ? -this.total() : this.total();
    if (await this.work(() => this.edition.save())) this.modal.close(true);
  }

  /** One that was entered for the wrong bank or employee would go on counting. */
  protected async supprimer(): Promise<void> {
    const { personne, banque, date_solde } = this.solde;
    const message = `Voulez-vous vraiment supprimer le solde du ${writeDate(date_solde!)} ${de(prenomNom(personne))} (${banque?.description})?`;
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    this.edition.cancel(true);
    if (await this.work(() => this.ftService.remove([this.solde]))) this.modal.close(true);
  }

  protected readonly cancel = (): void => {
    this.edition.cancel();
    this.modal.close(false);
  };
}
