import { Component, computed, inject, resource, signal } from '@angular/core';
import { readDate } from '#kit/fields/read';
import { SearchBox } from '#kit/fields/searchBox';
import { Grid } from '#kit/grid/grid';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import { Datacontext } from '../datacontext.ts';
import { NetworkManager } from '../networkManager.ts';

export interface Puce {
  readonly id: number;
  /** The number on the badge. */
  readonly name: string | null;
  /** When it came into the inventory. */
  readonly date: string | null;
}

const month = new Intl.DateTimeFormat('fr-CA', { month: 'long', year: 'numeric' });
export const inventoryMonth = (date: Date | string): string =>
  month.format((typeof date === 'string' && readDate(date)) || new Date(date));

/** Badges that nobody has, for doors or for attendance, and a search by their number. */
export function freePuces(presence = false) {
  const networkManager = inject(NetworkManager);
  const recherche = signal('');
  const puces = resource({
    loader: () => networkManager.ask<Puce[]>('puce/puce', { params: { typePuce: presence ? 1 : 2 } }),
  });
  const trouvees = computed(() => {
    const text = recherche().trim().toLowerCase();
    const free = puces.hasValue() ? puces.value() : [];
    return free.filter(({ name }) => !text || name?.toLowerCase().includes(text));
  });
  return { recherche, puces, trouvees };
}

/** The attendance badges that nobody has. */
@Component({
  selector: 'app-puce-dialog',
  template: `
    <app-modal title="Puce">
      <app-search-box
        entryId="TextboxChildPuceSearch"
        label="Rechercher un numéro"
        delay="500"
        [(value)]="free.recherche"
      />
      @if (free.puces.error()) {
        <p role="alert">Les puces n'ont pas pu être chargées.</p>
      }
      <app-grid
        label="Puces"
        [loading]="free.puces.isLoading()"
        [rows]="free.trouvees()"
        [options]="grille"
        (picked)="modal.close($event.row)"
      />
    </app-modal>
  `,
  styles: 'app-grid { height: min(480px, 60dvh); margin-top: 12px; }',
  imports: [Grid, ModalFrame, SearchBox],
})
export class PuceDialog {
  readonly modal = inject<Modal<void, Puce>>(Modal);
  protected readonly free = freePuces(true);
  protected readonly grille = inject(Datacontext).getGridOptions<Puce>({
    hideToolbar: true,
    columns: [
      { field: 'name', title: 'Puce' },
      { field: 'date', title: "Date d'inventaire", format: (date) => inventoryMonth(date as string) },
    ],
  });
}
