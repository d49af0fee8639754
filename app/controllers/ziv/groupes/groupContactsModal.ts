import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Field } from '#kit/fields/field';
import { Grid } from '#kit/grid/grid';
import { GridCell } from '#kit/grid/templates';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { ContactsModal } from '../../../services/contacts/contactsModal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { EmailService, type GroupMember } from '../../../services/emailService.ts';
import { EditNoteModal } from './editNoteModal.ts';
import { fromPicker, toPicker, withNote } from './members.ts';

export interface EditedGroup {
  /** 0: a new one. */
  readonly id: number;
  readonly nom: string;
  readonly members: readonly GroupMember[];
}

/** Edits a copy of a group; true: the list is to be read again. */
@Component({
  selector: 'app-group-contacts-modal',
  template: `
    <app-modal title="Groupe de contacts" [canDelete]="!!modal.params.id" (deleted)="work(remove)">
      <div class="tools">
        <app-field kind="text" label="Nom" placeholder="Nom" [maxlength]="60" [(value)]="nom" />
        <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="addContacts()">
          <app-icon name="fa-plus" />
          Contacts
        </button>
      </div>
      <app-grid label="Contacts" [rows]="members()" [options]="grille">
        <ng-template gridCell="note" [of]="members()" let-row>
          <button
            matButton="outlined"
            type="button"
            [class.noted]="row.note"
            [attr.aria-label]="(row.note ? 'Notes de ' : 'Ajouter une note à ') + (row.nom || row.email)"
            (click)="editNote(row)"
          >
            Notes
          </button>
        </ng-template>
      </app-grid>
      <button
        modalActions
        matButton="filled"
        type="button"
        [disabled]="work.busy()"
        (click)="work(validateSave)"
      >
        Enregistrer
      </button>
    </app-modal>
  `,
  styles: `
    .tools {
      align-items: end;
      margin-bottom: 12px;
    }
    app-field {
      flex: 1 1 240px;
    }
    app-grid {
      height: min(480px, 55dvh);
    }
    @media (min-width: 992px) {
      app-grid {
        width: 800px;
      }
    }
    .noted {
      border: 2px solid #d9730d;
    }
  `,
  imports: [Field, Grid, GridCell, Icon, MatButton, ModalFrame],
})
export class GroupContactsModal {
  readonly modal = inject<Modal<EditedGroup, boolean>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly emailService = inject(EmailService);

  protected readonly nom = signal<string | null>(this.modal.params.nom);
  protected readonly members = signal(this.modal.params.members);
  protected readonly work = working();
  protected readonly grille = inject(Datacontext).getGridOptions<GroupMember>({
    empty: 'Aucun contact. Choisissez-les avec « Contacts ».',
    hideSearch: true,
    excelFileName: `Liste de contacts - ${this.modal.params.nom}`,
    pdfFileName: `Liste de contacts - ${this.modal.params.nom}`,
    key: 'email',
    sort: { field: 'nom' },
    rowHeight: () => 48,
    columns: [
      { field: 'nom', title: 'Nom' },
      { field: 'email', title: 'Courriel', media: '(min-width: 600px)' },
      { field: 'note', title: 'Notes', width: 120 },
    ],
  });

  protected async addContacts(): Promise<void> {
    const before = this.members();
    const recipients = toPicker(this.modal.params.id, before);
    const chosen = await this.common.showUibModal(ContactsModal, { recipients }, { forceFullscreen: true });
    if (chosen) this.members.set(fromPicker(chosen, before));
  }

  protected async editNote({ nom, email, note: before }: GroupMember): Promise<void> {
    const note = await this.common.showUibModal(EditNoteModal, { nom, note: before }, { popover: true });
    if (note !== undefined) this.members.update((members) => withNote(members, email, note));
  }

  protected readonly validateSave = async (): Promise<void> => {
    const nom = this.nom()?.trim();
    if (!nom) return void this.confirmDialog.show('Le nom est obligatoire.');
    const message = "Vous n'avez sélectionné aucun contact dans le groupe, désirez-vous enregistrer ? ";
    if (!this.members().length && !(await this.confirmDialog.agrees(message, 'OK'))) return;
    if (await this.save(nom)) this.modal.close(true);
  };

  protected readonly remove = async (): Promise<void> => {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer ce groupe ?'))) return;
    await this.emailService.deleteGroupContacts(this.modal.params.id);
    this.modal.close(true);
  };

  private async save(nom: string): Promise<boolean> {
    const [former, members] = [this.modal.params, this.members()];
    const { id } = former;
    if (!id) {
      await this.emailService.addGroupContacts(nom, members);
      return true;
    }
    // Members that nobody touched stay as they are, whoever else changes them now.
    if (members === former.members) return this.emailService.updateGroupContacts({ id, nom }, former);
    return this.emailService.updateGroupContactsAndMembers({ id, nom, members }, former);
  }
}
