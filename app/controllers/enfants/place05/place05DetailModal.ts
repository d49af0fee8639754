import { Component, Injectable, computed, inject, resource } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { phonenumber } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { getUrlGoogleMaps } from '../../../common/maps.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { Fiche } from '../../../layout/fiche/fiche.ts';
import { Tiroir } from '../../../layout/fiche/tiroir.ts';
import { type ContactAttente, Place05Service } from '../../../services/place05Service.ts';
import { jourOf } from './textes.ts';

interface Params {
  readonly id: number;
  readonly title: string;
}

/** The child that the dialog shows, for its sections. */
@Injectable()
class Attente {
  private readonly service = inject(Place05Service);
  private readonly id = inject<Modal<Params>>(Modal).params.id;
  readonly detail = resource({ loader: () => this.service.getChildDetail(this.id) });
  readonly child = computed(() => (this.detail.hasValue() && this.detail.value()) || undefined);
}

@Component({
  selector: 'app-attente-informations',
  template: `
    @if (attente.child(); as child) {
      @for (carte of cartes(); track $index) {
        <dl>
          @for (ligne of carte; track ligne[0]) {
            <div>
              <dt>{{ ligne[0] }}</dt>
              <dd>{{ ligne[1] || '–' }}</dd>
            </div>
          }
        </dl>
      }
    }
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(220px, 100%), 1fr));
      gap: 16px;
      margin: 0;

      & + dl {
        margin-top: 20px;
        padding-top: 20px;
        border-top: 1px solid var(--app-line);
      }
    }
    dt {
      color: var(--app-quiet);
    }
    dd {
      margin: 0;
      font-weight: 600;
      overflow-wrap: anywhere;
    }
  `,
})
class InformationsGenerales {
  protected readonly attente = inject(Attente);
  protected readonly cartes = computed(() => {
    const child = this.attente.child()!;
    return [
      [
        ['Prénom', child.prenom],
        ['Nom', child.nom],
        ['Naissance', jourOf(child.dateNaissance)],
        ['Sexe', child.sexe],
        child.neeHorsQuebec ? ['Necsg', child.necsg] : ['Nirec', child.nirec],
      ],
      [
        ['Inscription', jourOf(child.inscription)],
        ['Installation souhaitée', child.installationSouhaite],
      ],
    ];
  });
}

@Component({
  selector: 'app-attente-contacts',
  template: `
    <ul>
      @for (contact of contacts(); track contact.id) {
        <li>
          <p class="nom">
            <b>{{ contact.nom }} {{ contact.prenom }}</b>
            <b>{{ contact.lien }}</b>
          </p>
          @for (telephone of telephonesOf(contact); track $index) {
            <a [href]="'tel:' + telephone.numero">
              <app-icon [name]="telephone.icone" [label]="telephone.nom" />
              {{ phonenumber(telephone.numero) }}
            </a>
          }
          @if (contact.courriel) {
            <a [href]="'mailto:' + contact.courriel"
              ><app-icon name="fa-envelope" /> {{ contact.courriel }}</a
            >
          }
          @if (adresseOf(contact); as adresse) {
            <a target="_blank" rel="noopener" [href]="carteOf(contact)">
              <app-icon name="fa-map-marker-alt" /> {{ adresse }}
            </a>
          }
        </li>
      } @empty {
        <li>Aucun contact.</li>
      }
    </ul>
  `,
  styles: `
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: grid;
      justify-items: start;
      padding: 12px 0;
      border-top: 1px solid var(--app-line);
    }
    .nom {
      display: flex;
      justify-content: space-between;
      gap: 12px;
      width: 100%;
      margin: 0 0 4px;
    }
    a {
      display: flex;
      align-items: center;
      gap: 8px;
      min-height: 44px;
      color: var(--mat-sys-primary);
      overflow-wrap: anywhere;
    }
  `,
  imports: [Icon],
})
class Contacts {
  private readonly attente = inject(Attente);
  protected readonly phonenumber = phonenumber;
  protected readonly contacts = computed(() => {
    const child = this.attente.child();
    return [child?.demandeur, child?.secondParent].filter((contact) => !!contact);
  });

  protected telephonesOf({ noTelephone, noTravail, noCellulaire, noAutre }: ContactAttente) {
    return [
      { numero: noTelephone, nom: 'Domicile', icone: 'fa-phone' },
      { numero: noTravail, nom: 'Travail', icone: 'fa-building' },
      { numero: noCellulaire, nom: 'Cellulaire', icone: 'fa-mobile' },
      { numero: noAutre, nom: 'Autre', icone: 'fa-phone' },
    ].filter(({ numero }) => numero);
  }

  protected adresseOf({ adresse, ville, codePostal }: ContactAttente): string {
    return [[adresse, ville].filter(Boolean).join(' '), codePostal].filter(Boolean).join(', ');
  }

  protected carteOf({ adresse, ville, codePostal }: ContactAttente): string {
    return getUrlGoogleMaps({ adresse, ville, code_postal: codePostal });
  }
}

/** Who waits for a place, and whom to reach about it. */
@Component({
  selector: 'app-place05-detail-modal',
  template: `
    <app-modal [title]="modal.params.title">
      <button
        modalStart
        matIconButton
        type="button"
        aria-label="Menu"
        [attr.aria-expanded]="tiroir.drawerExtended()"
        (click)="tiroir.toggle()"
      >
        <app-icon name="fa-bars" />
      </button>
      @if (attente.detail.isLoading()) {
        <app-dots />
      } @else if (personne(); as personne) {
        <app-fiche [personne]="personne" [tiroir]="tiroir" [sections]="sections" />
      } @else {
        <p class="notice">Les informations de cet enfant n'ont pas pu être lues.</p>
        <p class="notice">
          <button matButton="outlined" type="button" (click)="attente.detail.reload()">Réessayer</button>
        </p>
      }
    </app-modal>
  `,
  providers: [Attente],
  imports: [Dots, Fiche, Icon, MatButton, MatIconButton, ModalFrame],
})
export class Place05DetailModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  protected readonly attente = inject(Attente);
  protected readonly tiroir = new Tiroir('place05AffName', 1);
  protected readonly sections = [
    {
      id: 1,
      description: 'Informations générales',
      icon: 'fa-address-card',
      open: async () => InformationsGenerales,
    },
    { id: 2, description: 'Contacts', icon: 'fa-address-book', open: async () => Contacts },
  ];
  protected readonly personne = computed(() => {
    const child = this.attente.child();
    return child && { nom: child.nom, prenom: child.prenom, initial: getPersonneInitiales(child) };
  });
}
