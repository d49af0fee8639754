import { Component, computed, inject, signal, untracked } from '@angular/core';
import type { Entity as Cached } from 'breeze-client';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { etat } from '#domain/entities/codes';
import { premiersReglages } from '#domain/rules/rappels';
import { live } from '#kit/entities/live';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Tick } from '#kit/icons/tick';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { Security } from '../../../services/security.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { EditRow } from './editRow.ts';
import { type Genre, type Ligne, isGenre, listeDe } from './listes.ts';
import { TableService } from './tableService.ts';

/** One of the client's lists: groups, allergies, holidays and others, by the address. */
@Component({
  selector: 'app-table',
  templateUrl: './table.html',
  host: { class: 'list-page' },
  imports: [DesktopLink, Grid, GridCell, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, Tick, Tools],
})
export class Table {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly synchroService = inject(SynchroService);
  private readonly tableService = inject(TableService);

  protected readonly genre = genreOf(untracked(this.navigation.current).params['param']);
  protected readonly liste = listeDe(this.genre, inject(Security).isSchool());
  protected readonly etat = etat;
  protected readonly statut = signal<number>(etat.actif);
  /** Drugs that the system gives to every client, which nobody changes here. */
  protected readonly systeme = signal(this.genre === 'medicament');
  protected readonly synchronised = signal(false);
  protected readonly lignes = live(() =>
    this.tableService
      .lignes(this.genre, { statut: this.statut(), systeme: this.systeme() })
      .filter((ligne) => !isNew(ligne)),
  );
  protected readonly canAdd = computed(() => !this.synchronised() && !this.systeme());

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Ligne>({
      key: this.genre === 'alerte' ? 'rappel_id' : 'id',
      selectable: 'cell',
      excelFileName: this.liste.title,
      pdfFileName: this.liste.title,
      empty:
        this.canAdd() && this.statut() === etat.actif
          ? 'Rien dans cette liste. Commencez-la avec « Ajouter ».'
          : 'Rien dans cette liste.',
      sort: this.liste.sort,
      columns: this.liste.columns,
    }),
  );
  protected readonly activation = activate({
    title: this.liste.title,
    autosave: true,
    showOfflineMode: false,
    allInstallation: true,
    editMode: true,
    load: (forceRemote) => this.load(forceRemote),
    back: () => this.navigation.go('/paramsdg'),
  });

  private async load(forceRemote: boolean): Promise<void> {
    const [synchronised] = await Promise.all([
      !!this.liste.isSynchronised && this.synchroService.isSynchro(),
      this.tableService.load(this.genre, forceRemote, this.systeme()),
    ]);
    this.synchronised.set(synchronised);
    // Other screens load the lists anew: this one has brought archived rows too.
    this.datacontext.resetPrime();
  }

  protected chooseSysteme(systeme: boolean): void {
    this.systeme.set(systeme);
    void this.activation.reload();
  }

  protected async edit(ligne?: Ligne): Promise<void> {
    if (this.activation.loading() || this.systeme()) return;
    const { genre, liste } = this;
    const available = genre === 'alerte' ? this.availableAlertes() : [];
    if (genre === 'alerte' && !ligne && !available.length) {
      await this.confirmDialog.show(
        "Toutes les alertes ont été activées. Il n'y a aucune alerte supplémentaire à ajouter.",
      );
      return;
    }
    await this.common.showUibModal(EditRow, {
      genre,
      liste,
      ligne,
      available,
      synchronised: this.synchronised(),
      create: () => (genre === 'alerte' ? this.createAlerte(available[0]!) : this.tableService.create(genre)),
    });
  }

  private availableAlertes() {
    const { rappel } = this.datacontext;
    const used = new Set(rappel.getAllLocalRappelBc().map(({ rappel_id }) => rappel_id));
    return rappel.getAllLocalRappel().filter(({ id }) => !used.has(id));
  }

  private createAlerte(rappel: ReturnType<Table['availableAlertes']>[number]): Ligne {
    return Object.assign(this.datacontext.rappel.createRappelBc(rappel.id!), premiersReglages(rappel));
  }
}

/** Its dialog is still open. */
const isNew = (ligne: object): boolean => (ligne as Cached).entityAspect.entityState.isAdded();

/** The address of the installations names no list. */
const genreOf = (param: string | undefined): Genre => (isGenre(param) ? param : 'installation');
