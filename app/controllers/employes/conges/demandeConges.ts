import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { getStatutDesc } from '#domain/rules/conges';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { Lines } from '#kit/grid/lines';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DemandeModal } from './demandeModal.ts';
import { type Demande, datesOf, filtres } from './statuts.ts';

/** Leave requests: an employee's own, or everybody's for those who answer them. */
@Component({
  selector: 'app-demande-conges',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit()">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
      <app-choice
        hideLabel
        label="Demandes"
        [choices]="filtres"
        [value]="filtre().value"
        (valueChange)="choose($event)"
      />
    </app-tools>
    <app-grid
      #liste
      label="Demandes de congés"
      [rows]="demandes()"
      [options]="grille()"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      (picked)="edit($event.row)"
    >
      <ng-template gridCell="details" [of]="demandes()" let-row>
        <app-lines [of]="linesOf(row)" />
      </ng-template>
    </app-grid>
  `,
  host: { class: 'list-page' },
  imports: [ChoiceField, Grid, GridCell, Icon, Lines, MatButton, Tools],
})
export class DemandeConges {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly isNarrow = media('(max-width: 767px)');

  protected readonly filtres = filtres;
  protected readonly filtre = signal<(typeof filtres)[number]>(filtres[0]);
  private readonly isManager = signal(false);
  private readonly showCadreCouleur = signal(true);
  protected readonly demandes = live(() => {
    const { statuts, etat } = this.filtre();
    return this.datacontext.demande_employe.getAllLocalSync({ predicate: { statut: { in: statuts }, etat } });
  });
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Demande>({
      empty: `Aucune demande ${this.filtre().text.toLowerCase()}. « Ajouter » en commence une.`,
      avatar: true,
      showCadreCouleur: this.showCadreCouleur(),
      excelFileName: 'Demandes de congés',
      pdfFileName: 'Demandes de congés',
      sort: { field: 'date', desc: true },
      group: this.isManager() ? 'personne.nomcomplet' : undefined,
      rowHeight: this.isNarrow() ? (row) => 16 + 22 * this.linesOf(row).length : undefined,
      columns: [
        { field: 'personne.nomcomplet', title: 'Nom', hidden: this.isManager() ? 'grouped' : true },
        {
          field: 'details',
          title: 'Détails',
          media: '(max-width: 767px)',
          value: (row) => this.linesOf(row).join(' '),
          exportable: false,
          groupable: false,
        },
        {
          field: 'date',
          title: 'Demande',
          width: 150,
          media: '(min-width: 768px)',
          kind: 'text',
          value: ({ date }) => momentOf(date),
        },
        {
          field: 'statut',
          title: 'Statut',
          width: 130,
          media: '(min-width: 768px)',
          value: ({ statut }) => getStatutDesc(statut, this.isManager()),
        },
        { field: 'dates', title: 'Date(s)', media: '(min-width: 768px)', value: datesOf },
        { field: 'demande_employe_type.description', title: 'Type', media: '(min-width: 768px)' },
        { field: 'raison', title: 'Raison', media: '(min-width: 992px)' },
      ],
    }),
  );
  protected readonly activation = activate({
    title: 'Demandes de congés',
    autosave: true,
    load: (forceRemote) => this.load(forceRemote),
  });

  protected choose(value: number | null): void {
    this.filtre.set(filtres.find((one) => one.value === value) ?? filtres[0]);
    void this.activation.reload();
  }

  protected async edit(demande?: Demande): Promise<void> {
    const params = { demande, isManager: this.isManager() };
    if (await this.common.showUibModal(DemandeModal, params, { forceFullscreen: true })) {
      await this.activation.reload();
    }
  }

  protected linesOf(row: Demande): (readonly [string, string])[] {
    const lines = [
      ['Demande :', momentOf(row.date)],
      ['Statut :', getStatutDesc(row.statut, this.isManager())],
      ['Date(s) :', datesOf(row)],
      ['Type :', row.demande_employe_type?.description ?? ''],
      ['Raison :', row.raison ?? ''],
    ] as const;
    return lines.filter(([, text]) => text);
  }

  private async load(forceRemote: boolean): Promise<void> {
    const { demande_employe, personne, role_personne, user_option } = this.datacontext;
    const [isManager] = await Promise.all([
      role_personne.hasAccesGestionnaireDC(),
      demande_employe.getAllType({ forceRemote }),
      // Both sides write in them at any time.
      demande_employe.getAll(this.filtre().statuts, true),
      demande_employe.getAllConversation({ forceRemote: true }),
      demande_employe.getAllDate({ forceRemote: true }),
      personne.getResponsableConnected(),
      user_option.base.getAll({ forceRemote: true }),
    ]);
    this.isManager.set(isManager);
    this.showCadreCouleur.set((user_option.getLocal()?.presence_cadre_couleur ?? 1) === 1);
  }
}

const momentOf = (date: Date | null): string => (date ? writeDateTime(date) : '');
