import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Grid } from '#kit/grid/grid';
import { Tools } from '#kit/grid/tools';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { Navigation } from '../../../common/navigation.ts';
import { working } from '../../../common/working.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { EmailService, type GroupContacts as Group } from '../../../services/emailService.ts';
import { type EditedGroup, GroupContactsModal } from './groupContactsModal.ts';

/** The lists of people to whom staff write again and again. */
@Component({
  selector: 'app-group-contacts',
  template: `
    <app-tools [grid]="liste">
      <button matButton="filled" type="button" (click)="edit({ id: 0, nom: '', members: [] })">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
    </app-tools>
    <app-grid
      #liste
      label="Groupes de contacts"
      [rows]="groups()"
      [options]="grille"
      [loading]="activation.loading()"
      [failed]="activation.failed()"
      (picked)="work(() => open($event.row))"
    />
  `,
  host: { class: 'list-page' },
  imports: [Grid, Icon, MatButton, Tools],
})
export class GroupContacts {
  private readonly common = inject(Common);
  private readonly emailService = inject(EmailService);
  private readonly navigation = inject(Navigation);

  protected readonly work = working();
  protected readonly groups = signal<readonly Group[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<Group>({
    empty: 'Aucun groupe. Créez le premier avec « Ajouter ».',
    hideSearch: true,
    excelFileName: 'Groupe de contacts',
    pdfFileName: 'Groupe de contacts',
    sort: { field: 'nom' },
    columns: [
      { field: 'nom', title: 'Nom' },
      { field: 'membersQty', title: 'Membres', width: 120 },
    ],
  });
  protected readonly activation = activate({
    title: 'Groupe de contacts',
    autosave: true,
    editMode: true,
    load: async () => this.groups.set(await this.emailService.getAllGroupContacts()),
    back: () => this.navigation.go('/settingsMenu'),
  });

  protected async open({ id, nom }: Group): Promise<void> {
    await this.edit({ id, nom, members: await this.emailService.getAllGroupContactMembers(id) });
  }

  protected async edit(group: EditedGroup): Promise<void> {
    const isNeedRefresh = await this.common.showUibModal(GroupContactsModal, group);
    if (isNeedRefresh) await this.activation.reload();
  }
}
