import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  DestroyRef,
  afterRenderEffect,
  computed,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import type { GridColumn } from '#kit/grid/column';
import { Grid, type GridPick } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { GridCell, GridHeader } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { toggled } from '#kit/values/toggled';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { BetaService } from '../../../services/betaService.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { tellFailure } from '../../../services/failure.ts';
import { type FilterGroup, archive, all, allAlpha } from '../../../services/filters/groups.ts';
import { PageHeaderFilter } from '../../../services/filters/pageHeaderFilter.ts';
import { PageHeaderFilterHelper } from '../../../services/filters/pageHeaderFilterHelper.ts';
import { PersonFilter } from '../../../services/filters/personFilter.ts';
import { WeekFilter, type WeekRange } from '../../../services/filters/weekFilter.ts';
import { faceOf } from '../../../services/grids.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { BarreOccupation } from './barreOccupation.ts';
import { CelluleJour } from './celluleJour.ts';
import { Exportation } from './exportation.ts';
import { MarqueDrapeau } from './marqueDrapeau.ts';
import { PresenceHistoBatchModal } from './presenceHistoBatchModal.ts';
import { PresenceHistoChildEditModal } from './presenceHistoChildEditModal.ts';
import { PresenceHistoChildModal } from './presenceHistoChildModal.ts';
import { PresenceHistoEnfantService } from './presenceHistoEnfantService.ts';
import {
  type Filtre,
  type Semaine,
  estDans,
  filtres,
  joursPasses,
  occupationDe,
  semaineDe,
} from './semaine.ts';

const [large, small] = ['(min-width: 992px)', '(max-width: 991.98px)'];
/** Here a child's name and week share one cell. */
const narrow = '(max-width: 600px)';
const medium = `(min-width: 600.02px) and ${small}`;
const special = [all.id, allAlpha.id, archive.id];
const ecran = 'presenceHistoEnfant';

/** The office goes through a week of attendance: what differs from the agreements, corrections, export. */
@Component({
  selector: 'app-presence-histo-enfant',
  templateUrl: './presenceHistoEnfant.html',
  styleUrl: './presenceHistoEnfant.scss',
  host: { class: 'list-page scrolls' },
  providers: [Exportation],
  imports: [
    Avatar,
    BarreOccupation,
    CelluleJour,
    ChoiceMenu,
    DesktopLink,
    Grid,
    GridCell,
    GridHeader,
    Icon,
    MarqueDrapeau,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    NgTemplateOutlet,
    PageHeaderFilter,
    Tools,
    WeekFilter,
  ],
})
export class PresenceHistoEnfant {
  private readonly betaService = inject(BetaService);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly destroyRef = inject(DestroyRef);
  private readonly exportation = inject(Exportation);
  private readonly helper = inject(PageHeaderFilterHelper);
  private readonly security = inject(Security);
  private readonly service = inject(PresenceHistoEnfantService);
  private readonly synchroService = inject(SynchroService);

  protected readonly isLarge = media(large);
  protected readonly isNarrow = media(narrow);
  protected readonly isBureau = config.isBureau;
  protected readonly isBeta = signal(false);
  protected readonly canExport = signal(false);
  protected readonly filtres = filtres;
  protected readonly filterPlan = signal<Filtre>(filtres[0]);
  private readonly groupsPlusAll = signal<readonly FilterGroup[]>([]);

  private readonly date = signal(today());
  private readonly semaine = computed(() => semaineDe(this.date()));
  private readonly summaries = signal<ReadonlyMap<string, Semaine>>(new Map());
  /** They keep their place in the filter while one or the other is corrected. */
  private readonly enfants = signal<
    readonly (Pick<Semaine, 'id' | 'nomcomplet' | 'groupes'> & { readonly personne: unknown })[]
  >([]);
  /** Who belongs to the chosen discrepancy. Whoever is corrected stays until the next choice. */
  private readonly matching = signal<ReadonlySet<string>>(new Set());

  protected readonly filtre = new PersonFilter({
    groups: () => this.groupsPlusAll(),
    items: () => this.enfants(),
    isPartOfGroup: ({ groupes }, groupe) => groupes.includes(groupe),
    isPartOfAll: () => true,
  });
  private readonly choisis = computed(() =>
    this.filtre.filtered().flatMap(({ id }) => this.summaries().get(id) ?? []),
  );
  protected readonly lignes = computed(() => this.choisis().filter(({ id }) => this.matching().has(id)));
  private readonly liste = viewChild.required<Grid<Semaine>>('liste');
  /** After the filters of the list's own columns too. */
  private readonly montrees = signal<readonly Semaine[]>([]);
  protected readonly totaux = computed(() =>
    filtres.map((filtre) => this.choisis().filter((semaine) => estDans(semaine, filtre)).length),
  );

  protected readonly choixFiltres = computed(() =>
    filtres.map((filtre, i) => ({ value: filtre, text: `${filtre.label} (${this.totaux()[i]})` })),
  );

  private readonly aujourdhui = signal(today());
  protected readonly jours = computed(() =>
    joursPasses(this.semaine().debut, writeDate(this.aujourdhui()), this.service.cachedData.weekend()),
  );
  /** Nothing is recorded on them, and nobody should look for what is missing. */
  protected readonly feries = live(() => this.datacontext.ferie.getByDaySync());
  private readonly unticked = signal<ReadonlySet<number>>(new Set());
  protected readonly occupation = computed(() =>
    occupationDe(this.choisis(), this.security.getInstallationId(), this.jours()),
  );

  private readonly opening = signal(false);
  private readonly selected = signal<ReadonlySet<string>>(new Set());
  protected readonly allSelected = computed(
    () => this.selected().size > 0 && this.selected().size === this.summaries().size,
  );
  protected readonly someSelected = computed(() => this.selected().size > 0 && !this.allSelected());

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Semaine>({
      usualHeight: 77,
      empty: 'Aucune présence pour cette semaine et ces filtres.',
      hideSearch: true,
      selectable: 'cell',
      excelFileName: 'Historique des présences',
      pdfFileName: 'Historique des présences',
      columns: [
        { field: 'selected', title: ' ', width: 44, sortable: false, filterable: false, exportable: false },
        {
          field: 'drapeau',
          title: ' ',
          width: 44,
          media: '(min-width: 600.02px)',
          sortable: false,
          filterable: false,
          value: ({ drapeau }) => drapeau?.description ?? '',
        },
        { field: 'nomcomplet', title: 'Nom', media: large, width: 250 },
        {
          field: 'detail',
          title: 'Détail',
          media: small,
          width: this.isNarrow() ? undefined : 220,
          value: ({ nomcomplet }) => nomcomplet,
          exportable: false,
        },
        {
          field: 'semaine',
          title: 'Toute la semaine',
          media: medium,
          sortable: false,
          filterable: false,
          exportable: false,
        },
        ...this.jours().map(({ id, date, titre }): GridColumn<Semaine> => ({
          field: `jour${id}`,
          title: this.feries().has(date) ? `${titre} férié` : titre,
          media: large,
          sortable: false,
          filterable: false,
          value: ({ ententes }) => ententes[id - 1]?.code_histo ?? '',
        })),
      ],
    }),
  );

  protected readonly activation = activate({
    title: 'Historique',
    autosave: true,
    showOfflineMode: false,
    showInstallationFilter: true,
    showWhenRefreshing: true,
    load: (force) => this.load(force),
  });

  constructor() {
    // The day that is over has joined its week.
    onNewDay(() => {
      this.aujourdhui.set(today());
      void this.activation.reload();
    });
    afterRenderEffect(() => this.montrees.set(this.liste().found()));
  }

  protected faceOf(semaine: Semaine) {
    return { ...faceOf(this.personneDe(semaine), true), initials: getPersonneInitiales(semaine) };
  }

  /** With her photo, as long as her file is open. */
  private personneDe(semaine: Semaine) {
    return this.datacontext.personne.base.getLocalById(semaine.id) ?? semaine;
  }

  protected refreshFilterPlan(filtre: Filtre): void {
    this.filterPlan.set(filtre);
    this.match();
  }

  protected showWeek({ start, mustLoad }: WeekRange): void {
    if (!mustLoad || semaineDe(start).desc === untracked(this.semaine).desc) return;
    this.date.set(start);
    void this.activation.reload();
  }

  protected isSelected({ id }: Semaine): boolean {
    return this.selected().has(id);
  }

  protected select({ id }: Semaine): void {
    this.selected.update((ids) => toggled(ids, id));
  }

  protected selectAll(): void {
    this.selected.set(new Set(this.allSelected() ? [] : this.summaries().keys()));
  }

  protected isSelectedDay(id: number): boolean {
    return !this.unticked().has(id);
  }

  protected selectDay(id: number): void {
    this.unticked.update((ids) => toggled(ids, id));
  }

  protected async gotoChild(pick: GridPick<Semaine>): Promise<void> {
    if (pick.field === 'selected') return this.select(pick.row);
    // The second tap of a double click must not open a second dialog.
    if (untracked(this.opening)) return;
    this.opening.set(true);
    try {
      await this.open(pick);
    } catch (error) {
      await tellFailure(this.confirmDialog, "Les présences n'ont pas pu être chargées", error);
    } finally {
      this.opening.set(false);
    }
  }

  /** A day of one record opens that record, anything else the child's week. */
  private async open({ row, field }: GridPick<Semaine>): Promise<void> {
    const { debut } = untracked(this.semaine);
    const groupes = untracked(this.groupsPlusAll).filter(({ id }) => !special.includes(id));
    const jour = row.ententes[Number(/^jour(\d)$/.exec(field)?.[1]) - 1];
    const filteredDate = jour?.date.slice(0, 10);
    if (jour?.count === 1) {
      const day = new Date(`${filteredDate}T00:00`);
      await this.service.getAllPresenceHisto(row.id, day, day);
      const [ligne] = this.service.getAllPresenceHistoInCache(row, day, day);
      if (ligne) {
        const params = { semaine: row, ligne, debut, groupes };
        if (await this.common.showUibModal(PresenceHistoChildEditModal, params))
          await this.reloadOnly([row.id]);
        return;
      }
    }
    await this.common.showUibModal(
      PresenceHistoChildModal,
      {
        currentInstallationId: this.security.getInstallationId(),
        summary: row,
        selectedDate: debut,
        filteredDate,
        groupes,
      },
      { forceFullscreen: true },
    );
    await this.reloadOnly([row.id]);
  }

  protected readonly canUpdate = computed(
    () =>
      this.montrees().some(({ id }) => this.selected().has(id)) &&
      this.jours().some(({ id }) => this.isSelectedDay(id)),
  );

  protected readonly updateBatch = once(async () => {
    const personneIds = this.montrees().flatMap(({ id }) => (this.selected().has(id) ? id : []));
    const days = this.jours().flatMap(({ id }) => (this.isSelectedDay(id) ? id : []));
    const { debut: selectedStart, fin: selectedEnd } = this.semaine();
    const params = { personneIds, days, selectedStart, selectedEnd };
    if (!(await this.common.showUibModal(PresenceHistoBatchModal, params))) return;
    await this.reloadOnly(personneIds);
    this.match();
  });

  protected readonly transfertAll = once(async () => {
    const { debut: selectedStart, fin: selectedEnd } = this.semaine();
    const selection = [...this.selected()];
    if (await this.exportation.transfertAll({ selectedStart, selectedEnd }, selection))
      await this.activation.reload();
  });

  protected showBetaWarning(): void {
    this.betaService.warning(ecran);
  }

  private async load(force: boolean): Promise<void> {
    const { ferie, installation, puce, user_option } = this.datacontext;
    const installationId = this.security.getInstallationId();
    const { debut, fin } = untracked(this.semaine);
    const forced = { forceRemote: force };
    const [groups, canExport, isBeta] = await Promise.all([
      this.helper.loadGroups(installationId, false, debut, fin),
      // Known once, they hold for the screen: without an answer the buttons would go with the next week.
      untracked(this.canExport) || this.synchroService.canExportChildPresence(),
      untracked(this.isBeta) || this.betaService.trace(ecran),
      this.service.getGroupes(),
      user_option.getAll(forced),
      installation.getAll(forced),
      ferie.base.getAll(forced),
      // Their last detection tells a badge that was left at home.
      puce.base.getAll({ forceRemote: true }),
      this.loadSummary(),
    ]);
    this.groupsPlusAll.set(groups.GroupsPlusAll);
    this.canExport.set(canExport);
    this.isBeta.set(isBeta);
    void this.followTransfer();
  }

  private async loadSummary(): Promise<void> {
    this.summaries.set(new Map());
    this.enfants.set([]);
    this.selected.set(new Set());
    this.unticked.set(new Set());
    const semaines = await this.service.getAllSummary(
      this.security.getInstallationId(),
      [],
      untracked(this.semaine),
    );
    this.summaries.set(new Map(semaines.map((semaine) => [semaine.id, semaine])));
    this.enfants.set(
      semaines.map((semaine) => {
        const { id, nomcomplet, groupes } = semaine;
        return { id, nomcomplet, groupes, personne: this.personneDe(semaine) };
      }),
    );
    this.match();
  }

  private match(): void {
    const filtre = untracked(this.filterPlan);
    const semaines = [...untracked(this.summaries).values()];
    this.matching.set(new Set(semaines.filter((one) => estDans(one, filtre)).map(({ id }) => id)));
  }

  /** Children who were corrected show their new week in place. */
  private async reloadOnly(ids: readonly string[]): Promise<void> {
    const semaine = untracked(this.semaine);
    try {
      const installationId = this.security.getInstallationId();
      const semaines = await this.service.getAllSummary(installationId, ids, semaine);
      // The user may have gone on to another week meanwhile.
      if (untracked(this.semaine) !== semaine) return;
      this.summaries.update((known) => new Map([...known, ...semaines.map((one) => [one.id, one] as const)]));
    } catch (error) {
      await tellFailure(this.confirmDialog, "La semaine n'a pas pu être actualisée", error);
    }
  }

  /** An export that is under way is shown until it ends; then the week looks different. */
  private async followTransfer(): Promise<void> {
    const isRunning = await this.synchroService.transfertInProgress('TransfertPresence');
    // Nobody wants its dialog over another screen.
    if (!isRunning || this.destroyRef.destroyed) return;
    await this.synchroService.open({ type: 'TransfertPresence', isTransfering: true });
    await this.activation.reload();
  }
}
