import { Component, computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { matches } from '#kit/text/fold';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { faceOf } from '../../../services/grids.ts';
import { conditions } from './conditions.ts';

type Enfant = Entity<'personne'>;
type Groupe = Entity<'milieu_familial'>;

interface NouveauRemplacement {
  readonly enfant: Enfant;
  readonly groupe: Groupe;
  readonly type_envoi: number;
}

/** A child, then a group, then the days: who else is offered a place that falls free. */
@Component({
  selector: 'app-nouveau-remplacement-modal',
  templateUrl: './nouveauRemplacementModal.html',
  styleUrl: './nouveauRemplacementModal.scss',
  imports: [Avatar, ModalFrame, SearchBox],
})
export class NouveauRemplacementModal {
  private readonly confirmDialog = inject(ConfirmDialog);
  readonly modal = inject<
    Modal<
      {
        readonly enfants: readonly Enfant[];
        readonly groupes: readonly Groupe[];
        readonly cadres: boolean;
        readonly isListed: (enfant: Enfant, groupe: Groupe) => boolean;
      },
      NouveauRemplacement
    >
  >(Modal);

  protected readonly conditions = conditions;
  protected readonly recherche = signal('');
  protected readonly enfant = signal<Enfant | null>(null);
  protected readonly groupe = signal<Groupe | null>(null);
  protected readonly enfants = computed(() =>
    this.modal.params.enfants.filter((enfant) => matches(prenomNom(enfant), this.recherche())),
  );
  protected readonly groupes = computed(() =>
    this.modal.params.groupes.filter(({ nom }) => matches(nom, this.recherche())),
  );

  protected readonly face = (enfant: Enfant) => faceOf(enfant, this.modal.params.cadres);

  protected chooseEnfant(enfant: Enfant): void {
    this.recherche.set('');
    this.enfant.set(enfant);
  }

  protected async chooseGroupe(groupe: Groupe): Promise<void> {
    const enfant = this.enfant()!;
    if (!this.modal.params.isListed(enfant, groupe)) return this.groupe.set(groupe);
    await this.confirmDialog.show({
      title: 'Avertissement',
      message: `${enfant.nomcomplet} est déjà présent dans le groupe '${groupe.nom}'. Veuillez choisir un autre groupe.`,
      okLabel: 'Changer le groupe',
    });
  }

  protected finish(type_envoi: number): void {
    this.modal.close({ enfant: this.enfant()!, groupe: this.groupe()!, type_envoi });
  }
}
