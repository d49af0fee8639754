import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChoiceField } from '#kit/fields/choice';
import { SearchBox } from '#kit/fields/searchBox';
import { today } from '#kit/timing/house';
import { getYearParameter } from '../../../common/dates.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type EventType, choicesOf, typeChoices } from '../service/dossierEvenements.ts';
import { type EventSearch, EventService, everybody } from '../service/eventService.ts';

interface Params {
  readonly installationId: number;
  readonly eventsParam: readonly EventType[];
  readonly isEmploye: boolean;
}

/** What to list, and whose events. */
export type ChosenEvents = EventSearch & { readonly personneId: string };

/** Asks for the year, status, type and person of the events to list. */
@Component({
  selector: 'app-event-search-modal',
  templateUrl: './eventSearchModal.html',
  styleUrl: './eventSearchModal.scss',
  imports: [ChoiceField, MatButton, ModalFrame, SearchBox],
})
export class EventSearchModal {
  readonly modal = inject<Modal<Params, ChosenEvents>>(Modal);
  private readonly service = inject(EventService);

  protected readonly title = ['Recherche', this.installation()].filter(Boolean).join(' - ');
  protected readonly years = getYearParameter(today()).map(({ year, description }) => ({
    value: year,
    text: description,
  }));
  protected readonly statuts = choicesOf(this.service.getEventStatut());
  protected readonly types = typeChoices(this.modal.params.eventsParam);

  protected readonly year = signal<number | null>(this.years[0]!.value);
  protected readonly status = signal<number | null>(11);
  protected readonly suiviId = signal(this.modal.params.eventsParam[0]?.id);
  protected readonly sujet = signal('');
  protected readonly nom = signal('');
  /** None before the first answer. */
  protected readonly persons = signal<readonly { readonly id: string; readonly name: string }[] | null>(null);

  private readonly search = computed((): EventSearch | null => {
    const [year, status, suiviId] = [this.year(), this.status(), this.suiviId()];
    if (!year || !status || !suiviId) return null;
    const { installationId, isEmploye } = this.modal.params;
    return { installationId, isEmploye, year, status, suiviId, search: this.sujet() };
  });

  constructor() {
    effect(() => {
      const [search, searchPerson] = [this.search(), this.nom()];
      if (search) untracked(() => void this.find(search, searchPerson));
    });
  }

  protected choose(personneId: string): void {
    const search = this.search();
    // Without any type of events there is nothing to list.
    this.modal.close(search ? { ...search, personneId } : undefined);
  }
  protected readonly chooseAll = () => this.choose(everybody);

  private async find(search: EventSearch, searchPerson: string): Promise<void> {
    const persons = await this.service.advSearch({ ...search, searchPerson });
    // The answer to an earlier question may come last.
    if (search === this.search() && searchPerson === this.nom()) this.persons.set(persons);
  }

  private installation(): string | null | undefined {
    return inject(Datacontext).installation.getLocalById(this.modal.params.installationId)?.nom;
  }
}
