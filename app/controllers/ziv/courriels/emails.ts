import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { SearchBox } from '#kit/fields/searchBox';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { Lines } from '#kit/grid/lines';
import { GridPages } from '#kit/grid/pages';
import { GridCell } from '#kit/grid/templates';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { media } from '#kit/media/media';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { groups } from '../../../common/routes.ts';
import { activate } from '../../../layout/activate.ts';
import { Menus } from '../../../layout/menus.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import {
  EMAIL_STATUS_DELETE,
  EMAIL_STATUS_DRAFT,
  EMAIL_STATUS_SEND,
  type EmailRow,
  EmailService,
  isPlanned,
} from '../../../services/emailService.ts';
import { EmailDeletedModal } from './emailDeletedModal.ts';
import { EmailEditModal } from './emailEditModal.ts';
import { EmailViewModal } from './emailViewModal.ts';

const sections = [
  { value: false, text: 'Mes courriels' },
  { value: true, text: 'Tous les courriels' },
] as const;
const folders = [
  { value: EMAIL_STATUS_DRAFT, text: 'Brouillons' },
  { value: EMAIL_STATUS_SEND, text: 'Éléments envoyés' },
  { value: EMAIL_STATUS_DELETE, text: 'Corbeille' },
] as const;

const pagerSize = 50;

/** What the list shows; the search keeps its last text until it was used once. */
interface Shown {
  readonly includeEveryone: boolean;
  readonly emailType: number;
  readonly year: number;
  readonly searchText?: string;
}

const wide = { media: '(min-width: 768px)', kind: 'text', filterable: false, groupable: false } as const;

/** The mailbox: drafts, sent e-mails and the trash, one's own or everybody's, a year at a time. */
@Component({
  selector: 'app-emails',
  templateUrl: './emails.html',
  styleUrl: './emails.scss',
  host: { class: 'list-page' },
  imports: [ChoiceField, DesktopLink, Grid, GridCell, GridPages, Icon, Lines, MatButton, SearchBox, Tools],
})
export class Emails {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly emailService = inject(EmailService);
  private readonly menus = inject(Menus);
  protected readonly grid = viewChild<Grid<EmailRow>>(Grid);

  protected readonly sections = sections;
  protected readonly folders = folders;
  protected readonly years = [0, 1, 2]
    .map((ago) => today().getFullYear() - ago)
    .map((year) => ({ value: year, text: `${year}` }));
  protected readonly isNarrow = media('(max-width: 767px)');

  protected readonly shown = signal<Shown>({
    includeEveryone: false,
    emailType: EMAIL_STATUS_SEND,
    year: this.years[0]!.value,
  });
  protected readonly page = signal(0);
  protected readonly emails = signal<readonly EmailRow[]>([]);
  /** Where these e-mails lie, also while others are on their way. */
  private readonly listed = signal(this.shown());
  protected readonly total = signal(0);
  private readonly dateOf = ({ date }: EmailRow): string => {
    const waits = this.listed().emailType === EMAIL_STATUS_SEND && isPlanned(date);
    return `${writeDateTime(new Date(date))}${waits ? ' (planifié)' : ''}`;
  };
  protected readonly linesOf = (row: EmailRow) =>
    [
      ['Date:', this.dateOf(row)],
      ['De:', row.from],
      ['À:', row.to],
      ['Sujet:', row.subject],
    ] as const;

  /** In January a draft of December would seem lost. */
  private readonly empty = computed(() => {
    const { searchText, year } = this.shown();
    const found = searchText ? 'Aucun courriel trouvé' : 'Aucun courriel';
    return `${found} en ${year}. Choisissez une autre année pour voir les autres.`;
  });
  protected readonly grille = computed(() =>
    this.datacontext.getGridOptions<EmailRow>({
      empty: this.empty(),
      hideSearch: true,
      excelFileName: 'Envoi de courriels',
      pdfFileName: 'Envoi de courriels',
      sort: { field: 'date', desc: true },
      rowHeight: this.isNarrow() ? () => 104 : undefined,
      // Filters would look through one page alone.
      columns: [
        {
          field: 'carte',
          title: 'Courriels',
          media: '(max-width: 767px)',
          exportable: false,
          sortable: false,
          filterable: false,
        },
        { ...wide, field: 'date', title: 'Date', width: 140, wraps: true, value: this.dateOf },
        { ...wide, field: 'from', title: 'De', width: 200 },
        { ...wide, field: 'to', title: 'Destinataires' },
        { ...wide, field: 'subject', title: 'Sujet' },
      ],
    }),
  );
  protected readonly activation = activate({
    title: 'Envoi de courriels',
    showOfflineMode: false,
    allInstallation: true,
    showWhenRefreshing: true,
    load: (forceRemote) => this.load(forceRemote),
    back: () => this.menus.openFirst(groups.ziv),
  });

  protected choose(changes: Partial<Shown>): void {
    const before = this.shown();
    if (Object.entries(changes).every(([name, value]) => before[name as keyof Shown] === value)) return;
    this.shown.set({ ...before, ...changes });
    this.reload();
  }

  protected async turn(page: number): Promise<void> {
    this.page.set(page);
    await this.activation.reload();
    this.grid()?.scrollToTop();
  }

  protected async write(emailId = 0): Promise<void> {
    await this.common.showUibModal(EmailEditModal, { emailId }, { forceFullscreen: true });
    this.reload();
  }

  protected async open({ id: emailId }: EmailRow): Promise<void> {
    const { emailType } = this.listed();
    if (emailType === EMAIL_STATUS_DRAFT) return this.write(emailId);
    const dialog = emailType === EMAIL_STATUS_SEND ? EmailViewModal : EmailDeletedModal;
    await this.common.showUibModal(dialog, { emailId });
    this.reload();
  }

  private reload(): void {
    this.page.set(0);
    void this.activation.reload();
  }

  private async load(forceRemote: boolean): Promise<void> {
    if (forceRemote) this.page.set(0);
    const [shown, pageIndex] = [this.shown(), this.page()];
    const isLast = () => shown === this.shown() && pageIndex === this.page(); // else the next answer is on its way
    try {
      const { emails, total } = await this.emailService.getEmails({ ...shown, pagerSize, pageIndex });
      if (!isLast()) return;
      this.emails.set(emails);
      this.total.set(total);
      this.listed.set(shown);
    } catch (error) {
      if (isLast()) this.shown.set(this.listed());
      throw error;
    }
  }
}
