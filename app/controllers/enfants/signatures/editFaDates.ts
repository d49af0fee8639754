/*
 * Collects a first day, a last day and a signature, then has the server create the period. The
 * allowed days are worked out once from the school year and the latest period, if there is one,
 * and serve the calendars, the adjustment of the end and the validation alike. The modal closes
 * with the first day only after the server has accepted; a failure leaves it open with everything
 * that was entered.
 */
import { Component, computed, inject, signal, viewChildren } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { AnneeScolaire } from '#domain/rules/anneeScolaire';
import { finAuPlusTard } from '#domain/rules/periodeFiches';
import { writeDate } from '#kit/fields/write';
import { Field } from '#kit/fields/field';
import { Choices } from '../../../common/choices.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { DocumentSignatureService, type Periode } from '../service/documentSignatureService.ts';
import { finPour, limitesDe, problemeDe } from './periode.ts';

/** A new period of attendance sheets, all under the director's signature. Gives its first day once it is there. */
@Component({
  selector: 'app-edit-fa-dates',
  templateUrl: './editFaDates.html',
  styleUrl: './editFaDates.scss',
  imports: [Field, MatButton, ModalFrame],
})
export class EditFaDates {
  readonly modal = inject<Modal<{ readonly annee: AnneeScolaire; readonly derniere?: Periode }, Date>>(Modal);
  private readonly choices = inject(Choices);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(DocumentSignatureService);

  private readonly limites = limitesDe(this.modal.params.annee, this.modal.params.derniere);
  protected readonly debut = signal(this.limites.debut);
  protected readonly fin = signal<Date | null>(null);
  /**
   * In template order, which the destructuring in probleme relies on: the field of the start has
   * to come before that of the end.
   */
  private readonly champs = viewChildren<Field<'date'>>(Field);
  /**
   * Text that cannot be read as a date is reported before the rules of the period are checked. If
   * both fields are unreadable the message names 'début et de fin', if only the second is, 'fin'.
   */
  protected readonly probleme = computed(() => {
    const [debut, fin] = this.champs().map((champ) => champ.isUnread());
    if (debut || fin) return `Date de ${debut && fin ? 'début et de fin' : debut ? 'début' : 'fin'} invalide`;
    return problemeDe(this.debut(), this.fin(), this.limites);
  });
  protected readonly signature = signal<string | null>(null);
  protected readonly responsable = computed(() => this.service.cachedData.responsable()?.nomcomplet ?? '');
  protected readonly work = working();

  /** The calendars offer the days that are allowed, in numbered weeks. */
  protected readonly askDebut = () => {
    const { min, max } = this.limites;
    return this.choices.selectDate({ title: 'Début', date: this.debut(), min, max, weeks: true });
  };
  /**
   * Needs a start, since the earliest and the latest end both depend on it, unlike the fixed
   * limits of askDebut.
   */
  protected readonly askFin = () => {
    const min = this.debut()!;
    const max = finAuPlusTard(min);
    return this.choices.selectDate({ title: 'Fin', date: this.fin(), min, max, weeks: true });
  };

  protected begin(debut: Date | null): void {
    this.debut.set(debut);
    // The end is worked out again from its current value whenever the start changes, so setting
    // debut directly would skip this.
    this.fin.update((fin) => finPour(debut, fin, this.limites));
  }

  protected async sign(): Promise<void> {
    const signature = await this.service.askSignature();
    // Closing the pad gives null, which keeps a signature drawn earlier.
    if (signature) this.signature.set(signature);
  }

  /**
   * Expects both dates and a signature to be present: the assertions below check nothing at run
   * time.
   */
  protected async accept(): Promise<void> {
    const message =
      "En ajoutant une nouvelle période, vous apposez automatiquement votre signature sur toutes les fiches d'assiduité de cette période.";
    if (!(await this.confirmDialog.agrees(message, 'Accepter'))) return;
    await this.work(async () => {
      // Read once, so that the day sent and the day handed back are the same even if the field
      // changes meanwhile.
      const debut = this.debut()!;
      try {
        await this.service.createFaDates(writeDate(debut), writeDate(this.fin()!), this.signature()!);
        this.modal.close(debut);
      } catch (error) {
        await this.service.tellChange("La période n'a pas été ajoutée", error);
      }
    });
  }
}
