import { Component, computed, inject, signal, untracked, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Where } from '#domain/entities/where';
import { phonenumber, writeDate } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { events } from '../../../common/events.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { orTell } from '../../../services/failure.ts';
import { Security } from '../../../services/security.ts';

/** On phones the name stands alone. */
const media = '(min-width: 768px)';
/** Names come before them. */
const wide = '(min-width: 1100px)';

type Rsg = Awaited<ReturnType<Datacontext['personne']['getRsgListe']>>[number];

/** The home-daycare providers whose files the office keeps. */
@Component({
  selector: 'app-rsgs',
  templateUrl: './rsgs.html',
  styleUrl: './rsgs.scss',
  host: { class: 'list-page' },
  imports: [Grid, GridCell, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, Tools],
})
export class Rsgs {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly liste = viewChild<Grid<Rsg>>('liste');

  protected readonly showMine = signal(true);
  private readonly searchText = signal('');
  protected readonly downloading = signal(false);
  protected readonly rsgs = signal<readonly Rsg[]>([]);
  protected readonly phonenumber = phonenumber;

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Rsg>({
      empty: this.showMine()
        ? 'Aucune RSG ne vous est attribuée. « Toutes les RSG » montre les autres.'
        : 'Aucune RSG.',
      excelFileName: 'RSG',
      pdfFileName: 'RSG',
      sort: { field: 'nomcomplet' },
      columns: [
        { field: 'nomcomplet', title: 'Nom' },
        { field: 'milieu_familial_place_total', title: 'Nb. total', width: 110, media },
        {
          field: 'telephone1',
          title: 'Téléphone',
          width: 180,
          media,
          value: ({ telephone1 }) => phonenumber(telephone1),
        },
        { field: 'usager', title: 'Courriel', media },
        {
          field: 'milieu_familial_date_reconnaissance',
          title: 'Reconnaissance',
          width: 150,
          media: wide,
          format: (date) => writeDate(date as Date),
        },
        { field: 'secteur', title: 'Secteur', width: 140, media: wide },
      ],
    }),
  );

  protected readonly activation = activate({
    title: 'RSG',
    loadingTitle: 'Chargement des RSG',
    load: async (forceRemote) => {
      await this.getRSGs(forceRemote);
      // The files open faster with it, and nobody waits for it here.
      const { rapport_visite, suivi } = this.datacontext;
      const inBackground = { forceRemote, inBackground: true };
      void Promise.allSettled([suivi.getAll(inBackground), ...rapport_visite.primePromises(inBackground)]);
    },
  });

  constructor() {
    inject(Common).on(events.search, ({ searchText }) => {
      this.searchText.set(searchText);
      void this.getRSGs();
    });
  }

  protected choose(showMine: boolean): void {
    this.showMine.set(showMine);
    void this.getRSGs();
  }

  private async getRSGs(forceRemote = false): Promise<void> {
    const [showMine, search, userId] = [
      untracked(this.showMine),
      untracked(this.searchText),
      this.security.getUserId(),
    ];
    const milieu_familial: Where<'milieu_familial'> = {
      id: { ne: null },
      ...(search && { nom: { contains: search } }),
      ...(showMine && { or: [{ agente_ped_id: userId }, { agente_conf_id: userId }] }),
    };
    const predicate = { milieu_familial };
    // Elsewhere an educator's group stands where a provider's home does.
    const rsgs = this.security.isBC()
      ? await this.datacontext.personne.getRsgListe({ forceRemote, predicate })
      : [];
    // The answer for a choice that was changed meanwhile shows nothing.
    if (showMine === untracked(this.showMine) && search === untracked(this.searchText)) this.rsgs.set(rsgs);
  }

  protected open({ id }: Rsg): void {
    this.navigation.go(`/rsg/${id}`);
  }

  /** The cards of those that the list shows, as one PDF. */
  protected async downloadReport(): Promise<void> {
    const rsgIds = (this.liste()?.ordered() ?? []).map(({ id }) => id!);
    if (!rsgIds.length || this.downloading()) return;
    this.downloading.set(true);
    const url = `${this.security.getHostName()}/api/rsg/carte`;
    const download = this.datacontext.documents.openDownloadFile({
      url,
      fileName: 'Cartes.pdf',
      requestType: 'POST',
      postParams: { rsgIds },
    });
    const done = this.progress.during(download).finally(() => this.downloading.set(false));
    await orTell(this.confirmDialog, "Les cartes n'ont pas pu être préparées", done);
  }
}
