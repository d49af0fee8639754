/*
 * Lists the corrected attendance hours of the people it is given, one week at a time. All
 * corrections are fetched once on opening; changing the date only moves the week, and the rows are
 * filtered and sorted again from what is already there. The two exported functions hold the rules
 * for the week and the rows, apart from the component, so they can be tested without it.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { Choices } from '../../../common/choices.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Personne } from '../jour/etat.ts';
import type { Options } from '../jour/options.ts';
import { faceOf } from '../carte/visage.ts';

export interface Modification {
  readonly personne: Personne;
  readonly modif: Entity<'presence_modif'>;
}

interface Params {
  readonly personnes: readonly Personne[];
  readonly options: Options;
}

/**
 * Complements the 921px limit of the first column: narrow screens get the name column alone, wider
 * ones the other three.
 */
const wide = '(min-width: 922px)';
const latest = new Date(2030, 0, 1);

/** Who corrected the hours of attendance, week by week. */
@Component({
  selector: 'app-historique-modal',
  templateUrl: './historiqueModal.html',
  styleUrl: './historiqueModal.scss',
  imports: [Avatar, DatePipe, Grid, GridCell, Icon, MatButton, MatIconButton, ModalFrame],
})
export class HistoriqueModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly choices = inject(Choices);
  private readonly datacontext = inject(Datacontext);

  private readonly date = signal(today());
  protected readonly semaine = computed(() => semaineOf(this.date()));
  protected readonly isLoading = signal(true);
  private readonly modifs = signal<readonly Entity<'presence_modif'>[]>([]);
  protected readonly lignes = live(() =>
    modificationsOf(this.modal.params.personnes, this.modifs(), this.semaine()),
  );

  protected readonly grille = this.datacontext.getGridOptions<Modification>({
    columns: [
      { field: 'personne.nom', title: 'Nom', media: '(max-width: 921px)' },
      { field: 'modif.date_modif', title: 'Date de la modification', media: wide },
      { field: 'modif.heure', title: 'Date modifiée', media: wide },
      { field: 'modif.usager', title: 'Modifié par', media: wide },
    ],
    key: 'modif.id',
    hideSearch: true,
    pdfFileName: 'Historique',
    excelFileName: 'Historique',
  });
  protected readonly faceOf = ({ personne }: Modification) => faceOf(personne, this.modal.params.options);

  constructor() {
    void this.load();
  }

  /** By so many weeks, back when negative. */
  protected move(weeks: number): void {
    // Works on calendar parts, so a clock change can't shift the day, and the constructor carries
    // over months: one week back from 3 March 2026 gives day -4, which is 24 February.
    this.date.update((date) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + 7 * weeks));
  }

  protected async selectDate(): Promise<void> {
    const date = await this.choices.selectDate({ max: latest, today: true });
    // Closing the picker without a date keeps the current week.
    if (date) this.date.set(date);
  }

  private async load(): Promise<void> {
    const { presence_histo } = this.datacontext;
    const forced = { forceRemote: true };
    try {
      // Awaited first, so the rows appear only once both answers are in; if either request fails,
      // the list stays empty.
      await presence_histo.getAllPresenceModifType(forced);
      this.modifs.set(await presence_histo.getAllPresenceModif(forced));
    } finally {
      // Also reached after a failure, so the dialog doesn't stay in its loading state.
      this.isLoading.set(false);
    }
  }
}

export interface Semaine {
  readonly debut: Date;
  readonly fin: Date;
}

/** From Sunday to the last moment of Saturday. */
export function semaineOf(date: Date): Semaine {
  // getDay() is 0 on Sunday, which is thus its own start. The result may be zero or negative:
  // Wednesday 1 April 2026 gives 1 - 3 = -2, which Date reads as 29 March, and -2 + 6 = 4 gives
  // Saturday 4 April.
  const [year, month, sunday] = [date.getFullYear(), date.getMonth(), date.getDate() - date.getDay()];
  return { debut: new Date(year, month, sunday), fin: new Date(year, month, sunday + 6, 23, 59, 59, 999) };
}

/** By name. The hours that were changed tell the week, not the day of the change. */
export function modificationsOf(
  personnes: readonly Personne[],
  modifs: readonly Entity<'presence_modif'>[],
  { debut, fin }: Semaine,
): Modification[] {
  // Someone who is in several groups arrives here several times; keyed by id, they count once and
  // their changes are not doubled.
  const known = new Map(personnes.map((personne) => [personne.id, personne]));
  const names = new Intl.Collator('fr');
  // Changes without an hour are left out, as they belong to no week. filter() and flatMap() build
  // new arrays, so the sort doesn't reorder the list held in the signal.
  return modifs
    .filter(({ heure }) => !!heure && heure > debut && heure < fin)
    .flatMap((modif) => {
      const personne = known.get(modif.personne_id);
      // An empty array adds no row, which drops the changes of people outside the list.
      return personne ? { personne, modif } : [];
    })
    .sort(
      ({ personne: a }, { personne: b }) =>
        names.compare(a.nom ?? '', b.nom ?? '') || names.compare(a.prenom ?? '', b.prenom ?? ''),
    );
}
