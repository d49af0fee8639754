import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { de, prenomNom } from '#domain/rules/noms';
import { Grid } from '#kit/grid/grid';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { inventoryMonth } from '../../../services/puces/puceDialog.ts';
import { ChoixPuce } from '../../puces/service/dialogues.ts';
import { type Porteur, PuceAcces } from '../../puces/service/puceAcces.ts';
import { DossierEmploye } from './dossier.ts';
import { type PuceEmploye, PucesEmploye, isPresence } from './pucesEmploye.ts';

/** The badges of an employee: one that opens doors, and those by which attendance is taken. */
@Component({
  selector: 'app-puces-employe',
  template: `
    <app-puce-acces [porteur]="porteur" [isAdmin]="isAdmin()" />
    <div>
      <h4>Puces de présence</h4>
      @if (puces(); as puces) {
        @if (puces.length) {
          <app-grid
            label="Puces de présence"
            [rows]="puces"
            [options]="grille"
            (picked)="replace($event.row)"
          />
        } @else if (!isAdmin()) {
          <p>Aucune puce associée</p>
        }
      }
      @if (isAdmin()) {
        <button matButton="outlined" type="button" aria-label="Ajouter une puce de présence" (click)="add()">
          <app-icon name="fa-plus" />
          Ajouter
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(360px, 100%), 1fr));
      gap: 24px;
    }
    h4 {
      margin: 0 0 8px;
      font: var(--mat-sys-title-small);
    }
    button {
      margin-top: 8px;
    }
  `,
  imports: [Grid, Icon, MatButton, PuceAcces],
})
export class Puces {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly dossier = inject(DossierEmploye);
  private readonly service = inject(PucesEmploye);

  protected readonly isAdmin = computed(() => this.dossier.droits().isAdmin);
  protected readonly puces = signal<readonly PuceEmploye[] | null>(null);
  protected readonly grille = inject(Datacontext).getGridOptions<PuceEmploye>({
    hideToolbar: true,
    selectable: 'cell',
    sort: { field: 'name' },
    columns: [
      { field: 'name', title: 'Puce' },
      { field: 'date', title: 'Date', format: (date) => inventoryMonth(date as string) },
      { field: 'NomInstallation', title: 'Installation' },
    ],
  });
  protected readonly porteur = this.porteurEmploye();

  constructor() {
    void this.load();
  }

  protected readonly add = once(async () => {
    const chosen = await this.common.showUibModal(ChoixPuce, { current: null, presence: true });
    if (chosen?.puce) await this.change(this.service.setPuceEmploye(this.employe, chosen.puce));
  });

  /** Or takes it away. Whoever may not change badges sees them only. */
  protected async replace(current: PuceEmploye): Promise<void> {
    if (!this.isAdmin()) return;
    const chosen = await this.common.showUibModal(ChoixPuce, { current, isEmploye: true, presence: true });
    if (chosen?.remove) return this.remove(current);
    if (!chosen?.puce) return;
    await this.change(this.service.echangePucePresenceEmploye(this.employe, current, chosen.puce));
  }

  private get employe() {
    return this.dossier.employe()!;
  }

  private async remove(puce: PuceEmploye): Promise<void> {
    const message = `Voulez-vous dissocier la puce de présence ${puce.name} ${de(prenomNom(this.employe))}?`;
    if (await this.confirmDialog.agrees(message))
      await this.change(this.service.removePuce(this.employe, puce));
  }

  /** Shows what the server has afterwards, also when it refused. */
  private async change(work: Promise<void>): Promise<void> {
    try {
      await work;
    } finally {
      await this.load();
    }
  }

  private async load(): Promise<void> {
    this.puces.set((await this.service.getPuce(this.employe)).filter(isPresence));
  }

  private porteurEmploye(): Porteur {
    const { employe, service } = this;
    const current = async () => (await service.getPuce(employe)).find((puce) => !isPresence(puce)) ?? null;
    return {
      personne: employe,
      isEmploye: true,
      current,
      give: (puce) => service.setPuceAccesEmploye(employe, puce),
      exchange: (old, puce) => service.echangePuceAcces(employe, old, puce),
      take: async () => {
        const puce = await current();
        if (puce) await service.removePuce(employe, puce);
      },
      addModele: (puce, modele) => service.addModelePuceAccesEmploye(employe, puce, modele),
    };
  }
}
