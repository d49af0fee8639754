import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Common } from '../../common/common.ts';
import { ContactsModal } from '../../services/contacts/contactsModal.ts';
import type { Contact } from '../../services/contacts/recipients.ts';
import { ChildrenFilter } from '../../services/filters/childrenFilter.ts';
import { all, allAlpha, archive } from '../../services/filters/groups.ts';
import { PageHeaderFilter } from '../../services/filters/pageHeaderFilter.ts';
import { PageHeaderFilterNew } from '../../services/filters/pageHeaderFilterNew.ts';
import { PersonFilter } from '../../services/filters/personFilter.ts';
import { WeekFilter, type WeekRange } from '../../services/filters/weekFilter.ts';
import type { Puce } from '../../services/puces/puceDialog.ts';
import { PuceSelector } from '../../services/puces/puceSelector.ts';
import { enfants } from './exemples.ts';

const groupes = ['Poussins', 'Lapins', 'Écureuils', 'Renards'].map((nom) => ({ id: nom, nom }));
const plus = Array.from({ length: 12 }, (_, i) => ({ id: `Groupe ${i + 1}`, nom: `Groupe ${i + 1}` }));

/** The filters and pickers of persons, days and badges. */
@Component({
  selector: 'app-filtres',
  templateUrl: './filtres.html',
  styleUrl: './filtres.scss',
  imports: [MatButton, PageHeaderFilter, PageHeaderFilterNew, PuceSelector, WeekFilter],
})
export class Filtres {
  private readonly common = inject(Common);

  protected readonly filtre = new PersonFilter({
    groups: () => [allAlpha, ...groupes, ...plus, all, archive],
    items: () => this.personnes,
    isPartOfGroup: ({ groupe }, id) => groupe === id,
    isPartOfGroupArchive: ({ statut }) => statut !== 208,
  });
  private readonly personnes = enfants(60).map(({ id, groupe, statut, personne }) => ({
    id,
    groupe,
    statut,
    nomcomplet: personne.nomcomplet,
    initial: personne.initial,
    couleur_photo: personne.couleur,
  }));
  protected readonly enfants = new ChildrenFilter();
  protected readonly oneDayMode = signal(false);
  protected readonly semaine = signal<WeekRange | undefined>(undefined);
  protected readonly puce = signal<Puce | null>(null);
  protected readonly contacts = signal<readonly Contact[]>([]);

  constructor() {
    void this.enfants.load();
  }

  protected async chooseContacts(): Promise<void> {
    const recipients = this.contacts().map((one) => ({ ...one, personneId: one.id }));
    const contacts = await this.common.showUibModal(ContactsModal, { recipients }, { forceFullscreen: true });
    if (contacts) this.contacts.set(contacts);
  }
}
