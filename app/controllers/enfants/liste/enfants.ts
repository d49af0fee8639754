import { Component, computed, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import type { Entity } from '#domain/entities/index';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { events } from '../../../common/events.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { orTell } from '../../../services/failure.ts';
import { ChildrenFilter } from '../../../services/filters/childrenFilter.ts';
import type { LoadedChildren } from '../../../services/filters/pageHeaderFilterHelperNew.ts';
import { PageHeaderFilterNew } from '../../../services/filters/pageHeaderFilterNew.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { ReportService } from '../../report/service/reportService.ts';
import { Integrations } from './integrations.ts';
import { libelleStatut, nomsGroupes } from './statutsDossier.ts';

type Enfant = LoadedChildren['persons'][number];

/** The children of the installation: their files, what is printed of them, and what other systems have of them. */
@Component({
  selector: 'app-enfants',
  templateUrl: './enfants.html',
  styleUrl: './enfants.scss',
  imports: [
    DesktopLink,
    Grid,
    Icon,
    MatButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    PageHeaderFilterNew,
    Tools,
  ],
})
export class Enfants {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly reports = inject(ReportService);
  private readonly security = inject(Security);
  private readonly synchroService = inject(SynchroService);
  private readonly warn = inject(Logger).getLogFn('enfants', 'error');

  /** Parents see their own children, and have nothing to filter. */
  protected readonly isParent = this.security.getPersonneType() === 1;
  protected readonly isSchool = config.isSchool || this.security.isSchool();
  private readonly isAdmin = signal(false);
  private readonly isSynchro = signal(false);
  protected readonly showAdd = computed(() => this.isAdmin() && !this.isParent && !this.isSynchro());
  protected readonly showSynchro = computed(() => this.isAdmin() && !this.isParent && this.isSynchro());
  protected readonly integrations = new Integrations();
  protected readonly hasTools = computed(
    () =>
      this.showAdd() ||
      this.showSynchro() ||
      this.integrations.hophopCanManage() ||
      this.integrations.isPlace05Active(),
  );
  protected readonly downloading = signal(false);
  protected readonly isNarrow = media('(max-width: 575.98px)');

  protected readonly filtre = new ChildrenFilter();
  /** Everybody is ticked whenever the filter hands over a list. */
  protected readonly selection = linkedSignal<readonly Enfant[]>(() => this.filtre.filtered());
  protected readonly liste = viewChild<Grid<Enfant>>(Grid);
  private readonly showCadreCouleur = signal(true);
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Enfant>({
      empty: () =>
        this.showAdd() && !this.datacontext.personne.getAllEnfantSync().length
          ? 'Aucun enfant. Ouvrez le premier dossier avec « Ajouter ».'
          : 'Aucun enfant ne correspond à ces filtres.',
      avatar: true,
      showCadreCouleur: this.showCadreCouleur(),
      hideToolbar: !this.hasTools(),
      hideSearch: true,
      // Parents have nothing to print.
      selectable: this.isParent ? 'row' : 'multiple',
      excelFileName: 'Liste des enfants',
      pdfFileName: 'Liste des enfants',
      sort: { field: 'nomcomplet' },
      columns: [
        { field: 'nomcomplet', title: 'Nom', inFile: ({ nomEntier }) => nomEntier },
        {
          field: 'dateNaissance',
          title: 'Date naissance',
          value: ({ dateNaissance }) => dateNaissance?.slice(0, 10),
          media: '(min-width: 991px)',
        },
        {
          field: 'statut',
          title: 'Statut',
          value: ({ statut }) => libelleStatut(statut),
          media: '(min-width: 600px)',
        },
        { field: 'importKey', title: 'Dossier', width: 120, media: '(min-width: 991px)' },
        {
          field: 'groupes',
          title: 'Groupe',
          value: (enfant) => nomsGroupes(enfant, this.filtre.groups()),
          media: '(min-width: 600px)',
        },
        { field: 'groupeAge', title: "Groupe d'âge", media: '(min-width: 991px)' },
      ],
    }),
  );

  private readonly activation = activate({
    title: 'Liste des enfants',
    autosave: true,
    showOfflineMode: false,
    allInstallation: this.isParent,
    load: () => this.load(),
  });
  protected readonly loading = this.activation.loading;
  protected readonly failed = this.activation.failed;

  protected readonly addEnfant = once(async () => {
    type Added = Pick<Entity<'personne'>, 'id'> | null;
    const done = this.networkManager.ask<Added>('personne/createEnfant', { method: 'POST' });
    const enfant = await orTell(this.confirmDialog, "L'enfant n'a pas pu être ajouté", done);
    if (enfant && enfant.id) this.activation.leave(`/enfant/${enfant.id}`);
  });

  protected open(id: string): void {
    this.navigation.go(`/enfant/${id}`);
  }

  protected openCsg(): void {
    this.navigation.go('/csgs');
  }

  protected openPlace05(): void {
    this.navigation.go('/place05');
  }

  protected readonly openSynchro = once(async () => {
    const message = 'Voulez-vous importer les données de votre logiciel comptable?';
    if (!(await this.confirmDialog.agrees(message, 'Importer'))) return;
    await this.synchroService.open({ type: 'Data', syncEmploye: false });
    await this.activation.reload(true);
  });

  protected async print(): Promise<void> {
    const EnfantIds = await this.chosen();
    const InstallationId = this.security.getInstallationId();
    if (EnfantIds)
      await this.reports.open({
        title: 'Dossiers',
        report: 'RapportEnfants',
        params: { InstallationId, EnfantIds },
      });
  }

  protected async printPuces(): Promise<void> {
    const EnfantIds = await this.chosen();
    if (EnfantIds) await this.reports.open({ title: 'Photos', report: 'Puces', params: { EnfantIds } });
  }

  protected async downloadReport(): Promise<void> {
    const enfantIds = await this.chosen();
    if (!enfantIds || this.downloading()) return;
    this.downloading.set(true);
    this.common.broadcast(events.refreshStart);
    try {
      const done = this.datacontext.documents.openDownloadFile({
        url: `${config.getApiUrl}enfant/carte`,
        fileName: 'Cartes.pdf',
        requestType: 'POST',
        postParams: { enfantIds },
      });
      await orTell(this.confirmDialog, "Les cartes n'ont pas pu être préparées", done);
    } finally {
      this.common.broadcast(events.refreshEnd);
      this.downloading.set(false);
    }
  }

  /** The ticked children that the columns' filters let through, in the order of the list. */
  private async chosen(): Promise<string[] | null> {
    const ticked = new Set(this.selection());
    const ids = (this.liste()?.found() ?? []).filter((row) => ticked.has(row)).map(({ id }) => id);
    if (ids.length) return ids;
    await this.confirmDialog.show({
      message: "Impression impossible. Aucun dossier n'est sélectionné.",
      okLabel: 'OK',
    });
    return null;
  }

  private async load(): Promise<void> {
    if (!this.isParent) this.integrations.load();
    const { role_personne, user_option } = this.datacontext;
    const [isAdmin, isSynchro] = await Promise.all([
      role_personne.hasAdmin(),
      this.synchroService.isSynchro(),
      user_option.base.getAll(),
      this.filtre.load(),
    ]);
    this.isAdmin.set(isAdmin);
    this.isSynchro.set(isSynchro);
    if (isAdmin) void this.integrations.loadPlace05();
    this.showCadreCouleur.set((user_option.getLocal()?.presence_cadre_couleur ?? 1) === 1);
    config.generateNewRandom();
    // Whoever reads the list opens a file next.
    void import('../dossier/enfant.ts');
  }
}
