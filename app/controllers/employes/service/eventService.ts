import { Injectable, inject } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import type { Readings } from '../../../services/conflicts/questions.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { AttachedFiles } from '../../../services/files/attachedFiles.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import { frequences } from '../../admin/service/alertes.ts';
import {
  type EventRecord,
  type EventRow,
  type EventType,
  type FollowUp,
  type Listed,
  dateOf,
  forWhom,
} from './dossierEvenements.ts';

type Personne = Entity<'personne'>;

/** What a list of events is narrowed by. */
export interface EventSearch {
  readonly installationId: number;
  readonly status: number;
  /** Type of the events. */
  readonly suiviId: number;
  /** Words of the subject or the description. */
  readonly search: string;
  /** First calendar year of a fiscal year. */
  readonly year: number;
  readonly isEmploye: boolean;
}

/** What the event editor opens on. */
export interface EventEditing {
  readonly eventsParam: readonly EventType[];
  /** 0 begins a new event. */
  readonly eventId: number;
  /** The persons to choose from; without them, the event stays with `person`. */
  readonly personList?: readonly Personne[];
  readonly person?: Personne;
  /** Whom a new event is about. */
  readonly personId?: string;
}

/** Stands for everybody where a person is chosen. */
export const everybody = '-1';

/** The events of employees and children. What the server refuses is shown; then nothing is saved, and the answer is empty. */
@Injectable({ providedIn: 'root' })
export class EventService {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly conflicts = inject(Conflicts);
  private readonly datacontext = inject(Datacontext);
  private readonly files = new AttachedFiles('event');
  private readonly networkManager = inject(NetworkManager);
  private readonly texts = new Map<string, Partial<Pick<EventRecord, 'title' | 'description'>>>();

  /** Opens the editor on an event, and ends when it closes: the caller's list is to be read again. */
  async edit(event: EventEditing): Promise<void> {
    const { EventEditModal } = await import('../evenements/eventEditModal.ts');
    await this.common.showUibModal(EventEditModal, event, { forceFullscreen: true });
  }

  async getEvents({ personneId, ...search }: EventSearch & { readonly personneId: string }) {
    const data = { ...bodyOf(search), personId: personneId, all: personneId === everybody };
    return this.list<EventRow>({ method: 'POST', url: 'getEvents', data });
  }

  getAllEventsFromPerson(personId: string): Promise<readonly EventRow[]> {
    return this.list({ url: 'getAllEventsFromPerson', params: { personId } });
  }

  /** 0 gives a new one, which is not stored yet. */
  async getEvent(id: number): Promise<EventRecord | null> {
    return this.found(await this.read(id));
  }

  /** While the event itself is being edited: its own texts stay those that its editor has found. */
  async getFollowUps(id: number): Promise<readonly FollowUp[] | undefined> {
    return this.foundAll((await this.read(id))?.followUps);
  }

  getEventsParamList(type: number): Promise<readonly EventType[]> {
    return this.list({ url: 'getEventsParamList', params: { type } });
  }
  getEmployeEventsParamList = () => this.getEventsParamList(forWhom.employes);
  getChildEventsParamList = () => this.getEventsParamList(forWhom.enfants);

  /** The persons with events of the search. */
  advSearch({ searchPerson, ...search }: EventSearch & { readonly searchPerson: string }) {
    const data = { ...bodyOf(search), searchPerson };
    return this.call<readonly { readonly id: string; readonly name: string }[]>({
      method: 'POST',
      url: 'advSearch',
      data,
    });
  }

  async saveEvent(event: EventRecord): Promise<EventRecord | null> {
    return this.found(await this.save('saveEvent', event));
  }

  async saveFollowup(followUp: FollowUp): Promise<FollowUp | null> {
    const date = wallClock(dateOf(followUp.date));
    const saved = await this.save<FollowUp>('saveFollowup', { ...followUp, date });
    if (saved) this.texts.set(keyOf(saved), { title: saved.title });
    return saved;
  }

  /** `former`: as its writer found it. Nothing: she goes back to it. */
  saveEventsParam(type: EventType, former: EventType): Promise<EventType | null> {
    return this.save('saveEventsParam', type, former, {
      title: String,
      notification: (isOn: number) => (isOn ? 'Oui' : 'Non'),
      frequenceRappel: (id: number) => frequences.find(({ value }) => value === id)?.text ?? '',
    });
  }

  deleteEvent = (id: number) => this.remove('deleteEvent', id);
  deleteFollowup = (id: number) => this.remove('deleteFollowup', id);
  deleteEventsParam = (id: number) => this.remove('deleteEventsParam', id);

  readonly addAttachedFile = this.files.addAttachedFile;
  readonly getAttachedFile = this.files.getAttachedFile;
  readonly deleteAttachedFile = this.files.deleteAttachedFile;

  getEmployeList = () => this.persons(typePersonne.employe);
  getChildList = () => this.persons(typePersonne.enfant);

  getEventStatut = (): Listed[] => [
    { id: 11, description: 'En cours' },
    { id: 18, description: 'Complété' },
  ];

  getFollowupStatut = (): Listed[] => [
    { id: 0, description: 'En cours' },
    { id: 1, description: 'Complété' },
  ];

  getCommunicationTypeList = (): Listed[] => [
    { id: 3, description: 'Courriel' },
    { id: 2, description: 'Courrier' },
    { id: 1, description: 'En personne' },
    { id: 7, description: 'SMS' },
    { id: 4, description: 'Télécopieur' },
    { id: 0, description: 'Téléphone' },
    { id: 8, description: 'Vidéoconférence' },
  ];

  getVisibilityList = (): Listed[] => [
    { id: 0, description: 'Privé' },
    { id: 1, description: 'Public' },
  ];

  private async persons(personne_type_id: number): Promise<Personne[]> {
    await this.datacontext.personne.getAll();
    return personne_type_id === typePersonne.enfant
      ? this.datacontext.personne.getAllEnfantSync()
      : this.datacontext.personne.getAllEmployeSync();
  }

  private call<T>({ url, ...request }: NetworkRequest): Promise<T> {
    return this.networkManager.ask(`event/${url}`, request);
  }

  private async list<T>(request: NetworkRequest): Promise<readonly T[]> {
    return (await this.shown(this.call<{ readonly data: readonly T[] }>(request)))?.data ?? [];
  }

  /** Keeps the texts as they were found: another save may have changed them before hers. */
  private found(event: EventRecord | null): EventRecord | null {
    if (!event) return null;
    const { title, description, followUps } = event;
    this.texts.set(keyOf(event), { title, description });
    this.foundAll(followUps);
    return event;
  }

  private foundAll(followUps?: readonly FollowUp[]): readonly FollowUp[] | undefined {
    for (const followUp of followUps ?? []) this.texts.set(keyOf(followUp), { title: followUp.title });
    return followUps;
  }

  private read(id: number): Promise<EventRecord | null> {
    return this.shown(this.call<EventRecord>({ url: 'getEvent', params: { id } }));
  }

  /** A new row is sent once: a second request would make a second row. */
  private async save<T>(
    url: string,
    record: FollowUp | EventRecord | EventType,
    former: object = this.texts.get(keyOf(record as FollowUp | EventRecord)) ?? {},
    readings?: Readings,
  ): Promise<T | null> {
    const isNew = !record.id;
    const send = (data: object) =>
      this.call<T>({ method: 'POST', url, data, ...(isNew && { once: true, timeout: 60_000 }) });
    return (await this.shown(this.conflicts.sending(record, former, send, readings))) ?? null;
  }

  private async remove(url: string, id: number): Promise<boolean> {
    return (await this.shown(this.call<boolean>({ url, params: { id } }))) ?? false;
  }

  private async shown<T>(answer: Promise<T>): Promise<T | null> {
    try {
      return await answer;
    } catch (error) {
      await this.confirmDialog.show((error as Error).message);
      return null;
    }
  }
}

const keyOf = (record: FollowUp | EventRecord): string =>
  `${'parentId' in record ? 'suivi' : 'événement'} ${record.id}`;

const bodyOf = ({ installationId, status, suiviId, search, year, isEmploye }: EventSearch) => ({
  installationId,
  statut: status,
  eventId: suiviId,
  searchEvent: search,
  year,
  personType: isEmploye ? typePersonne.employe : typePersonne.enfant,
});

/** The hour that the user sees, whatever her zone. */
const wallClock = (date: Date | null): string | null =>
  date && `${writeDate(date)} ${date.toTimeString().slice(0, 8)}`;
