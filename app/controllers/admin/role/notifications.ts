import { Component, inject, linkedSignal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { alerte } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { SelectMultipleItems } from '../../../common/modal/selectMultipleItems.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { DossierUtilisateur } from './dossier.ts';

type Lien = Entity<'educatrice_installation'>;

/** The e-mails that the system sends a user by itself. */
@Component({
  selector: 'app-notifications-utilisateur',
  template: `
    @if (!isBC) {
      <button matButton="outlined" type="button" (click)="selectInstallations()">
        <app-icon name="fa-filter" />
        Filtre par installation
      </button>
    }
    <table>
      <thead>
        <tr>
          <th>Notification</th>
        </tr>
      </thead>
      <tbody>
        @for (one of notifications(); track one.description) {
          <tr>
            <td>
              <mat-checkbox [checked]="one.selected" (change)="one.toggle()">{{
                one.description
              }}</mat-checkbox>
            </td>
          </tr>
        } @empty {
          <tr>
            <td>Aucune alerte n'est activée. Activez-les dans « Réglages », « Paramètres », « Alertes ».</td>
          </tr>
        }
      </tbody>
    </table>
  `,
  styleUrl: './tableau.scss',
  imports: [Icon, MatButton, MatCheckbox],
})
export class Notifications {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(DossierUtilisateur);
  private readonly security = inject(Security);
  protected readonly isBC = this.security.isBC();

  private readonly liens = live(() =>
    this.datacontext.dispo.getAllEducatriceInstallationSync(this.dossier.id),
  );
  /** What the mark of leave requests says while no installation is linked. */
  private readonly unlinked = linkedSignal({ source: this.dossier.cancels, computation: () => true });

  protected readonly notifications = live(() => {
    const alertes = this.datacontext.rappel
      .getAllLocalRappelBc({ predicate: { statut: { in: [1, 2] } } })
      // It has its own declaration form.
      .filter(({ rappel_id }) => rappel_id !== alerte.declarationPositive)
      .map(({ rappel_id, rappel }) => ({
        description: rappel?.description ?? '',
        selected: !!this.datacontext.rappel.getLocalRappelPersonneById(rappel_id!, this.dossier.id),
        toggle: () => this.toggle(rappel_id!),
      }));
    const conges = {
      description: 'Demandes de congés',
      selected: this.hasConges(),
      toggle: () => void this.toggleConges(),
    };
    return [...alertes, ...(this.isBC ? [] : [conges])].sort((a, b) =>
      a.description.localeCompare(b.description, 'fr'),
    );
  });

  /** The links of a person are also the filter of what she is told of. Those that come back are as they were. */
  protected readonly selectInstallations = once(async () => {
    const { dispo } = this.datacontext;
    const { id: personneId } = this.dossier;
    const lienOf = (installationId: number, deleted?: boolean) =>
      dispo.getLocalEducatriceInstallation(personneId, installationId, deleted);
    const items = this.security
      .getInstallations()
      .map(({ id, nom }) => ({ id, description: nom ?? '', selected: !!lienOf(id) }));
    const chosen = await this.common.showUibModal(SelectMultipleItems<(typeof items)[number]>, {
      title: 'Installations',
      message:
        "Le filtre par installation s'applique aux alertes suivantes : Alerte d'une déclaration positive sur le formulaire COVID-19, Demandes de congés, Tous les dépassements de X heures, Réponses SMS",
      gridName: 'Installations',
      items,
      keepsOnLeave: true,
    });
    if (!chosen) return;
    const demande_conge = this.hasConges();
    for (const item of items) {
      const lien = lienOf(item.id);
      if (chosen.includes(item)) {
        if (lien) continue;
        const isNew = !lienOf(item.id, true);
        const added = dispo.createEducatriceInstallation(personneId, item.id);
        if (isNew) added.demande_conge = demande_conge;
      } else if (lien) dispo.removeEducatriceInstallation(lien);
    }
  });

  private hasConges(): boolean {
    const liens: readonly Lien[] = this.liens();
    return liens.length ? liens.every(({ demande_conge }) => demande_conge) : this.unlinked();
  }

  private toggle(rappelId: number): void {
    const { rappel } = this.datacontext;
    const held = rappel.getLocalRappelPersonneById(rappelId, this.dossier.id);
    if (held) rappel.removeRappelPersonne(held);
    else rappel.createRappelPersonne(rappelId, this.dossier.id);
  }

  private async toggleConges(): Promise<void> {
    const selected = !this.hasConges();
    this.unlinked.set(selected);
    for (const lien of this.liens()) lien.demande_conge = selected;
    if (selected && !this.liens().length) {
      await this.confirmDialog.show(
        'Vous devez sélectionner au moins une installation pour sauvegarder cette notification.',
      );
    }
  }
}
