import { DatePipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { ProblemsOf } from '#kit/entities/problemsOf';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { ModeleDay } from '../../../services/repositories/horaire_base_modele.ts';
import type { Planning } from '../horaires/planning.ts';
import { entreHeures, type Modele } from '../horaires/semaine.ts';
import { couleursDe } from '../service/couleurs.ts';
import { AddModeleDay } from './addModeleDay.ts';

interface Params {
  readonly planning: Planning;
  /** Empty: a new one begins. */
  readonly modeles: readonly Modele[];
  readonly personne?: Entity<'personne'>;
}

const weeks = (count: number): string => `${count} Semaine${count > 1 ? 's' : ''}`;

/** Schedule models: who follows them and when, and their days week by week of the cycle. Gives true when saved. */
@Component({
  selector: 'app-horaire-modele-dialog',
  templateUrl: './horaireModeleDialog.html',
  styleUrl: './horaireModeleDialog.scss',
  imports: [ChoiceField, DatePipe, Field, Icon, MatButton, MatIconButton, ModalFrame, ProblemsOf],
})
export class HoraireModeleDialog {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();

  protected readonly personne = this.modal.params.personne;
  private readonly rows = signal(
    this.modal.params.modeles.length ? this.modal.params.modeles : [this.create()],
  );
  protected readonly modeles = live(() => {
    this.datacontext.horaire_base.getAllLocalSync();
    return this.rows().toSorted((a, b) =>
      (a.horaire_base_description ?? '').localeCompare(b.horaire_base_description ?? '', 'fr'),
    );
  });
  protected readonly selected = signal<Modele | null>(this.modeles()[0] ?? null);
  protected readonly grille = live(() => {
    this.datacontext.horaire_base.getAllLocalSync();
    this.datacontext.horairecode.getAllLocalSync();
    const modele = this.selected();
    return this.datacontext.horaire_base_modele.buildModeleGrid(modele?.id ?? 0);
  });
  protected readonly work = working();

  protected readonly cycles = Array.from({ length: 25 }, (_, i) => ({
    value: (i + 1) * 7,
    text: weeks(i + 1),
  }));
  protected readonly couleursDe = couleursDe;
  protected readonly entreHeures = entreHeures;
  protected readonly cycleDe = ({ cycle_horaire }: Modele): string =>
    `Cycle de ${weeks((cycle_horaire ?? 0) / 7).toLowerCase()}`;

  protected add(): void {
    const modele = this.create();
    this.rows.update((rows) => [...rows, modele]);
    this.selected.set(modele);
  }

  /** With its days; nothing reaches the server before the whole is saved. */
  protected remove(modele: Modele): void {
    this.daysOf(modele).forEach((jour) => this.datacontext.horaire_base_modele.remove(jour));
    this.datacontext.horaire_base.remove(modele);
    this.rows.update((rows) => rows.filter((row) => row !== modele));
    this.selected.set(this.modeles()[0] ?? null);
  }

  protected removeLastWeek(modele: Modele): void {
    const last = modele.cycle_horaire! / 7;
    for (const jour of this.daysOf(modele)) {
      if (jour.semaine === last) this.datacontext.horaire_base_modele.remove(jour);
    }
    modele.cycle_horaire! -= 7;
  }

  /** Fills the empty days of the grid, or one of them. */
  protected async addDays(modele: Modele, only?: ModeleDay): Promise<void> {
    const grille = this.grille();
    const planning = this.modal.params.planning;
    const added = await this.common.showUibModal(AddModeleDay, { planning, modele, grille, only });
    if (!added && !grille.hasData) modele.cycle_horaire = 0;
  }

  protected readonly save = async (): Promise<void> => {
    if (await this.edition.save()) this.modal.close(true);
  };

  protected readonly cancel = (): void => {
    if (this.work.busy()) return;
    this.edition.cancel();
    this.modal.close();
  };

  private create(): Modele {
    const { planning, personne } = this.modal.params;
    return this.datacontext.horaire_base.create(planning.periode()!, personne?.id);
  }

  private daysOf({ id }: Modele): Entity<'horaire_base_modele'>[] {
    return this.datacontext.horaire_base_modele.getAllLocalSync({ predicate: { horaire_base_id: id } });
  }
}
