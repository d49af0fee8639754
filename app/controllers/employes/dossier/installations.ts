import { Component, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { live } from '#kit/entities/live';
import { type Choice, ChoiceField } from '#kit/fields/choice';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { DossierEmploye } from './dossier.ts';

type Lien = Entity<'educatrice_installation'>;

@Component({
  selector: 'app-choix-installation',
  template: `
    <app-modal title="Installations">
      <app-choice label="Installation" [choices]="modal.params" [(value)]="chosen" />
      <button modalActions matButton="filled" type="button" (click)="modal.close(chosen() ?? undefined)">
        OK
      </button>
    </app-modal>
  `,
  imports: [ChoiceField, MatButton, ModalFrame],
})
class ChoixInstallation {
  readonly modal = inject<Modal<readonly Choice<number>[], number>>(Modal);
  protected readonly chosen = signal<number | null>(this.modal.params[0]?.value ?? null);
}

/** The sites where an employee works. */
@Component({
  selector: 'app-installations-employe',
  template: `
    <table>
      <thead>
        <tr>
          <th>Installation</th>
          <th><span class="cdk-visually-hidden">Supprimer</span></th>
        </tr>
      </thead>
      <tbody>
        @for (lien of liens(); track lien.installation_id) {
          <tr>
            <td>{{ lien.installation?.nom }}</td>
            <td>
              @if (dossier.droits().seesAll) {
                <button
                  matIconButton
                  type="button"
                  [attr.aria-label]="'Supprimer ' + lien.installation?.nom"
                  (click)="deleteRow(lien)"
                >
                  <app-icon name="fa-trash" />
                </button>
              }
            </td>
          </tr>
        } @empty {
          <tr>
            <td colspan="2">Aucune installation</td>
          </tr>
        }
      </tbody>
    </table>
    @if (dossier.droits().seesAll) {
      <button matButton="filled" type="button" (click)="openAddInstallation()">
        <app-icon name="fa-plus" />
        Ajouter
      </button>
    }
  `,
  styles: `
    table {
      width: min(560px, 100%);
      margin-bottom: 12px;
      border-collapse: collapse;
    }
    th,
    td {
      height: 48px;
      border-bottom: 1px solid var(--app-line);
      text-align: start;
    }
    td:last-child {
      width: 48px;
    }
  `,
  imports: [Icon, MatButton, MatIconButton],
})
export class Installations {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  protected readonly dossier = inject(DossierEmploye);

  protected readonly liens = live(() =>
    this.datacontext.dispo
      .getAllEducatriceInstallationSync(this.dossier.id)
      .sort((a, b) => (a.installation?.nom ?? '').localeCompare(b.installation?.nom ?? '', 'fr')),
  );

  protected async openAddInstallation(): Promise<void> {
    const taken = new Set(this.liens().map(({ installation_id }) => installation_id));
    const offered = this.datacontext.installation
      .getAllLocalSync()
      .filter(({ id }) => !taken.has(id))
      .map(({ id, nom }) => ({ value: id!, text: nom ?? '' }));
    const id = await this.common.showUibModal(ChoixInstallation, offered, { popover: true });
    if (id) this.datacontext.dispo.createEducatriceInstallation(this.dossier.id, id);
  }

  protected deleteRow(lien: Lien): void {
    this.datacontext.dispo.removeEducatriceInstallation(lien);
  }
}
