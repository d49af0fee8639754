import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { de } from '#domain/rules/noms';
import { ChoiceField } from '#kit/fields/choice';
import { Grid } from '#kit/grid/grid';
import { GridPages, pagesOf } from '#kit/grid/pages';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import {
  type DestinationExport,
  type Envoi,
  SynchroDataInterne,
} from '../../../services/synchroDataInterne.ts';
import { EnvoiModal } from './envoiModal.ts';

const wide = '(min-width: 600px)';

/** What the maker's other applications were sent, and whether they took it. */
@Component({
  selector: 'app-synchro-data',
  templateUrl: './synchroData.html',
  styles: `
    small {
      color: var(--app-quiet);
    }
    .cellule {
      display: flex;
      align-items: center;
      gap: 4px;
    }
    .cellule > span {
      flex: 1;
    }
  `,
  host: { class: 'list-page' },
  imports: [
    ChoiceField,
    EmptyIcon,
    Grid,
    GridCell,
    GridPages,
    Icon,
    MatButton,
    MatIconButton,
    NgTemplateOutlet,
    Tools,
  ],
})
export class SynchroData {
  protected readonly de = de;
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(SynchroDataInterne);

  protected readonly isWide = media(wide);
  /** Undefined until they are known, false when they could not be read. */
  protected readonly destinations = signal<readonly DestinationExport[] | false | undefined>(undefined);
  protected readonly destination = signal<DestinationExport | undefined>(undefined);
  protected readonly applications = computed(() =>
    (this.destinations() || []).map(({ id, name }) => ({ value: id, text: name })),
  );
  protected readonly envois = signal<readonly Envoi[]>([]);
  protected readonly failed = signal(false);
  private readonly liste = viewChild<Grid<Envoi>>(Grid);
  protected readonly pages = pagesOf(this.liste, 100);
  private readonly datacontext = inject(Datacontext);
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Envoi>({
      hideSearch: true,
      hideExcel: !this.isWide(),
      hidePdf: !this.isWide(),
      selectable: 'cell',
      excelFileName: 'Synchronisations',
      pdfFileName: 'Synchronisations',
      sort: { field: 'date', desc: true },
      empty: "Rien n'a encore été envoyé.",
      columns: [
        { field: 'date', title: 'Date', width: 180, value: dateOf, media: wide },
        { field: 'nom', title: 'Nom' },
        { field: 'type', title: 'Donnée', width: 180, filterable: 'multiple', media: wide },
        { field: 'statut', title: 'Statut', width: 180, media: wide },
      ],
    }),
  );
  protected readonly dateOf = dateOf;

  protected readonly activation = activate({
    title: 'Synchronisation',
    autosave: true,
    showOfflineMode: false,
    allInstallation: true,
    load: () => this.load(),
  });

  protected choose(chosen: DestinationExport['id']): void {
    this.destination.set((this.destinations() || []).find(({ id }) => id === chosen));
    this.envois.set([]);
    void this.activation.reload();
  }

  protected readonly showStatus = once(async ({ id }: Envoi) => {
    const text = await this.service.status(id, this.destination()!.id);
    if (text) await this.confirmDialog.show({ message: text, okLabel: 'OK' });
  });

  protected readonly showData = once(async ({ id, type }: Envoi) => {
    const text = await this.service.data(id);
    if (!text) return;
    const { photo, ...donnees } = JSON.parse(text) as { photo?: string };
    const params = type === 'Photo' ? { photo } : { texte: JSON.stringify(donnees) };
    await this.common.showUibModal(EnvoiModal, params);
  });

  private async load(): Promise<void> {
    const destinations = await this.service.destinations();
    this.destinations.set(destinations);
    const known = destinations || [];
    const destination = known.find(({ id }) => id === this.destination()?.id) ?? known[0];
    this.destination.set(destination);
    const envois = destination ? await this.service.list(destination.id) : [];
    this.failed.set(!destinations || !envois);
    // Among those of one moment the list keeps this order.
    this.envois.set((envois || []).toSorted((a, b) => a.nom.localeCompare(b.nom, 'fr')));
  }
}

/** To the second, as the server wrote it: `2026-03-08 14:05:09`. */
function dateOf({ date }: Envoi): string {
  return date.slice(0, 19).replace('T', ' ');
}
