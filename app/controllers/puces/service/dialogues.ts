import { DatePipe } from '@angular/common';
import { Component, computed, inject, resource, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { SearchBox } from '#kit/fields/searchBox';
import { Dots } from '#kit/loading/dots';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { type Puce, freePuces, inventoryMonth } from '../../../services/puces/puceDialog.ts';
import { type ModeleAcces, Puces, joursAcces } from './puces.ts';

interface ChosenPuce {
  readonly puce?: Puce;
  readonly remove?: true;
}

interface Wanted {
  /** The badge that another one replaces. */
  readonly current: Puce | null;
  readonly isEmploye?: boolean;
  /** Attendance badges, in place of those that open doors. */
  readonly presence?: boolean;
}

/** A badge that nobody has: the first one of a person, or another in the place of hers. */
@Component({
  selector: 'app-choix-puce',
  template: `
    <app-modal
      title="Puce"
      [canDelete]="!!current"
      deleteLabel="Retirer la puce"
      (deleted)="modal.close({ remove: true })"
    >
      <app-search-box
        entryId="TextboxPuceSearch"
        label="Rechercher un numéro"
        delay="500"
        [(value)]="free.recherche"
      />
      <header>
        <h3>
          @if (!current) {
            Associer une puce
          } @else if (modal.params.isEmploye) {
            Remplacer la puce {{ current.name }} par
          } @else {
            Remplacer la puce : {{ current.name }}
          }
        </h3>
        @if (modal.params.presence) {
          <small>Date d'inventaire</small>
        }
      </header>
      @if (free.puces.error()) {
        <p role="alert">Les puces n'ont pas pu être chargées.</p>
      } @else if (free.puces.isLoading()) {
        <app-dots />
      }
      <ul class="choices">
        @for (puce of trouvees(); track puce.id) {
          <li>
            <button type="button" (click)="modal.close({ puce })">
              {{ puce.name }}
              @if (modal.params.presence && puce.date) {
                <small>{{ inventoryMonth(puce.date) }}</small>
              }
            </button>
          </li>
        } @empty {
          @if (free.puces.hasValue()) {
            <li>Aucune puce disponible</li>
          }
        }
      </ul>
    </app-modal>
  `,
  styles: `
    header {
      display: flex;
      justify-content: space-between;
      align-items: baseline;
      gap: 12px;
      padding: 12px;
    }
    h3 {
      margin: 0;
      font: var(--mat-sys-title-medium);
    }
    small {
      font-weight: 600;
    }
  `,
  imports: [Dots, ModalFrame, SearchBox],
})
export class ChoixPuce {
  readonly modal = inject<Modal<Wanted, ChosenPuce>>(Modal);
  protected readonly current = this.modal.params.current;
  protected readonly inventoryMonth = inventoryMonth;
  protected readonly free = freePuces(this.modal.params.presence);
  protected readonly trouvees = computed(() =>
    this.free
      .trouvees()
      .toSorted((a, b) => (a.name ?? '').localeCompare(b.name ?? '', 'fr', { numeric: true })),
  );
}

/** One more door for a badge. */
@Component({
  selector: 'app-ajout-modele',
  template: `
    <app-modal title="Puce">
      @if (modeles.error()) {
        <p role="alert">Les modèles d'accès n'ont pas pu être chargés.</p>
      } @else if (modeles.isLoading()) {
        <app-dots />
      } @else if (choix().length) {
        <app-choice label="Modèles d'accès" empty="" [choices]="choix()" [(value)]="chosen" />
      } @else {
        <p>Tous les modèles d'accès disponibles sont associés.</p>
      }
      <button modalActions matButton="filled" type="button" [disabled]="!chosen()" (click)="choose()">
        Enregistrer
      </button>
    </app-modal>
  `,
  imports: [ChoiceField, Dots, MatButton, ModalFrame],
})
export class AjoutModele {
  private readonly service = inject(Puces);
  readonly modal = inject<Modal<{ readonly carried: readonly ModeleAcces[] }, ModeleAcces>>(Modal);
  protected readonly chosen = signal<number | null>(null);
  protected readonly modeles = resource({ loader: () => this.service.modeles() });
  protected readonly choix = computed(() => {
    const carried = new Set(this.modal.params.carried.map(({ HoraireInstallationId: id }) => id));
    return (this.modeles.hasValue() ? this.modeles.value() : [])
      .filter(({ HoraireInstallationId: id }) => !carried.has(id))
      .map((modele) => ({
        value: modele.HoraireInstallationId,
        text: [modele.NomInstallation, modele.NomPorte, modele.Description].filter(Boolean).join(' - '),
      }))
      .sort((a, b) => a.text.localeCompare(b.text, 'fr'));
  });

  protected choose(): void {
    this.modal.close(this.modeles.value()?.find(({ HoraireInstallationId: id }) => id === this.chosen()));
  }
}

/** When a badge opens a door. */
@Component({
  selector: 'app-detail-modele',
  template: `
    <app-modal title="Puce" [canDelete]="modal.params.canRemove" (deleted)="modal.close(true)">
      <h3>Modèle d'accès sélectionné</h3>
      <p>Installation : {{ modele.NomInstallation }}</p>
      <p>Porte : {{ modele.NomPorte }}</p>
      <p>Modèle d'accès : {{ modele.Description }}</p>
      <p>Heure de début : {{ modele.Debut | date: 'HH:mm' }}</p>
      <p>Heure de fin : {{ modele.Fin | date: 'HH:mm' }}</p>
      <p>Jours d'accès : {{ jours }}</p>
    </app-modal>
  `,
  styles: `
    h3 {
      margin: 0 0 12px;
      font: var(--mat-sys-title-medium);
    }
    p {
      margin: 4px 0;
    }
  `,
  imports: [DatePipe, ModalFrame],
})
export class DetailModele {
  readonly modal = inject<Modal<{ readonly modele: ModeleAcces; readonly canRemove: boolean }, true>>(Modal);
  protected readonly modele = this.modal.params.modele;
  protected readonly jours = joursAcces(this.modele);
}
