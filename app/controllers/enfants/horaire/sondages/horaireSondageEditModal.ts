import { Component, DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { typeSondage } from '#domain/entities/codes';
import { ProblemsOf, recheck } from '#kit/entities/problemsOf';
import { Field } from '#kit/fields/field';
import { today } from '#kit/timing/house';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { once } from '../../../../layout/once.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { HoraireEnfantService, type TypeSondage } from '../horaireEnfantService.ts';
import { type Sondage, jour } from './textes.ts';

interface Params {
  /** None: a new one, in this period. */
  readonly sondage: Sondage | null;
  readonly periodeId: number | null;
  readonly type: TypeSondage;
  readonly title: string;
}

const dates = ['dateDebut', 'dateFin', 'debut_inscription', 'fin_inscription'] as const;

/** A survey of the schedule: what it asks about, and until when parents answer. It gives true once it is saved. */
@Component({
  selector: 'app-horaire-sondage-edit-modal',
  templateUrl: './horaireSondageEditModal.html',
  styles: `
    .champs {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(200px, 1fr));
      gap: 12px;
    }
    .large {
      grid-column: 1 / -1;
    }
  `,
  imports: [Field, MatButton, ModalFrame, ProblemsOf],
})
export class HoraireSondageEditModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  /** Only what this dialog changes is saved, or given up when it closes. */
  private readonly edition = inject(Datacontext).edit();
  private readonly service = inject(HoraireEnfantService);
  readonly modal = inject<Modal<Params, boolean>>(Modal);

  protected readonly isNew = !this.modal.params.sondage;
  protected readonly sondage =
    this.modal.params.sondage ??
    this.service.createSondage(this.modal.params.periodeId!, this.modal.params.type);
  protected readonly isPortail = this.sondage.type === typeSondage.portail;
  protected readonly jour = jour;
  protected readonly isBusy = signal(false);

  /** Whether parents have answered already; unknown answers warn of nothing. */
  private readonly hasReponses = this.isNew
    ? Promise.resolve(false)
    : this.service.getHoraireSondageReponse(this.sondage.id!).then(
        (reponses) => reponses.length > 0,
        () => false,
      );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.edition.cancel(true));
    // One date makes another one wrong, or right again.
    const written = computed(() => dates.map((date) => this.sondage[date]?.getTime()).join());
    effect(() => {
      written();
      untracked(() => recheck(this.sondage, dates));
    });
  }

  /** Nobody is newly asked about a day gone by: surveyed days begin tomorrow at the earliest, answers today. */
  protected tooEarly(date: Date | null, offset: 0 | 1): string | null {
    const first = today(offset);
    return this.isNew && date && date < first ? `Doit être le ${jour(first)} ou plus tard` : null;
  }

  protected isTooEarly(): boolean {
    const { dateDebut, dateFin, debut_inscription, fin_inscription } = this.sondage;
    const days = [this.tooEarly(dateDebut, 1), this.tooEarly(dateFin, 1)];
    const inscription = [debut_inscription, fin_inscription].map((date) => this.tooEarly(date, 0));
    return [...days, ...(this.isPortail ? inscription : [])].some(Boolean);
  }

  protected readonly save = once(async () => {
    if (await this.hasReponses) {
      const message =
        'Attention, certains parents ont déjà répondu à ce sondage. Voulez-vous vraiment enregistrer les modifications?';
      if (!(await this.confirmDialog.agrees(message, 'Enregistrer'))) return;
    }
    await this.send();
  });

  protected readonly delete = once(async () => {
    const message = (await this.hasReponses)
      ? 'Attention, certains parents ont déjà répondu à ce sondage. Voulez-vous vraiment supprimer ce sondage?'
      : 'Voulez-vous vraiment supprimer ce sondage ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    this.edition.cancel(true);
    this.service.removeSondage(this.sondage);
    try {
      await this.send();
    } finally {
      // Refused: "Enregistrer" would delete it after all.
      this.edition.cancel(true);
    }
  });

  private async send(): Promise<void> {
    this.isBusy.set(true);
    try {
      if (await this.edition.save()) this.modal.close(true);
    } finally {
      this.isBusy.set(false);
    }
  }
}
