import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { estFerme } from '#domain/rules/arriveeDepart';
import { live } from '#kit/entities/live';
import { ChoiceMenu } from '#kit/fields/choiceMenu';
import { writeDate } from '#kit/fields/write';
import type { GridColumn } from '#kit/grid/column';
import { Grid } from '#kit/grid/grid';
import { GridCell, GridHeader } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { today } from '#kit/timing/house';
import { toggled } from '#kit/values/toggled';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { BetaService } from '../../../services/betaService.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { type FilterGroup, archive } from '../../../services/filters/groups.ts';
import { PageHeaderFilter } from '../../../services/filters/pageHeaderFilter.ts';
import { PageHeaderFilterHelper } from '../../../services/filters/pageHeaderFilterHelper.ts';
import { PersonFilter } from '../../../services/filters/personFilter.ts';
import { WeekFilter, type WeekRange } from '../../../services/filters/weekFilter.ts';
import { type Range, rangeOf } from '../../../services/filters/weeks.ts';
import { Security } from '../../../services/security.ts';
import { type Entente, type LigneEnfant, type Plage, enTetes, midnight } from './calendrier.ts';
import { couleursJour } from './couleursJour.ts';
import { HoraireEnfantService } from './horaireEnfantService.ts';
import { jourSuivi } from './jourSuivi.ts';
import { SondagesPortail } from './sondages/portail.ts';

type Horaire = Entity<'horaire'>;
type Ligne = LigneEnfant<Horaire>;
interface Donnees {
  readonly plage: Plage;
  /** As agreed. */
  readonly lignes: readonly LigneEnfant<never>[];
}

const filtresSondage = [
  { value: 'all', text: 'Tous les sondages' },
  { value: 'sondageComplete', text: 'Sondage complété' },
  { value: 'sondageNonComplete', text: 'Sondage non-complété' },
] as const;
type FiltreSondage = (typeof filtresSondage)[number]['value'];

const plageOf = ({ start, end }: Range): Plage => ({ debut: writeDate(start), fin: writeDate(end) });
const isSame = (a: Plage | undefined, b: Plage): boolean => a?.debut === b.debut && a.fin === b.fin;

/** The planned attendance of the daycare's children, over a week or four. */
@Component({
  selector: 'app-horaire-enfant',
  templateUrl: './horaireEnfant.html',
  styleUrl: './horaireEnfant.scss',
  imports: [
    ChoiceMenu,
    DesktopLink,
    Grid,
    GridCell,
    GridHeader,
    Icon,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    PageHeaderFilter,
    Tools,
    WeekFilter,
  ],
})
export class HoraireEnfant {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly helper = inject(PageHeaderFilterHelper);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly service = inject(HoraireEnfantService);

  protected readonly isWide = media('(min-width: 768px)');
  /** A phone shows a week, and goes on with it when it is turned. */
  protected readonly days = linkedSignal<boolean, 7 | 28>({
    source: this.isWide,
    computation: (isWide, before) => (isWide && before ? before.value : 7),
  });
  private readonly start = midnight(routeParams()['start'] ?? writeDate(today()));
  private readonly plage = signal(
    plageOf(rangeOf(this.start, { oneDayMode: false, days: 7, weekend: true })),
    { equal: isSame },
  );
  protected readonly selectedDate = jourSuivi(this.start, this.plage);
  protected readonly periode = live(() => {
    const periodes = this.datacontext.horaire_periode.base.getAllLocalSync({
      predicate: { type: 1 },
      order: 'date_fin_periode desc',
    });
    const { debut, fin } = this.plage();
    const around = (day: string) =>
      periodes.find(
        ({ date_debut, date_fin_periode }) =>
          date_debut &&
          date_fin_periode &&
          writeDate(date_debut) <= day &&
          day <= writeDate(date_fin_periode),
      );
    return around(debut) ?? around(fin) ?? null;
  });

  private readonly groupes = signal<readonly FilterGroup[]>([]);
  private readonly groupesFiltre = signal<readonly FilterGroup[]>([]);
  private readonly donnees = signal<Donnees | null>(null);
  /** The days that have arrived: until then those before stay. */
  protected readonly enTetes = computed(() => {
    const donnees = this.donnees();
    return donnees ? enTetes(donnees.plage) : [];
  });
  /** Why nobody is expected on a day, by its date. */
  protected readonly feries = live(() => this.datacontext.ferie.getByDaySync());
  private readonly calendrier = live(
    () =>
      new Map(this.service.getCalendarData(this.donnees()?.lignes ?? []).map((ligne) => [ligne.id, ligne])),
  );

  /** Who comes to which group. A text: as long as it stays the same, so do the ticks of the list. */
  private readonly membres = computed(() =>
    [...this.calendrier().values()]
      .flatMap(({ id, groupes }) => groupes.map((groupe) => `${id} ${groupe.id};`))
      .join(''),
  );
  private readonly places = computed(() => new Set(this.membres().split(';')));

  protected readonly filtre = new PersonFilter<LigneEnfant>({
    groups: this.groupesFiltre,
    items: () => this.donnees()?.lignes ?? [],
    isPartOfGroup: ({ id, statut }, groupe) => statut === etat.actif && this.places().has(`${id} ${groupe}`),
    isPartOfGroupArchive: estFerme,
  });

  private readonly sondages = new SondagesPortail(this.service, () => this.donnees()?.plage ?? this.plage());
  protected readonly isSondageActive = computed(
    () => this.sondages.all().length > 0 && this.filtre.currentGroupe().id !== archive.id,
  );
  protected readonly isSonde = computed(() => this.enTetes().map(({ date }) => this.sondages.concerne(date)));
  protected readonly filterSondage = signal<FiltreSondage>('all');

  private readonly retenues = computed((): readonly Ligne[] =>
    this.filtre.filtered().flatMap(({ id }) => this.calendrier().get(id) ?? []),
  );
  /** Whose family has answered all surveys about these days. */
  protected readonly repondus = computed(() => this.sondages.repondus(this.retenues()));
  protected readonly totaux = computed(() => {
    const [all, sondageComplete] = [this.retenues().length, this.repondus().size];
    return { all, sondageComplete, sondageNonComplete: all - sondageComplete };
  });
  protected readonly choixSondages = computed(() =>
    filtresSondage.map(({ value, text }) => ({ value, text: `${text} (${this.totaux()[value]})` })),
  );
  protected readonly lignes = computed(() => {
    const filtre = this.isSondageActive() ? this.filterSondage() : 'all';
    if (filtre === 'all') return this.retenues();
    return this.retenues().filter(({ id }) => this.repondus().has(id) === (filtre === 'sondageComplete'));
  });

  /** Other days, or another choice of the filter, begin anew; whom the surveys hide stays chosen. */
  protected readonly selection = linkedSignal<unknown, readonly Ligne[]>({
    source: () => this.filtre.filtered(),
    computation: () => [],
  });
  /** The chosen children, else all that are shown. */
  protected readonly imprimes = computed(() => {
    if (this.missing()) return [];
    return this.selection().length ? this.selection() : this.lignes();
  });
  /** Numbers of the days, from 1; another range begins anew. */
  protected readonly selectedDays = linkedSignal<Plage, ReadonlySet<number>>({
    source: this.plage,
    computation: () => new Set(),
  });

  private readonly showCadreCouleur = signal(true);
  protected readonly grille = computed(() => {
    const [isWide, days] = [this.isWide(), this.enTetes().length || 7];
    const plain = { sortable: false, filterable: false, exportable: false } as const;
    const columns: GridColumn<Ligne>[] = [{ field: 'nomCourt', title: 'Nom', width: 200, fixed: true }];
    if (isWide && this.isSondageActive())
      columns.unshift({ field: 'sondage', title: '', width: 60, fixed: true, ...plain });
    if (!isWide) columns.push({ field: 'semaine', title: 'Toute la semaine', ...plain });
    else
      for (let day = 1; day <= days; day++)
        columns.push({ field: `jour${day}`, title: '', ...(days === 28 && { width: 50 }), ...plain });
    return this.datacontext.getGridOptions<Ligne>({
      usualHeight: 65,
      avatar: true,
      showCadreCouleur: this.showCadreCouleur(),
      hideToolbar: true,
      selectable: 'multiple',
      sort: { field: 'nomCourt' },
      rowHeight: () => (isWide ? (days === 7 ? 65 : 50) : 362),
      empty: this.filtre.orNone("Aucun enfant à l'horaire."),
      columns,
    });
  });

  protected readonly activation = activate({
    title: 'Horaire des enfants',
    autosave: true,
    showOfflineMode: false,
    load: (force) => this.load(force),
  });

  /** Why the chosen days are not there: other days in their place would be taken for them. */
  protected readonly missing = computed(() => {
    if (this.activation.loading()) return null;
    if (!this.periode()) return this.activation.failed() ? 'echec' : 'periode';
    return isSame(this.donnees()?.plage, this.plage()) ? null : 'echec';
  });

  constructor() {
    void inject(BetaService).trace('horaireEnfant');
  }

  protected couleursOf({ horairecode }: Entente) {
    return couleursJour(horairecode?.code);
  }

  protected groupesOf({ groupes }: Ligne): string {
    return groupes.map(({ nom }) => nom).join(', ');
  }

  protected loadData({ start, end }: WeekRange): void {
    const before = this.plage();
    this.plage.set(plageOf({ start, end }));
    if (this.plage() !== before) void this.activation.reload();
  }

  protected selectDay(day: number): void {
    this.selectedDays.update((days) => toggled(days, day));
  }

  protected async edit(ligne: Ligne, field: string): Promise<void> {
    if (field === 'sondage')
      await this.confirmDialog.show({ message: this.sondages.resume(ligne.id), okLabel: 'OK' });
    else if (field === 'semaine') {
      const { HoraireEnfantDaySelector } = await import('./jour/horaireEnfantDaySelector.ts');
      const jour = await this.common.showUibModal(HoraireEnfantDaySelector, ligne.jours, { popover: true });
      if (jour) await this.editDay(ligne, ligne.jours.indexOf(jour));
    } else if (field.startsWith('jour')) await this.editDay(ligne, Number(field.slice(4)) - 1);
  }

  protected async print(): Promise<void> {
    await this.service.print(this.plage(), {
      groupeId: this.filtre.currentGroupe().id,
      filterAlpha: this.filtre.currentFilterAlpha(),
      enfantIds: this.imprimes().map(({ id }) => id),
    });
  }

  protected stats(): void {
    const { debut, fin } = this.plage();
    this.navigation.go(`/stats/horaire/${debut}/${fin}`);
  }

  protected async sondageDialog(): Promise<void> {
    const { HoraireSondageModal } = await import('./sondages/horaireSondageModal.ts');
    await this.common.showUibModal(HoraireSondageModal, { periode: this.periode() });
    await this.activation.reload(true);
  }

  protected async updateBatch(): Promise<void> {
    const personneIds = this.selection().map(({ id }) => id);
    const days = [...this.selectedDays()].sort((a, b) => a - b);
    const { HoraireEnfantsBatchModal } = await import('./horaireEnfantsBatchModal.ts');
    const params = { personneIds, days, plage: this.plage() };
    if (!(await this.common.showUibModal(HoraireEnfantsBatchModal, params))) return;
    this.selection.set([]);
    this.selectedDays.set(new Set());
    await this.confirmDialog.show('Traitement effectué.');
    await this.activation.reload(true);
  }

  private async editDay(ligne: Ligne, at: number): Promise<void> {
    const jour = ligne.jours[at];
    if (!jour?.ententes.length) return;
    const { HoraireEnfantModal } = await import('./jour/horaireEnfantModal.ts');
    await this.common.showUibModal(
      HoraireEnfantModal,
      { enfant: ligne, jour, jours: ligne.jours, groupes: this.groupes() },
      { windowClass: 'horaire-enfant-modal' },
    );
  }

  private async load(force: boolean): Promise<void> {
    const before = this.donnees()?.plage;
    const plage = this.plage();
    await this.loadLists(force || !before);
    // The user may have gone on meanwhile: the next load brings those days.
    if (!this.periode() || plage !== this.plage() || (!force && isSame(before, plage))) return;
    const groupes = new Map(this.groupes().map(({ id, nom }) => [id, nom]));
    const [lignes] = await Promise.all([this.service.getLignes(plage, groupes), this.sondages.load(plage)]);
    this.donnees.set({ plage, lignes });
  }

  private async loadLists(force: boolean): Promise<void> {
    const { debut, fin } = this.plage();
    const { ferie, user_option } = this.datacontext;
    const installation = this.security.getInstallationId();
    const [{ Groups, GroupsPlusAll }] = await Promise.all([
      this.helper.loadGroups(installation, true, midnight(debut), midnight(fin)),
      this.service.getHorairePeriode(force),
      this.service.getAllHoraireSondage(force),
      user_option.base.getAll({ forceRemote: force }),
      ferie.base.getAll({ forceRemote: force }),
    ]);
    if (force) this.sondages.forget();
    this.groupes.set(Groups);
    this.groupesFiltre.set(GroupsPlusAll);
    this.showCadreCouleur.set((user_option.getLocal()?.presence_cadre_couleur ?? 1) === 1);
  }
}
