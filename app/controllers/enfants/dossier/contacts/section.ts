import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { etat, typePersonne } from '#domain/entities/codes';
import { followAll, live } from '#kit/entities/live';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../../common/common.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { ChargementFrame, charger } from '../chargement.ts';
import { Dossier } from '../dossier.ts';
import { type Porte, Puces } from '../../../puces/service/puces.ts';
import { CarteContact } from './carte.ts';
import { ContactModal } from './contactModal.ts';
import { type Contact, contactsOf } from './contacts.ts';

/** Who belongs to a child: parents, relatives, brothers and sisters. */
@Component({
  selector: 'app-contacts',
  template: `
    <app-chargement [of]="chargement">
      @if (canAdd()) {
        <button matButton="filled" id="ButtonContactAdd" type="button" (click)="add()">
          <app-icon name="fa-plus" /> Ajouter
        </button>
      }
      <ul>
        @for (contact of contacts(); track contact.lien) {
          <li>
            <app-carte-contact
              [contact]="contact"
              [portes]="portes().get(contact.personne.id!)"
              (edit)="open(contact)"
            />
          </li>
        } @empty {
          <li class="vide">Aucun contact. {{ aide() }}</li>
        }
      </ul>
    </app-chargement>
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(340px, 100%), 1fr));
      gap: 12px;
      margin: 12px 0 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: grid;
    }
    .vide {
      grid-column: 1 / -1;
      color: var(--app-quiet);
    }
  `,
  imports: [CarteContact, ChargementFrame, Icon, MatButton],
})
export class Contacts {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly dossier = inject(Dossier);
  private readonly puces = inject(Puces);

  protected readonly canAdd = this.dossier.canEditContacts;
  protected readonly aide = computed(() => {
    const { isParent, isSynchro } = this.dossier;
    if (this.canAdd()) return "Ajoutez les parents et les personnes qui viennent chercher l'enfant.";
    if (isParent) return 'Le service de garde peut en ajouter.';
    return isSynchro() ? 'Ils viennent du logiciel comptable.' : 'Un administrateur peut en ajouter.';
  });
  protected readonly contacts = live(() => {
    // The persons of a file that is new to this device may come after their ties.
    followAll();
    const { id } = this.dossier;
    const predicate = { or: [{ personne_id: id }, { personne_liee_id: id }] };
    return contactsOf(id, this.datacontext.personne_lien.base.getAllLocalSync({ predicate, order: 'id' }));
  });
  protected readonly portes = signal<ReadonlyMap<string, readonly Porte[]>>(new Map());

  protected readonly chargement = charger(2, async () => {
    await this.datacontext.personne_lien.getPersonneLienFromPersonne(this.dossier.id);
    void this.loadPortes();
  });

  constructor() {
    this.dossier.afterSaves(() => {
      for (const { personne } of this.contacts()) if (personne.isNew) personne.isNew = false;
    });
  }

  protected async add(): Promise<void> {
    const { personne: personnes, personne_lien } = this.datacontext;
    const enfant = this.dossier.enfant()!;
    const personne = Object.assign(personnes.create(), {
      personne_type_id: typePersonne.parent,
      bc_id: enfant.bc_id,
      statut: etat.actif,
      isNew: true,
    });
    const lien = personne_lien.create(enfant, personne, -100);
    await this.open({ lien, personne, relation: '', isOwn: true });
  }

  protected async open({ lien, personne, isOwn }: Contact): Promise<void> {
    if (!isOwn) return;
    await this.common.showUibModal(
      ContactModal,
      { dossier: this.dossier, lien, personne },
      { forceFullscreen: true },
    );
    await this.loadPortes();
  }

  /** Without an answer the contacts show without their doors. */
  private async loadPortes(): Promise<void> {
    const ids = this.contacts().map(({ personne }) => personne.id!);
    if (ids.length && !this.dossier.isSchool)
      this.portes.set(await this.puces.portes(ids).catch(() => new Map()));
  }
}
