import { Component, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { takeBack } from '#kit/entities/saves';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { html } from '#kit/markup/markup';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';

/** Minutes by which badges may be read too early or too late; several boards side by side take longer. */
const errorMargin = (count: number): number => count * 10 + 30;

/** Where a badge board hangs. It belongs to an installation for good; a new one is given to it here. */
@Component({
  selector: 'app-tableau-modal',
  templateUrl: './tableauModal.html',
  styleUrl: './tableauModal.scss',
  imports: [ChoiceField, Field, Icon, MatButton, MatIconButton, ModalFrame],
})
export class TableauModal {
  readonly modal = inject<Modal<{ readonly tableau: Entity<'tableau'> }, void>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  protected readonly tableau = this.modal.params.tableau;
  private readonly ordinateur = this.tableau.bc_remote_access;

  /** The board's program has reported; boards without it were entered by hand. */
  protected readonly isInstalled = (this.ordinateur?.version ?? 0) > 0;
  private readonly installationList = this.datacontext.installation.getAllLocalSync();
  protected readonly installations = this.installationList.map(({ id, nom }) => ({
    value: id,
    text: nom ?? '',
  }));
  protected readonly nombres = [1, 2, 3, 4].map((value) => ({ value, text: String(value) }));

  // What the user enters stays here until it is saved: a refused board keeps it, and a closed one forgets it.
  protected readonly installation = signal<number | null>(null);
  protected readonly nombre = signal(this.tableau.tableau_count);
  protected readonly emplacement = signal(this.tableau.description);
  protected readonly work = working();

  protected async explainCount(): Promise<void> {
    const message = "Le nombre de tableaux accrochés au mur l'un à côté de l'autre.";
    await this.confirmDialog.show({ title: 'Information', message, okLabel: 'OK' });
  }

  protected async save(): Promise<void> {
    const { tableau, ordinateur } = this;
    const chosen = this.installationList.find(({ id }) => id === this.installation());
    if (chosen && !(await this.confirmInstallation(chosen.nom ?? ''))) return;
    await this.store(() => {
      const nombre = this.nombre();
      if (ordinateur && nombre && nombre !== tableau.tableau_count)
        ordinateur.error_margin_presence = errorMargin(nombre);
      tableau.tableau_count = nombre;
      tableau.description = this.emplacement();
      if (tableau.installation_id) return;
      tableau.installation_id = chosen?.id ?? null;
      if (ordinateur) ordinateur.bc_id = this.installationList[0]?.bc_id ?? null;
      this.removeAssociations();
    });
  }

  protected async remove(): Promise<void> {
    const message = 'Voulez-vous vraiment supprimer ce tableau ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.store(() => {
      this.removeAssociations();
      this.datacontext.tableau.remove(this.tableau);
      if (this.ordinateur) this.datacontext.tableau.ordinateurs.remove(this.ordinateur);
    });
  }

  /** All or nothing; the dialog closes when it is done. */
  private async store(change: () => void): Promise<void> {
    const { tableau, ordinateur } = this;
    const rows = [tableau, ...(ordinateur ? [ordinateur] : []), ...tableau.tableau_temporary_association];
    await this.work(async () => {
      let isStored = false;
      try {
        change();
        isStored = await this.datacontext.save({ only: rows });
      } finally {
        if (!isStored) takeBack(rows);
      }
      if (isStored) this.modal.close();
    });
  }

  private confirmInstallation(nom: string): Promise<boolean> {
    const message = html`Attention, une fois le tableau associé à une installation, il ne vous sera plus
      possible de le modifier.<br /><br />Voulez-vous vraiment associer le tableau à l'installation
      <b>${nom}</b> ?`;
    return this.confirmDialog.agrees(message, 'Associer');
  }

  private removeAssociations(): void {
    const { associations } = this.datacontext.tableau;
    for (const row of [...this.tableau.tableau_temporary_association]) associations.remove(row);
  }
}
