import { Component, DestroyRef, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Editor } from '#kit/editor/editor';
import { ChoiceField } from '#kit/fields/choice';
import { DateTimeField } from '#kit/fields/dateTime';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { holdPage } from '#kit/page/hold';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { ChoixPersonne } from '../../../services/choixPersonne.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Attachments } from '../../../services/files/attachments.ts';
import { ReportService } from '../../report/service/reportService.ts';
import { type EventRecord, choicesOf, dateOf, typeChoices } from '../service/dossierEvenements.ts';
import { type EventEditing, EventService, everybody } from '../service/eventService.ts';
import { EventFollowupModal } from './eventFollowupModal.ts';

const minute = 60_000;

/** One event: who, what and when, its text and files, and the minutes that it took. */
@Component({
  selector: 'app-event-edit-modal',
  templateUrl: './eventEditModal.html',
  styleUrl: './eventEditModal.scss',
  imports: [
    Attachments,
    ChoiceField,
    ChoixPersonne,
    DateTimeField,
    Dots,
    Editor,
    Field,
    Icon,
    MatButton,
    ModalFrame,
  ],
})
export class EventEditModal {
  readonly modal = inject<Modal<EventEditing, void>>(Modal);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly reports = inject(ReportService);
  protected readonly service = inject(EventService);

  protected readonly event = signal<EventRecord | null>(null);
  /** What was written, as the server has it. */
  private readonly stands = signal<string | undefined>(undefined);
  private readonly isWritten = computed(() => textOf(this.event()) !== this.stands());
  protected readonly work = working();
  protected readonly persons = this.modal.params.personList ?? [];
  protected readonly only = [this.modal.params.person ?? []]
    .flat()
    .map(({ id, nomcomplet }) => ({ value: id, text: nomcomplet }));
  protected readonly installations = this.datacontext.installation
    .getAllLocalSync()
    .map(({ id, nom }) => ({ value: id!, text: nom ?? '' }))
    .sort((a, b) => a.text.localeCompare(b.text, 'fr'));
  protected readonly types = typeChoices(this.modal.params.eventsParam);
  protected readonly communications = choicesOf(this.service.getCommunicationTypeList());
  protected readonly statuts = choicesOf(this.service.getEventStatut());
  protected readonly visibilities = choicesOf(this.service.getVisibilityList());
  protected readonly dateOf = dateOf;
  protected readonly time = computed(() => {
    const minutes = this.event()?.timer ?? 0;
    return `${Math.floor(minutes / 60)}h${minutes % 60}m`;
  });

  constructor() {
    void this.work(() => this.load());
    const clock = setInterval(() => {
      // Whoever waits in vain for an answer sends the same again, by which the server knows it.
      if (!this.work.busy()) this.set({ timer: (this.event()?.timer ?? 0) + 1 });
    }, minute);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
    effect((end) => {
      if (this.isWritten()) end(holdPage());
    });
  }

  protected set(changes: Partial<EventRecord>): void {
    this.event.update((event) => event && { ...event, ...changes });
  }

  protected async save(): Promise<void> {
    if (this.canSave() && (await this.store())) this.modal.close();
  }

  protected readonly canSave = (): boolean => {
    const { personneId, installationId, suiviId, date } = this.event()!;
    if (personneId && installationId && suiviId && date) return true;
    void this.confirmDialog.show(
      "Pour enregistrer ou accéder à cette fonctionnalité, vous devez choisir une personne, une installation, un type d'événement et une date.",
    );
    return false;
  };

  /** What belongs to an event needs one that is stored. Its key, or nothing when it could not be stored. */
  protected readonly stored = async (): Promise<number | null> => {
    const { id } = this.event()!;
    if (id) return id;
    return this.canSave() && (await this.store()) ? this.event()!.id : null;
  };

  protected async openFollowups(): Promise<void> {
    const parentId = await this.stored();
    if (!parentId) return;
    const { followUps } = this.event()!;
    await this.common.showUibModal(EventFollowupModal, { followUps, parentId });
    const now = await this.service.getFollowUps(parentId);
    if (now) this.set({ followUps: now });
  }

  protected async print(): Promise<void> {
    const eventId = await this.stored();
    if (!eventId) return;
    const params = { eventTypeId: this.event()!.suiviId, eventId };
    await this.reports.open({ report: 'RapportEvenement', title: 'Événements', params });
  }

  protected async remove(): Promise<void> {
    const message = "Pour confirmer la suppression de cet événement, saisir 'supprimer'.";
    if (!(await this.confirmDialog.promptDeletion({ message }))) return;
    if (await this.work(() => this.service.deleteEvent(this.event()!.id))) this.modal.close();
  }

  private async load(): Promise<void> {
    const { eventId, personId } = this.modal.params;
    const event = await this.service.getEvent(eventId);
    if (!event) return this.modal.close(); // the reason was shown
    const isAboutSomebody = !eventId && personId && personId !== everybody;
    this.event.set(isAboutSomebody ? { ...event, personneId: personId } : event);
    this.stands.set(textOf(event));
  }

  private async store(): Promise<boolean> {
    const event = this.event()!;
    const saved = await this.work(() => this.service.saveEvent(event));
    if (saved) this.set({ id: saved.id });
    if (saved) this.stands.set(textOf(event));
    return !!saved;
  }
}

const textOf = (event: EventRecord | null): string | undefined =>
  event ? JSON.stringify([event.title, event.description]) : undefined;
