import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { GridPages, pagesOf } from '#kit/grid/pages';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { SmsSummary } from '../../../services/repositories/message.ts';
import { monthFrom, monthName, moment } from './mois.ts';

type Sms = SmsSummary['messages'][number];

const title = 'Historique des SMS';

/** The SMS of a month and what people answered. */
@Component({
  selector: 'app-messages',
  templateUrl: './messages.html',
  styleUrl: './messages.scss',
  host: { class: 'list-page' },
  imports: [Grid, GridCell, GridPages, Icon, MatIconButton, Tools],
})
export class Messages {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly liste = viewChild<Grid<Sms>>(Grid);
  protected readonly pages = pagesOf(this.liste, 10);

  private readonly mois = signal(monthFrom(today()));
  protected readonly moisShown = computed(() => monthName(this.mois().debut));
  private readonly summary = signal<SmsSummary | null>(null);
  protected readonly messages = computed(() => this.summary()?.messages ?? []);
  protected readonly totals = computed(() => {
    const { total, totalSortant, totalReponse } = this.summary() ?? {};
    return [
      { label: 'Total du mois', value: total },
      { label: 'Messages sortants', value: totalSortant },
      { label: 'Réponses reçues', value: totalReponse },
    ];
  });

  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<Sms>({
      empty: 'Aucun SMS pendant ce mois.',
      excelFileName: title,
      pdfFileName: title,
      sort: { field: 'date_sent', desc: true },
      columns,
    }),
  );
  protected readonly activation = activate({
    title,
    autosave: true,
    showOfflineMode: false,
    load: () => this.load(),
    back: () => this.navigation.back(),
  });

  protected readonly lignes = (sms: Sms) =>
    [
      ['Date : ', moment(sms.date_sent)],
      ['Téléphone : ', sms.to],
      ['Destinataire : ', sms.nom_complet],
      ['Message : ', sms.body_final],
      ['Date réponse : ', moment(sms.date_answered)],
      ['Réponse : ', sms.answer],
    ].filter(([, text]) => text);

  protected go(months: number): void {
    this.mois.update(({ debut }) => monthFrom(debut, months));
    void this.activation.reload();
  }

  private async load(): Promise<void> {
    const mois = this.mois();
    const summary = await this.datacontext.message.getSummary(mois.debut, mois.fin);
    // A quick hand may be months further by now.
    if (mois !== this.mois()) return;
    this.summary.set(summary);
    // Without an answer the month is not empty, but unknown.
    if (!summary) throw new Error(`Les SMS de ${monthName(mois.debut)} n'ont pas pu être lus.`);
  }
}

const wide = { media: '(min-width: 922px)' } as const;
const date = (field: 'date_sent' | 'date_answered', heading: string) => ({
  ...wide,
  field,
  title: heading,
  width: 150,
  value: (sms: Sms) => moment(sms[field]),
});
const columns = [
  date('date_sent', 'Date'),
  { ...wide, field: 'to', title: 'Téléphone', width: 130 },
  { ...wide, field: 'nom_complet', title: 'Destinataire', width: 200 },
  { ...wide, field: 'body_final', title: 'Message' },
  date('date_answered', 'Date réponse'),
  { ...wide, field: 'answer', title: 'Réponse', width: 180 },
  {
    field: 'details',
    title: 'Détails SMS',
    media: '(max-width: 921px)',
    value: (sms: Sms) =>
      [moment(sms.date_sent), sms.to, sms.nom_complet, sms.body_final, sms.answer].join(' '),
    filterable: false,
    exportable: false,
  },
];
