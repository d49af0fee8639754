import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { writeDateTime } from '#kit/fields/write';
import { Grid } from '#kit/grid/grid';
import { Lines } from '#kit/grid/lines';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { media } from '#kit/media/media';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import {
  DESTINATAIRE_STATUT_EN_COURS,
  DESTINATAIRE_STATUT_ENVOYE,
  DESTINATAIRE_STATUT_ERREUR,
  DESTINATAIRE_STATUT_LU,
  type Destinataire,
  EMAIL_STATUS_DELETE,
  type EmailDetails,
  EmailService,
  isPlanned,
} from '../../../services/emailService.ts';
import { Attachments } from '../../../services/files/attachments.ts';
import { EmailViewHtmlModal } from './emailViewHtmlModal.ts';

const statuts = [
  { value: DESTINATAIRE_STATUT_ERREUR, text: 'Erreur' },
  { value: DESTINATAIRE_STATUT_EN_COURS, text: 'En cours' },
  { value: DESTINATAIRE_STATUT_ENVOYE, text: 'Envoyé' },
  { value: DESTINATAIRE_STATUT_LU, text: 'Lu' },
];
const statutOf = ({ status }: Destinataire): string =>
  statuts.find(({ value }) => value === status)?.text ?? '';
const momentOf = (date: string | null): string => (date ? writeDateTime(new Date(date)) : '');

/** "Tremblay Julie (julie@exemple.com)", or the address alone. */
function displayName({ name, email }: Pick<Destinataire, 'name' | 'email'>): string {
  if (!name || name === email) return email;
  return email ? `${name} (${email})` : name;
}

/** A sent e-mail, and what became of it at each recipient. One that still waits for its date can be taken back. */
@Component({
  selector: 'app-email-view-modal',
  templateUrl: './emailViewModal.html',
  styleUrl: './emailViewModal.scss',
  imports: [Attachments, Dots, Field, Grid, GridCell, Icon, Lines, MatButton, MatIconButton, ModalFrame],
})
export class EmailViewModal {
  readonly modal = inject<Modal<{ readonly emailId: number }, void>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  protected readonly emailService = inject(EmailService);

  protected readonly email = signal<EmailDetails | null>(null);
  protected readonly isPlanned = computed(() => isPlanned(this.email()!.date));
  protected readonly work = working();
  protected readonly isError = ({ status }: Destinataire) => status === DESTINATAIRE_STATUT_ERREUR;
  private readonly isNarrow = media('(max-width: 767px)');

  protected readonly grille = computed(() => {
    const fileName = `${this.email()!.subject || 'Courriel'} - Destinataires`;
    return this.datacontext.getGridOptions<Destinataire>({
      empty: 'Aucun destinataire.',
      excelFileName: fileName,
      pdfFileName: fileName,
      selectable: 'cell',
      sort: { field: 'name' },
      group: 'statusDesc',
      groupText: (text, rows) => `Statut: ${text} (${rows.length})`,
      rowHeight: this.isNarrow() ? (row) => 64 + 22 * this.linesOf(row).length : undefined,
      height: this.modal.fullscreen() ? undefined : '400px',
      columns: [
        {
          field: 'carte',
          title: 'Destinataires',
          media: '(max-width: 767px)',
          value: (row) => this.linesOf(row).join(' '),
          exportable: false,
          filterable: false,
          groupable: false,
        },
        { ...wide, field: 'date', title: 'Date', width: 150, value: ({ date }) => momentOf(date) },
        { ...wide, field: 'name', title: 'Destinataire', value: displayName },
        { field: 'statusDesc', title: 'Statut', hidden: true, exportable: true, value: statutOf },
        {
          ...wide,
          field: 'message',
          title: 'Message',
          width: 120,
          value: () => '',
          exportable: false,
          sortable: false,
          filterable: false,
        },
        {
          ...wide,
          field: 'dateRead',
          title: 'Lu le',
          width: 150,
          value: ({ dateRead }) => momentOf(dateRead),
        },
      ],
    });
  });

  constructor() {
    void this.work(async () => {
      this.email.set(await this.emailService.getEmailDetails(this.modal.params.emailId));
    });
  }

  protected linesOf(row: Destinataire): (readonly [string, string])[] {
    const lines = [
      ['Date:', momentOf(row.date)],
      ['Lu:', momentOf(row.dateRead)],
      ['Courriel:', row.email],
      ['Nom:', row.name],
      ['Statut:', statutOf(row)],
    ] as const;
    return lines.filter(([, text]) => text);
  }

  protected viewMessage({ id }: Destinataire): void {
    void this.work(async () => {
      const html = await this.emailService.getDestinataireMessage(id);
      await this.common.showUibModal(EmailViewHtmlModal, { html });
    });
  }

  protected showError({ errorMessage }: Destinataire): void {
    void this.confirmDialog.show(errorMessage || "L'envoi a échoué.");
  }

  protected readonly unsend = async (): Promise<void> => {
    const message = "Voulez-vous vraiment annuler l'envoi et supprimer ce courriel ?";
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.emailService.changeStatut(this.email()!.id, EMAIL_STATUS_DELETE);
    this.modal.close();
  };
}

const wide = { media: '(min-width: 768px)', kind: 'text' } as const;
