import { Component, type WritableSignal, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import type { Entity } from '#domain/entities/index';
import { SearchBox } from '#kit/fields/searchBox';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';

type Modele = Entity<'rapport_visite'>;

export interface Proprietaire {
  readonly id: string;
  readonly nom: string;
  /** One of the signed-in user's own home daycares. */
  readonly isMine: boolean;
}

export interface Choix {
  readonly modele: Modele;
  readonly proprietaireId: string;
}

interface Params {
  readonly modeles: readonly Modele[];
  /** The one that is chosen; the screen behind the dialog keeps it for the next report. */
  readonly modele: WritableSignal<Modele | undefined>;
  /** Only one: there is nothing to choose. */
  readonly proprietaires: readonly Proprietaire[];
  readonly isInspection: boolean;
  /** Whether the user sees her own home daycares only; the list behind the dialog follows. */
  readonly showMine: WritableSignal<boolean>;
}

/** A new report: which template, then about whom. */
@Component({
  selector: 'app-ajout-rapport',
  templateUrl: './ajout.html',
  styleUrl: './ajout.scss',
  imports: [MatButton, MatButtonToggle, MatButtonToggleGroup, ModalFrame, SearchBox],
})
export class AjoutRapport {
  readonly modal = inject<Modal<Params, Choix>>(Modal);
  private readonly params = this.modal.params;
  protected readonly modeles = this.params.modeles;
  protected readonly isInspection = this.params.isInspection;
  private readonly isFixed = this.params.proprietaires.length === 1;

  protected readonly etape = signal<'modele' | 'proprietaire' | 'fin'>('modele');
  protected readonly modele = this.params.modele;
  protected readonly proprietaire = signal(this.isFixed ? this.params.proprietaires[0] : undefined);
  protected readonly showMine = this.params.showMine;
  protected readonly recherche = signal('');
  protected readonly proprietaires = computed(() => {
    // Capitals don't matter here, accents do.
    const search = this.recherche().trim().toLowerCase();
    return this.params.proprietaires.filter(
      ({ nom, isMine }) => (isMine || !this.showMine()) && nom.toLowerCase().includes(search),
    );
  });
  protected readonly canGoOn = computed(() =>
    this.etape() === 'modele' ? !!this.modele() : !!this.proprietaire(),
  );

  protected chooseModele(modele: Modele): void {
    this.modele.set(modele);
    this.suivant();
  }

  protected chooseProprietaire(proprietaire: Proprietaire): void {
    this.proprietaire.set(proprietaire);
    this.suivant();
  }

  protected suivant(): void {
    this.etape.set(this.etape() === 'modele' && !this.isFixed ? 'proprietaire' : 'fin');
  }

  protected precedent(): void {
    this.etape.set(this.etape() === 'fin' && !this.isFixed ? 'proprietaire' : 'modele');
  }

  protected ajouter(): void {
    const [modele, proprietaire] = [this.modele(), this.proprietaire()];
    if (modele && proprietaire) this.modal.close({ modele, proprietaireId: proprietaire.id });
  }
}
