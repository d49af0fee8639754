import { Component, DestroyRef, type OnInit, inject, input, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { de, prenomNom } from '#domain/rules/noms';
import { Grid } from '#kit/grid/grid';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Puce } from '../../../services/puces/puceDialog.ts';
import { SynchroService } from '../../../services/synchroService.ts';
import { AjoutModele, ChoixPuce, DetailModele } from './dialogues.ts';
import { type ModeleAcces, Puces } from './puces.ts';

/** Whose badge it is, and how the server gives, exchanges and takes it. */
export interface Porteur {
  readonly personne: Pick<Entity<'personne'>, 'nom' | 'prenom'>;
  /** Else a child's contact. */
  readonly isEmploye: boolean;
  readonly current: () => Promise<Puce | null>;
  /** False: she can't have one yet, and was told why. */
  readonly mayHave?: () => Promise<boolean>;
  readonly give: (puce: Puce) => Promise<unknown>;
  readonly exchange: (old: Puce, puce: Puce) => Promise<void>;
  readonly take: (puce: Puce) => Promise<void>;
  readonly addModele: (puce: Puce, modele: ModeleAcces) => Promise<void>;
}

/** An access badge and the doors that it opens: `<app-puce-acces [porteur]="porteur" [isAdmin]="isAdmin()" />`. */
@Component({
  selector: 'app-puce-acces',
  templateUrl: './puceAcces.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 8px;
    }
    h4 {
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    p {
      margin: 0;
    }
    .barre {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
    }
  `,
  imports: [Grid, Icon, MatButton, MatIconButton],
})
export class PuceAcces implements OnInit {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly owner = inject(DestroyRef);
  private readonly puces = inject(Puces);
  private readonly synchroService = inject(SynchroService);
  readonly porteur = input.required<Porteur>();
  readonly isAdmin = input(false);

  /** Undefined until the server has said it: nobody must give a second one meanwhile. */
  protected readonly puce = signal<Puce | null | undefined>(undefined);
  protected readonly modeles = signal<readonly ModeleAcces[]>([]);
  protected readonly grille = inject(Datacontext).getGridOptions<ModeleAcces>({
    hideToolbar: true,
    key: 'HoraireInstallationId',
    columns: [
      { field: 'NomInstallation', title: 'Installation' },
      { field: 'NomPorte', title: 'Porte' },
      { field: 'Description', title: "Modèle d'accès" },
    ],
  });

  ngOnInit(): void {
    void this.load();
  }

  private async load(): Promise<void> {
    this.puce.set(await this.porteur().current());
    await this.loadModeles();
  }

  /** A badge that opens nothing is hardly meant so. */
  private async loadModeles(): Promise<void> {
    const puce = this.puce();
    this.modeles.set(puce ? await this.puces.modelesOf(puce.id) : []);
    // Whoever has left the file by now is asked nothing.
    if (!puce || this.modeles().length || !this.isAdmin() || this.owner.destroyed) return;
    const message = `${this.porteur().isEmploye ? 'Cette' : 'La'} personne a une puce d'accès d'assignée alors qu'il n'y a aucun modèle d'accès d'associé, alors elle ne pourra accéder à aucune porte de vos installations.\n\nVoulez-vous ajouter un modèle ?`;
    if (await this.confirmDialog.agrees(message)) await this.addModele();
  }

  protected readonly syncDoor = once(() => this.synchroService.doorMenu());

  protected readonly add = once(async () => {
    if ((await this.porteur().mayHave?.()) === false) return;
    const puce = (await this.common.showUibModal(ChoixPuce, { current: null }))?.puce;
    if (!puce) return;
    await this.change(this.porteur().give(puce));
    this.puce.set(puce);
    await this.loadModeles();
  });

  protected readonly replace = once(async () => {
    const current = this.puce();
    if (!current) return;
    const answer = await this.common.showUibModal(ChoixPuce, {
      current,
      isEmploye: this.porteur().isEmploye,
    });
    if (answer?.remove) return this.remove(current);
    if (!answer?.puce) return;
    await this.change(this.porteur().exchange(current, answer.puce));
    this.puce.set(answer.puce);
    await this.loadModeles();
  });

  protected readonly addModele = once(async () => {
    const puce = this.puce();
    if (!puce) return;
    const modele = await this.common.showUibModal(AjoutModele, { carried: this.modeles() });
    if (!modele) return;
    await this.change(this.porteur().addModele(puce, modele));
    this.modeles.set(await this.puces.modelesOf(puce.id));
  });

  /** Of an employee's doors the administration alone reads more than their names. */
  protected async show(modele: ModeleAcces): Promise<void> {
    if (this.porteur().isEmploye && !this.isAdmin()) return;
    const puce = this.puce();
    const isRemoved = await this.common.showUibModal(DetailModele, { modele, canRemove: this.isAdmin() });
    if (!isRemoved || !puce) return;
    const message = `Voulez-vous dissocier le modèle ${modele.Description} de la puce d'accès ${puce.name} ${de(prenomNom(this.porteur().personne))}?`;
    if (!(await this.confirmDialog.agrees(message))) return;
    await this.change(this.puces.removeModele(puce.id, modele));
    await this.loadModeles();
  }

  private async remove(puce: Puce): Promise<void> {
    const message = `Voulez-vous dissocier la puce d'accès ${puce.name} ${de(prenomNom(this.porteur().personne))} et tous les modèles d'accès associés?`;
    if (!(await this.confirmDialog.agrees(message))) return;
    await this.change(this.porteur().take(puce));
    this.puce.set(null);
    this.modeles.set([]);
  }

  /** A refusal mostly means that somebody else changed the badge meanwhile: the server's state shows then. */
  private async change(work: Promise<unknown>): Promise<void> {
    try {
      await work;
    } catch (error) {
      await this.load();
      throw error;
    }
  }
}
