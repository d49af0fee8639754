import { Component, DestroyRef, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { codeJour } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { noteDuJour } from '#domain/rules/notesDuJour';
import { writeDate } from '#kit/fields/write';
import { Field } from '#kit/fields/field';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../../../../common/modal/frame.ts';
import { Modal } from '../../../../common/modal/modal.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { reasonOf } from '../../../../services/networkRules.ts';
import type { Dossier } from '../dossier.ts';
import { type CodeOffert, type JourCalendrier, codesDuJour } from './jours.ts';

interface Params {
  readonly dossier: Dossier;
  readonly jour: JourCalendrier;
  /** The same day as the server has it now. */
  readonly relire: () => Promise<JourCalendrier>;
}

type Notes = Partial<Pick<Entity<'horaire'>, 'description' | 'note_employe'>>;

/** A day of a child: its code, while it has none, and its notes. It gives true when something was saved. */
@Component({
  selector: 'app-jour-modal',
  templateUrl: './jourModal.html',
  styleUrl: './jourModal.scss',
  imports: [Dots, Field, MatButton, ModalFrame],
})
export class JourModal {
  private readonly datacontext = inject(Datacontext);
  /** What this dialog changes, and gives back when it is not saved. */
  private readonly edition = this.datacontext.edit();
  readonly modal = inject<Modal<Params, boolean>>(Modal);
  protected readonly jour = signal(this.modal.params.jour);
  protected readonly isParent = this.modal.params.dossier.isParent;
  private readonly dossier = this.modal.params.dossier;

  protected readonly noteCPE = signal<string | null>(this.jour().noteCPE);
  protected readonly noteParent = signal<string | null>(this.jour().noteParent);
  protected readonly noteChanged = computed(() => Object.keys(this.changedNotes()).length > 0);
  protected readonly isBusy = signal(false);
  protected readonly codes = computed(() => codesDuJour(this.jour()));
  /** On a phone the dialog covers the calendar, whose colours tell it. */
  protected readonly codeInscrit = computed(() => {
    const { codeId } = this.jour();
    return codeId && this.datacontext.horairecode.base.getLocalById(codeId)?.description;
  });
  /** What the day holds while its dialog is open, not what the dialog is about to save. */
  private readonly known = computed(() => {
    this.jour();
    return untracked(() => this.rows());
  });
  protected readonly hasRows = computed(() => this.known().length > 0);
  protected readonly canWrite = computed(
    () => (this.jour().exception || this.hasRows()) && !this.jour().past,
  );
  protected readonly canRemove = computed(
    () => this.canWrite() && this.jour().sondage && this.known().some((row) => this.isRemovable(row)),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.edition.cancel(true));
  }

  /** The file's save takes it along, with whatever else was changed there. */
  protected select(code: CodeOffert): Promise<void> {
    return this.run(async () => {
      const values = { horairecode_id: code.id, ...this.changedNotes() };
      const [known] = this.rows();
      const horaire = known ? Object.assign(known, values) : this.add(values);
      this.tell(`Modification au calendrier : ${code.text} le ${this.jour().jour}.`);
      if (!(await this.dossier.save())) return false;
      this.modal.close(true);
      const { id: responsable } = this.dossier.responsable() ?? {};
      if (responsable) await this.datacontext.horaire.createHoraireModification(horaire.id!, responsable);
      return null;
    });
  }

  /** While a survey runs, a day can be chosen anew. */
  protected remove(): Promise<void> {
    return this.run(() => {
      for (const row of this.rows().filter((one) => this.isRemovable(one))) {
        if (this.isNoted(row)) row.horairecode_id = codeJour.presence;
        else this.datacontext.horaire.base.remove(row);
      }
      this.tell(`Modification au calendrier : Suppression le ${this.jour().jour}.`);
      return this.dossier.save();
    });
  }

  protected saveNote(): Promise<void> {
    return this.run(() => {
      const notes = this.changedNotes();
      const rows = this.rows();
      for (const row of rows) Object.assign(row, notes);
      // Who is there without any code is there as agreed.
      if (!rows.length) this.add({ horairecode_id: codeJour.presence, ...notes });
      const { jour } = this.jour();
      if ('description' in notes) this.tell(`Modification de la note (CPE) du ${jour}.`);
      if ('note_employe' in notes) this.tell(`Modification de la note (Parent) du ${jour}.`);
      return this.edition.save();
    });
  }

  private add(values: { readonly horairecode_id: number } & Notes): Entity<'horaire'> {
    return this.datacontext.horaires.createHoraireEnfant({
      personne_id: this.dossier.id,
      start_time: this.jour().date,
      description: null,
      note_employe: null,
      ...values,
    });
  }

  /** What was refused is taken back; the notes stay in the dialog. `null`: it is closed already. */
  private async run(work: () => Promise<boolean | null>): Promise<void> {
    if (this.isBusy()) return;
    this.isBusy.set(true);
    let isRefused = false;
    try {
      const isSaved = await work();
      isRefused = isSaved === false;
      if (isSaved) this.modal.close(true);
    } catch (error) {
      isRefused = !!reasonOf(error);
      throw error;
    } finally {
      this.edition.cancel(true);
      if (isRefused) await this.relire();
      this.isBusy.set(false);
    }
  }

  /** Somebody else may have planned the day: what stands there by now shows, beside what is being written. */
  private async relire(): Promise<void> {
    const [vu, jour] = [this.jour(), await this.modal.params.relire()];
    const join = (inscrite: string, vue: string) => (note: string | null) =>
      (note ?? '') === vue ? inscrite : noteDuJour(inscrite, vue, note);
    this.noteCPE.update(join(jour.noteCPE, vu.noteCPE));
    this.noteParent.update(join(jour.noteParent, vu.noteParent));
    this.jour.set(jour);
  }

  private rows(): Entity<'horaire'>[] {
    const predicate = { personne_id: this.dossier.id };
    return this.datacontext.horaire.base
      .getAllLocalSync({ predicate })
      .filter(({ start_time }) => !!start_time && writeDate(start_time) === this.jour().jour);
  }

  /** Those alone: the other note is somebody else's. */
  private changedNotes(): Notes {
    const [noteCPE, noteParent] = [this.noteCPE() || null, this.noteParent() || null];
    return {
      ...(noteCPE !== (this.jour().noteCPE || null) && { description: noteCPE }),
      ...(noteParent !== (this.jour().noteParent || null) && { note_employe: noteParent }),
    };
  }

  /** A code goes without what is written beside it. Only a parent's own note goes along with hers. */
  private isNoted({ description, note_employe }: Entity<'horaire'>): boolean {
    return !!description || (!this.isParent && !!note_employe);
  }

  /** Parents take back what they may choose: the house's holidays stay. */
  private isRemovable(row: Entity<'horaire'>): boolean {
    if (row.horairecode_id === codeJour.presence) return !this.isNoted(row);
    return !this.isParent || row.horairecode_id !== codeJour.ferie;
  }

  /** A line of the file's history, which leaves with the change that it tells of. */
  private tell(text: string): void {
    const usager = this.dossier.responsable()?.usager ?? '';
    this.datacontext.enfant.createEnfantModif(this.dossier.id, usager, text);
  }
}
