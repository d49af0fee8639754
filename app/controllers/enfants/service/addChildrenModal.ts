import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { etat, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { GridColumn } from '#kit/grid/column';
import { Grid } from '#kit/grid/grid';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { today } from '#kit/timing/house';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { once } from '../../../layout/once.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { creerEntente } from './ententes.ts';

/** A child as somebody types her in. */
interface Ligne {
  readonly id: number;
  prenom: string | null;
  nom: string | null;
  date_debut: Date | null;
  installation_id: number | null;
  mf_id: string | null;
  parent1_prenom: string | null;
  parent1_nom: string | null;
  parent2_prenom: string | null;
  parent2_nom: string | null;
}

const missing = (message: string) => (value: unknown) => (value ? null : message);
const isEmpty = ({ prenom, nom, parent1_prenom, parent1_nom, parent2_prenom, parent2_nom }: Ligne) =>
  ![prenom, nom, parent1_prenom, parent1_nom, parent2_prenom, parent2_nom].some(Boolean);

/**
 * Several new children at once, each with her parents and an agreement from Monday to Friday:
 * `common.showUibModal(AddChildrenModal, undefined, { windowClass: 'add-children-modal' })` gives true when they are saved.
 */
@Component({
  selector: 'app-add-children-modal',
  template: `
    <app-modal title="Ajout d'enfants" [leave]="close">
      @if (isBusy()) {
        <app-dots label="Enregistrement" />
      } @else {
        <div class="outils">
          <button matButton="filled" type="button" (click)="save()">Enregistrer</button>
          <button matButton type="button" (click)="add()"><app-icon name="fa-plus" /> Ajouter</button>
        </div>
        @if (selected(); as ligne) {
          <p class="avis" role="status">
            {{ ligne.prenom }} {{ ligne.nom }}
            <button matIconButton type="button" aria-label="Masquer" (click)="selection.set([])">
              <app-icon name="fa-times" />
            </button>
          </p>
        }
        <app-grid label="Enfants" [rows]="lignes()" [options]="grille" [(selection)]="selection" />
      }
    </app-modal>
  `,
  styles: `
    .outils {
      display: flex;
      gap: 8px;
      margin-bottom: 8px;
    }
    .avis {
      display: flex;
      align-items: center;
      justify-content: space-between;
      margin: 0 0 8px;
      padding-inline-start: 12px;
      border-radius: 8px;
      background: var(--app-info-ground);
      color: var(--app-info);
    }
  `,
  imports: [Dots, Grid, Icon, MatButton, MatIconButton, ModalFrame],
})
export class AddChildrenModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();
  private readonly security = inject(Security);
  readonly modal = inject<Modal<void, boolean>>(Modal);

  protected readonly isBusy = signal(false);
  protected readonly lignes = signal<readonly Ligne[]>([1, 2, 3].map((id) => this.nouvelle(id)));
  protected readonly selection = signal<readonly Ligne[]>([]);
  protected readonly selected = computed(() => this.selection().find(({ prenom, nom }) => prenom || nom));
  protected readonly grille = this.datacontext.getGridOptions<Ligne>({
    hideToolbar: true,
    height: '400px',
    columns: this.columns().map((column) => ({
      width: 150,
      editable: true,
      sortable: false,
      filterable: false,
      ...column,
    })),
  });

  protected add(): void {
    this.lignes.update((lignes) => [...lignes, this.nouvelle(lignes.length + 1)]);
  }

  protected readonly close = (): void => {
    this.edition.cancel(true);
    this.modal.close();
  };

  protected readonly save = once(async () => {
    const lignes = this.lignes().filter((ligne) => !isEmpty(ligne));
    const problem = this.problemOf(lignes);
    if (problem) return void (await this.confirmDialog.show(problem));
    this.isBusy.set(true);
    try {
      const bc_id = (await this.datacontext.personne.getResponsableConnected())?.bc_id ?? null;
      for (const ligne of lignes) this.create(ligne, bc_id);
      if (await this.edition.save()) this.modal.close(true);
    } finally {
      // What was refused is made anew from the rows, which stay.
      this.edition.cancel(true);
      this.isBusy.set(false);
    }
  });

  private problemOf(lignes: readonly Ligne[]): string | undefined {
    if (!lignes.length) return "Aucun enfant n'est inscrit.";
    return lignes
      .flatMap((ligne) =>
        this.columns().map(({ check, field }) => check?.(ligne[field as keyof Ligne], ligne)),
      )
      .find((text) => !!text) as string | undefined;
  }

  private create(ligne: Ligne, bc_id: number | null): void {
    const { enfant: enfants, personne: personnes } = this.datacontext;
    const { prenom, nom, date_debut, installation_id, mf_id } = ligne;
    const enfant = Object.assign(personnes.create(), {
      prenom,
      nom,
      bc_id,
      installation_id,
      mf_id,
      personne_type_id: typePersonne.enfant,
      statut: etat.actif,
      date_embauche: date_debut,
    });
    enfants.getOrCreate(enfant.id!);
    creerEntente(
      this.datacontext,
      enfant.id!,
      { installation_id, mf_id, date_debut },
      this.security.isSchool(),
    );
    this.createParent(enfant, ligne.parent1_prenom, ligne.parent1_nom);
    this.createParent(enfant, ligne.parent2_prenom, ligne.parent2_nom);
  }

  private createParent(enfant: Entity<'personne'>, prenom: string | null, nom: string | null): void {
    if (!prenom && !nom) return;
    const { personne, personne_lien } = this.datacontext;
    const parent = Object.assign(personne.create(), {
      prenom,
      nom,
      bc_id: enfant.bc_id,
      personne_type_id: typePersonne.parent,
      statut: etat.actif,
    });
    personne_lien.create(enfant, parent, 1);
  }

  private nouvelle(id: number): Ligne {
    return {
      id,
      prenom: null,
      nom: null,
      date_debut: today(),
      installation_id: this.security.getInstallationId(),
      mf_id: null,
      parent1_prenom: null,
      parent1_nom: null,
      parent2_prenom: null,
      parent2_nom: null,
    };
  }

  private columns(): GridColumn<Ligne>[] {
    const named = (rows: readonly { readonly id: string | number | null; readonly nom: string | null }[]) =>
      rows.map(({ id, nom }) => ({ value: id, text: nom ?? '' }));
    const { installation, milieu_familial } = this.datacontext;
    return [
      { field: 'prenom', title: 'Prénom', check: missing('Le prénom est obligatoire.') },
      { field: 'nom', title: 'Nom', check: missing('Le nom est obligatoire.') },
      {
        field: 'date_debut',
        title: 'Début fréquentation',
        kind: 'date',
        check: missing('Le début de la fréquentation est obligatoire.'),
      },
      {
        field: 'installation_id',
        title: 'Installation',
        values: named(installation.base.getAllLocalSync({ order: 'nom' })),
        check: missing("L'installation est obligatoire."),
      },
      {
        field: 'mf_id',
        title: 'Groupe',
        values: named(milieu_familial.getActiveLocal()),
      },
      { field: 'parent1_prenom', title: 'Prénom', heading: 'Parent 1' },
      { field: 'parent1_nom', title: 'Nom', heading: 'Parent 1' },
      { field: 'parent2_prenom', title: 'Prénom', heading: 'Parent 2' },
      { field: 'parent2_nom', title: 'Nom', heading: 'Parent 2' },
    ];
  }
}
