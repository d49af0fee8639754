import { Component, computed, inject, signal, untracked, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { plusDays } from '#domain/rules/cycle';
import type { JourSemaine } from '#domain/rules/semaineEnfant';
import { prenomNom } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { toDayDesc, writeDate } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { tellFailure } from '../../../services/failure.ts';
import type { FilterGroup } from '../../../services/filters/groups.ts';
import { MarqueDrapeau } from './marqueDrapeau.ts';
import { PresenceHistoChildEditModal } from './presenceHistoChildEditModal.ts';
import { type LigneHisto, PresenceHistoEnfantService } from './presenceHistoEnfantService.ts';
import { type Semaine, semaineDe } from './semaine.ts';

interface Params {
  readonly currentInstallationId: number | null;
  readonly summary: Semaine;
  readonly selectedDate: Date;
  /** The one day that shows at first, `YYYY-MM-DD`. */
  readonly filteredDate?: string;
  readonly groupes: readonly FilterGroup[];
}

const wide = '(min-width: 991px)';

/** All records of one child, week by week. */
@Component({
  selector: 'app-presence-histo-child-modal',
  templateUrl: './presenceHistoChildModal.html',
  styleUrl: './presenceHistoChildModal.scss',
  imports: [
    Dots,
    Grid,
    GridCell,
    Icon,
    MarqueDrapeau,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIconButton,
    ModalFrame,
    Tools,
  ],
})
export class PresenceHistoChildModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly service = inject(PresenceHistoEnfantService);

  private readonly date = signal(this.modal.params.selectedDate);
  protected readonly summary = signal(this.modal.params.summary);
  protected readonly semaine = computed(() => semaineDe(this.date()));
  protected readonly isCurrentWeek = computed(() => this.semaine().desc === semaineDe(today()).desc);
  protected readonly loading = signal(true);
  /** Gone for good once the user leaves the week. */
  protected readonly filteredDate = signal(this.modal.params.filteredDate);
  protected readonly mode = signal<'day' | 'week'>(this.modal.params.filteredDate ? 'day' : 'week');

  private readonly toutes = live(() => {
    const { debut, fin } = this.semaine();
    return this.service.getAllPresenceHistoInCache(this.summary(), debut, fin);
  });
  protected readonly lignes = computed(() => {
    const date = this.mode() === 'day' && this.filteredDate();
    return this.toutes().filter(({ date_display }) => !date || date_display === date);
  });
  /** A new record takes its group and place from the child's file, which is there as long as she is. */
  protected readonly hasFile = !!this.datacontext.personne.base.getLocalById(
    this.modal.params.summary.personneId,
  );
  protected readonly canAdd = computed(() => this.semaine().debut < today());
  /** Planned days that are over and empty: the server knows the child's usual hours. */
  protected readonly joursVides = computed(() => {
    if (this.loading()) return [];
    const recorded = new Set(this.toutes().map(({ date_display }) => date_display));
    const [now, first, last] = [today(), this.semaine().debut, this.semaine().fin].map(writeDate);
    return this.summary().ententes.filter(({ date, code }) => {
      const day = date.slice(0, 10);
      return code && !recorded.has(day) && day < now! && day >= first! && day <= last!;
    });
  });

  protected readonly titre = prenomNom(this.modal.params.summary);
  /** Not there while it loads. */
  protected readonly liste = viewChild<Grid<LigneHisto>>(Grid);
  protected readonly grille = this.datacontext.getGridOptions<LigneHisto>({
    hideSearch: true,
    excelFileName: this.titre,
    pdfFileName: this.titre,
    empty: "Aucune présence n'est inscrite ces jours-là.",
    columns: [
      {
        field: 'drapeau.code',
        title: ' ',
        width: 48,
        filterable: false,
        sortable: false,
        value: ({ drapeau }) => drapeau?.description ?? '',
      },
      {
        field: 'detail',
        title: 'Détail',
        media: '(max-width: 990px)',
        value: ({ date_display }) => date_display,
        exportable: false,
      },
      { field: 'day', title: 'Jour', media: wide, filterable: false, width: 110 },
      { field: 'date_display', title: 'Date', media: wide, width: 120 },
      { field: 'row.installation.nom', title: 'Installation', media: wide },
      { field: 'row.milieu_familial.nom', title: 'Groupe', media: wide },
      { field: 'badge', title: 'Code', media: wide, value: ({ badge }) => badge.text, width: 140 },
      { field: 'start_display', title: 'Arrivée', media: wide, width: 100 },
      { field: 'end_display', title: 'Départ', media: wide, width: 100 },
      { field: 'duration', title: 'Durée', media: wide, width: 100 },
    ],
  });
  protected readonly toDayDesc = toDayDesc;

  constructor() {
    void this.begin();
  }

  /** A week or day of one record opens it at once. */
  private async begin(): Promise<void> {
    await this.load();
    const [only, ...others] = untracked(this.lignes);
    if (only && !others.length) await this.edit(only);
  }

  protected readonly load = async (): Promise<void> => {
    const { debut, fin } = untracked(this.semaine);
    this.loading.set(true);
    try {
      await this.service.getAllPresenceHisto(untracked(this.summary).personneId, debut, fin);
    } catch (error) {
      await tellFailure(this.confirmDialog, "Les présences n'ont pas pu être chargées", error);
    } finally {
      this.loading.set(false);
    }
  };

  protected move(weeks: 1 | -1): void {
    void this.show(plusDays(untracked(this.date), 7 * weeks));
  }

  protected async selectDate(): Promise<void> {
    const date = await this.choices.selectDate({ date: untracked(this.date), max: today(), today: true });
    if (date) await this.show(date);
  }

  /** A week that does not come leaves the one that is shown. */
  private async show(date: Date): Promise<void> {
    const { currentInstallationId } = this.modal.params;
    const { personneId } = untracked(this.summary);
    // Of two weeks on their way, the one that comes last would stay.
    if (untracked(this.loading)) return;
    this.loading.set(true);
    try {
      const [summary] = await this.service.getAllSummary(
        currentInstallationId,
        [personneId],
        semaineDe(date),
      );
      if (summary) this.summary.set(summary);
      this.date.set(date);
      this.filteredDate.set(undefined);
      this.mode.set('week');
    } catch (error) {
      this.loading.set(false);
      await tellFailure(this.confirmDialog, "La semaine n'a pas pu être chargée", error);
      return;
    }
    await this.load();
  }

  protected readonly fillWeek = once(() => this.fill(this.semaine().debut, this.semaine().fin));
  protected fillDay({ date }: JourSemaine): Promise<void> {
    return this.fill(date, date);
  }

  private async fill(debut: Date | string, fin: Date | string): Promise<void> {
    if (untracked(this.loading)) return;
    this.loading.set(true);
    try {
      await this.service.createPresenceMoyenne(untracked(this.summary).personneId, debut, fin);
    } catch (error) {
      this.loading.set(false);
      await tellFailure(this.confirmDialog, "Les présences n'ont pas pu être ajoutées", error);
      return;
    }
    await this.load();
  }

  /** Without a record: a new one. */
  protected async edit(ligne?: LigneHisto): Promise<void> {
    await this.common.showUibModal(PresenceHistoChildEditModal, {
      ligne,
      semaine: untracked(this.summary),
      debut: untracked(this.semaine).debut,
      groupes: this.modal.params.groupes,
    });
  }
}
