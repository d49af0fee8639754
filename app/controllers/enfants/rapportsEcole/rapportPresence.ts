import { Component, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { Field } from '#kit/fields/field';
import { writeDate } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { toggled } from '#kit/values/toggled';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { orTell } from '../../../services/failure.ts';

const rapports = {
  analysePresence: { title: 'Analyse des présences', path: 'analysePresence' },
  sommairePresence: { title: 'Sommaire des présences', path: 'sommairePresence' },
} as const;

/** Where the server draws the report of a date for some groups. */
const adresseDe = (path: string, date: Date, groupes: readonly (string | null)[]): string => {
  const ids = groupes.map((id) => `mfId[]=${encodeURIComponent(id ?? '')}`);
  return `${config.getApiUrl}presence/${path}?date=${writeDate(date)}&${ids.join('&')}`;
};

/** A school daycare's reports of attendance: the analysis and the summary, each at an address of its own. */
@Component({
  selector: 'app-rapport-presence',
  template: `
    <app-field kind="date" label="Début" [(value)]="date" />
    <fieldset>
      <legend>Groupes</legend>
      <div class="tools">
        <button matButton="outlined" type="button" (click)="selectAll(true)">Tous</button>
        <button matButton="outlined" type="button" (click)="selectAll(false)">Aucun</button>
      </div>
      <ul>
        @for (groupe of groupes(); track groupe.id) {
          <li>
            <mat-checkbox [checked]="selected().has(groupe.id)" (change)="toggle(groupe.id)">{{
              groupe.nom
            }}</mat-checkbox>
          </li>
        }
      </ul>
    </fieldset>
    <div class="tools">
      <button matButton="filled" type="button" [disabled]="!isValid() || downloading()" (click)="download()">
        @if (downloading()) {
          <app-dots /> En cours...
        } @else {
          <app-icon name="fa-download" /> Télécharger
        }
      </button>
    </div>
  `,
  styles: `
    app-field {
      max-width: 240px;
    }
    fieldset {
      max-width: 480px;
      min-width: 0;
      margin: 0;
      padding: 0;
      border: 0;
    }
    legend {
      margin-bottom: 8px;
      font: var(--mat-sys-title-medium);
    }
    ul {
      overflow-y: auto;
      max-height: 350px;
      margin: 8px 0 0;
      padding: 0 8px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--mat-sys-surface);
      list-style: none;
    }
  `,
  host: { class: 'form-page' },
  imports: [Dots, Field, Icon, MatButton, MatCheckbox],
})
export class RapportPresence {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly rapport =
    rapports[
      inject(Navigation).current().route.name === 'sommairePresence' ? 'sommairePresence' : 'analysePresence'
    ];

  protected readonly date = signal<Date | null>(today());
  protected readonly groupes = signal<readonly { readonly id: string | null; readonly nom: string | null }[]>(
    [],
  );
  protected readonly selected = signal<ReadonlySet<string | null>>(new Set());
  protected readonly downloading = signal(false);
  protected readonly isValid = computed(() => this.selected().size > 0 && !!this.date());

  constructor() {
    activate({
      title: this.rapport.title,
      autosave: false,
      showOfflineMode: false,
      editMode: this.rapport === rapports.sommairePresence && inject(Common).isMobile(),
      load: async () => {
        this.groupes.set(await this.datacontext.milieu_familial.getAllLocal({ order: 'nom' }));
        this.selectAll(true);
      },
    });
  }

  protected selectAll(ticked: boolean): void {
    this.selected.set(new Set(ticked ? untracked(this.groupes).map(({ id }) => id) : []));
  }

  protected toggle(id: string | null): void {
    this.selected.update((ids) => toggled(ids, id));
  }

  protected readonly download = once(async () => {
    const ids = this.groupes().flatMap(({ id }) => (this.selected().has(id) ? [id] : []));
    this.downloading.set(true);
    try {
      const url = adresseDe(this.rapport.path, this.date()!, ids);
      const done = this.datacontext.documents.openDownloadFile({ url });
      await orTell(this.confirmDialog, "Le rapport n'a pas pu être téléchargé", done);
    } finally {
      this.downloading.set(false);
    }
  });
}
