import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { codeJour } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';
import { Field } from '#kit/fields/field';
import { Dots } from '#kit/loading/dots';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import type { Dossier } from '../dossier.ts';
import { type CodeOffert, type JourCalendrier, codesDuJour } from './jours.ts';

interface Params {
  readonly dossier: Dossier;
  readonly jour: JourCalendrier;
}

/** A day of a child: its code, while it has none, and its notes. It gives true when something was saved. */
@Component({
  selector: 'app-jour-modal',
  templateUrl: './jourModal.html',
  styleUrl: './jourModal.scss',
  imports: [Dots, Field, MatButton, ModalFrame],
})
export class JourModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  /** What this dialog changes, and gives back when it is not saved. */
  private readonly edition = this.datacontext.edit();
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  protected readonly jour = this.modal.params.jour;
  protected readonly isParent = this.modal.params.dossier.isParent;
  private readonly dossier = this.modal.params.dossier;

  protected readonly noteCPE = signal<string | null>(this.jour.noteCPE);
  protected readonly noteParent = signal<string | null>(this.jour.noteParent);
  protected readonly noteChanged = computed(
    () => (this.noteCPE() ?? '') !== this.jour.noteCPE || (this.noteParent() ?? '') !== this.jour.noteParent,
  );
  protected readonly isBusy = signal(false);
  protected readonly codes = codesDuJour(this.jour);
  protected readonly hasRows = this.rows().length > 0;
  protected readonly canWrite = (this.jour.exception || this.hasRows) && !this.jour.past;
  protected readonly canRemove = this.canWrite && this.jour.sondage && this.removable().length > 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.edition.cancel(true));
  }

  /** The file's save takes it along, with whatever else was changed there. */
  protected select(code: CodeOffert): Promise<void> {
    return this.run(async () => {
      const values = { horairecode_id: code.id, ...this.changedNotes() };
      const [known] = this.rows();
      const horaire = known
        ? Object.assign(known, values)
        : this.datacontext.horaires.createHoraireEnfant({
            personne_id: this.dossier.id,
            start_time: this.jour.date,
            description: null,
            note_employe: null,
            ...values,
          });
      this.tell(`Modification au calendrier : ${code.text} le ${this.jour.jour}.`);
      if (!(await this.dossier.save())) return false;
      this.modal.close(true);
      const { id: responsable } = this.dossier.responsable() ?? {};
      if (responsable) await this.datacontext.horaire.createHoraireModification(horaire.id!, responsable);
      return false;
    });
  }

  /** While a survey runs, a day can be chosen anew. */
  protected remove(): Promise<void> {
    return this.run(async () => {
      for (const row of this.removable()) {
        if (this.isParent && row.description) row.horairecode_id = codeJour.presence;
        else this.datacontext.horaire.base.remove(row);
      }
      this.tell(`Modification au calendrier : Suppression le ${this.jour.jour}.`);
      return this.dossier.save();
    });
  }

  protected saveNote(): Promise<void> {
    return this.run(async () => {
      const rows = this.rows();
      if (!rows.length) {
        await this.confirmDialog.show(
          "La note n'est pas enregistrée : aucun code n'est inscrit à l'horaire pour cette journée.",
        );
        return false;
      }
      for (const row of rows) Object.assign(row, this.changedNotes());
      const { noteCPE, noteParent, jour } = this.jour;
      if ((this.noteCPE() ?? '') !== noteCPE) this.tell(`Modification de la note (CPE) du ${jour}.`);
      if ((this.noteParent() ?? '') !== noteParent) this.tell(`Modification de la note (Parent) du ${jour}.`);
      return this.edition.save();
    });
  }

  /** What was refused is taken back; the notes stay in the dialog. */
  private async run(work: () => Promise<boolean>): Promise<void> {
    if (this.isBusy()) return;
    this.isBusy.set(true);
    try {
      if (await work()) this.modal.close(true);
    } finally {
      this.edition.cancel(true);
      this.isBusy.set(false);
    }
  }

  private rows(): Entity<'horaire'>[] {
    const predicate = { personne_id: this.dossier.id };
    return this.datacontext.horaire.base
      .getAllLocalSync({ predicate })
      .filter(({ start_time }) => !!start_time && writeDate(start_time) === this.jour.jour);
  }

  /** Those alone: the other note is somebody else's. */
  private changedNotes(): Partial<Pick<Entity<'horaire'>, 'description' | 'note_employe'>> {
    const [noteCPE, noteParent] = [this.noteCPE() || null, this.noteParent() || null];
    return {
      ...(noteCPE !== (this.jour.noteCPE || null) && { description: noteCPE }),
      ...(noteParent !== (this.jour.noteParent || null) && { note_employe: noteParent }),
    };
  }

  /** Parents take back what they may choose: the house's holidays stay, and a day with a note of the staff keeps it. */
  private removable(): Entity<'horaire'>[] {
    return this.rows().filter(
      ({ description, horairecode_id: code }) =>
        !this.isParent || (code !== codeJour.ferie && !(description && code === codeJour.presence)),
    );
  }

  /** A line of the file's history, which leaves with the change that it tells of. */
  private tell(text: string): void {
    const usager = this.dossier.responsable()?.usager ?? '';
    this.datacontext.enfant.createEnfantModif(this.dossier.id, usager, text);
  }
}
