import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { EmailService, type EmailTemplate as Template } from '../../../services/emailService.ts';
import { EmailTemplateModal } from './emailTemplateModal.ts';

/** The texts with which staff begin their e-mails. */
@Component({
  selector: 'app-email-template',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit({ id: 0, description: '', template: '' })">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
    </app-tools>
    <app-grid
      #liste
      label="Modèles de courriel"
      [rows]="templates()"
      [options]="grille"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      (picked)="edit($event.row)"
    />
  `,
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class EmailTemplate {
  private readonly common = inject(Common);
  private readonly emailService = inject(EmailService);
  private readonly navigation = inject(Navigation);

  protected readonly templates = signal<readonly Template[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<Template>({
    empty: 'Aucun modèle. Écrivez le premier avec « Ajouter ».',
    hideSearch: true,
    excelFileName: 'Modèles de courriel',
    pdfFileName: 'Modèles de courriel',
    sort: { field: 'description' },
    columns: [{ field: 'description', title: 'Modèles' }],
  });
  protected readonly activation = activate({
    title: 'Modèles de courriel',
    autosave: true,
    editMode: true,
    load: async () => this.templates.set(await this.emailService.getAllEmailTemplates()),
    back: () => this.navigation.go('/settingsMenu'),
  });

  protected async edit(template: Template): Promise<void> {
    const isNeedRefresh = await this.common.showUibModal(EmailTemplateModal, template);
    if (isNeedRefresh) await this.activation.reload();
  }
}
