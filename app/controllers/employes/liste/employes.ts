import { Component, computed, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { readStored, writeStored } from '#bridge/storage';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { events } from '../../../common/events.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { orTell } from '../../../services/failure.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { ReportService } from '../../report/service/reportService.ts';
import { cardsToPrint } from './cartes.ts';

type Employe = Entity<'personne'>;

/** The active employees: their files, cards and photos. Who keeps them finds the files of those who have left, too. */
@Component({
  selector: 'app-employes',
  template: `
    <app-tools [grid]="liste">
      <app-desktop-link view="EducatriceView" />
      <ng-container ngProjectAs="[matButton]">
        @if (!showsAnciens()) {
          @if (canImport()) {
            <button matButton="outlined" type="button" (click)="openSynchro()">
              <app-icon name="fa-file-import" />
              Importation
            </button>
          }
          <button matButton="outlined" type="button" (click)="printPuces()">
            <app-icon name="fa-images" />
            Photos
          </button>
          <button matButton="outlined" type="button" [disabled]="downloading()" (click)="downloadReport()">
            <app-icon name="fa-id-card" />
            Cartes
          </button>
        }
      </ng-container>
      @if (hasAnciens()) {
        <mat-button-toggle-group
          aria-label="Qui est affiché"
          hideSingleSelectionIndicator
          [value]="showsAnciens()"
          (change)="choose($event.value)"
        >
          <mat-button-toggle [value]="false">Actifs</mat-button-toggle>
          <mat-button-toggle [value]="true">Anciens</mat-button-toggle>
        </mat-button-toggle-group>
      }
    </app-tools>
    <app-grid
      #liste
      label="Employés"
      [rows]="employes()"
      [options]="grille()"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      [(selection)]="selection"
      (picked)="open($event.row)"
    />
  `,
  styles: `
    /* Everybody is ticked to begin with: the boxes say it. */
    app-grid {
      --grid-selected: transparent;
    }
  `,
  host: { class: 'list-page' },
  imports: [DesktopLink, Grid, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, Tools],
})
export class Employes {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly reports = inject(ReportService);
  private readonly security = inject(Security);
  private readonly synchroService = inject(SynchroService);

  protected readonly canImport = signal(false);
  protected readonly downloading = signal(false);
  private readonly seesAll = signal(false);
  private readonly showCadreCouleur = signal(true);
  /** Counts the loads: each ticks everybody again. */
  private readonly loads = signal(0);
  /** Those whose files were closed, by mistake too. */
  protected readonly showsAnciens = signal(false);
  protected readonly hasAnciens = live(
    () =>
      this.showsAnciens() ||
      (this.loads() > 0 && this.seesAll() && this.datacontext.personne.getAnciensEmployesSync().length > 0),
  );
  protected readonly employes = live(() => (this.loads() ? this.listed() : []));
  protected readonly selection = linkedSignal<number, readonly Employe[]>({
    source: this.loads,
    computation: () => this.employes(),
  });
  private readonly liste = viewChild.required<Grid<Employe>>(Grid);
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Employe>({
      empty: this.showsAnciens()
        ? 'Aucun ancien employé dans cette installation.'
        : `Aucun employé dans cette installation. ${
            this.canImport()
              ? '« Importation » les prend dans votre logiciel comptable.'
              : "Leurs dossiers se créent dans l'application de bureau."
          }`,
      avatar: true,
      showCadreCouleur: this.showCadreCouleur(),
      selectable: 'multiple',
      marksAll: true,
      excelFileName: 'Liste des employés',
      pdfFileName: 'Liste des employés',
      columns: [
        { field: 'nomcomplet', title: 'Nom' },
        { field: 'import_key', title: 'Numéro de dossier', media: '(min-width: 991px)' },
        {
          field: 'note',
          title: 'Note',
          width: 300,
          media: '(min-width: 991px)',
          value: ({ note }) => note?.split('\n')[0],
        },
      ],
    }),
  );
  protected readonly activation = activate({
    title: 'Liste des employés',
    autosave: true,
    showOfflineMode: false,
    addAllToInstallationList: true,
    load: () => this.load(),
  });

  constructor() {
    // Older versions read it.
    if (!readStored('employeslist')) writeStored('employeslist', '2');
  }

  protected choose(showsAnciens: boolean): void {
    this.showsAnciens.set(showsAnciens);
    this.loads.update((count) => count + 1);
  }

  protected open({ id }: Employe): void {
    this.navigation.go(`/employe/${id}`);
  }

  protected async openSynchro(): Promise<void> {
    const message = 'Voulez-vous importer les données de votre logiciel comptable?';
    if (!(await this.confirmDialog.agrees(message, 'Importer'))) return;
    await this.synchroService.open({ type: 'Data', syncEmploye: true });
    await this.datacontext.personne.base.getAll({ forceRemote: true });
    await this.activation.reload(true);
  }

  protected async printPuces(): Promise<void> {
    const EnfantIds = this.getSelectedIds();
    if (EnfantIds.length) {
      await this.reports.open({ title: 'Photos', report: 'Puces', params: { EnfantIds } });
    } else await this.tell("Impression impossible. Aucun dossier n'est sélectionné.");
  }

  protected async downloadReport(): Promise<void> {
    const ids = cardsToPrint(this.getSelectedIds(), this.employes().length, this.seesAll());
    if (!ids) {
      await this.tell('Vous devez sélectionner 40 employés ou moins ou ne pas appliquer de filtres.');
      return;
    }
    const query = new URLSearchParams({ installationId: String(this.security.getInstallationId()) });
    for (const id of ids) query.append('empId[]', id);
    this.downloading.set(true);
    this.common.broadcast(events.refreshStart);
    try {
      const url = `${config.getApiUrl}presence/carteEmploye?${query}`;
      const done = this.datacontext.documents.openDownloadFile({ url, fileName: 'Cartes.pdf' });
      await orTell(this.confirmDialog, "Les cartes n'ont pas pu être préparées", done);
    } finally {
      this.common.broadcast(events.refreshEnd);
      this.downloading.set(false);
    }
  }

  /** The ticked employees that search and filters let through, in the order of the list. */
  private getSelectedIds(): string[] {
    const ticked = new Set(this.selection());
    return this.liste()
      .found()
      .filter((row) => ticked.has(row))
      .map(({ id }) => id!);
  }

  private async tell(message: string): Promise<void> {
    await this.confirmDialog.show({ message, okLabel: 'OK' });
  }

  private listed(): Employe[] {
    const installation = this.security.getInstallationId();
    const { dispo, personne } = this.datacontext;
    const places = dispo.getAllEducatriceInstallationSync(null, installation === -1 ? null : installation);
    const here = new Set(places.map(({ personne_id }) => personne_id));
    const all = this.showsAnciens() ? personne.getAnciensEmployesSync() : personne.getAllEmployeSync();
    return all
      .filter(({ id }) => this.seesAll() || id === this.security.getUserId())
      .filter(({ id }) => installation === -1 || here.has(id));
  }

  private async load(): Promise<void> {
    const { dispo, personne, role_personne, user_option } = this.datacontext;
    const [isAdmin, hasAccesEmployes, isSynchro] = await Promise.all([
      role_personne.hasAdmin(),
      role_personne.hasAccesEmployes(),
      this.synchroService.isSynchro(),
      user_option.base.getAll({ forceRemote: true }),
      dispo.getAllEducatriceInstallation({ forceRemote: true }),
      personne.base.getAll(),
      personne.getNewPresence(),
    ]);
    this.seesAll.set(isAdmin || hasAccesEmployes);
    this.canImport.set(isSynchro && isAdmin);
    this.showCadreCouleur.set((user_option.getLocal()?.presence_cadre_couleur ?? 1) === 1);
    config.generateNewRandom();
    this.loads.update((count) => count + 1);
  }
}
