import { DestroyRef, Injectable, computed, inject, signal, untracked } from '@angular/core';
import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Hubs } from '../../../services/hubs.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { type Changement, type Envelope, changementOf } from './changements.ts';
import { type Personne, isThisCurrentService } from './etat.ts';
import { Jour } from './jour.ts';
import { timeNow } from '#kit/timing/clock';
import { today } from '#kit/timing/house';

type PresenceHub = {
  readonly client: { PresenceRefreshMessage(envelope: Envelope): void };
  readonly server: { StartFromID(lastId: number, deviceId: string | null): void };
};
type Avis = Entity<'presence_arrivee_depart'>;

/** What the repositories of all these rows can do. */
interface Table {
  getLocalById(id: number, deleted?: boolean): object | null;
  receive(row: object): object;
  forget(id: number): void;
}

interface Depart {
  readonly personne: Personne;
  readonly heure: Date;
}

/** Milliseconds after which a departure is old news. */
const late = 5 * 60_000;
/** Milliseconds for which a card shows that another device has changed it. */
const refreshTime = 2000;

/**
 * What other devices save while the screen is open. It joins the cache as the server's, so that nothing of it is ever
 * sent back, and the cards follow.
 */
@Injectable()
export class Direct {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly jour = inject(Jour);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly tables: Readonly<Record<Exclude<Changement['type'], 'jour'>, Table>> = tablesOf(
    this.datacontext,
  );
  private readonly avisHandlers = new Set<(avis: Avis | null) => void>();
  /** Persons whose day records are to be read again. */
  private readonly outdated = new Set<string>();
  /** The house is closed, a child or an allergy is new: everything is to be read again. */
  private isOtherDay = false;
  /** Persons who have no card on this screen, each asked for once until she has one. */
  private readonly strangers = new Set<string>();
  private isReading = false;
  private loaded: Promise<unknown> = Promise.resolve();
  private lastId = -1;

  /** The next envelope tells what this device has missed. */
  private isCatchingUp = false;

  private readonly hub = inject(Hubs).open<PresenceHub>('PresenceHub', (): Promise<void> => {
    this.isCatchingUp = true;
    return this.hub.invoke('StartFromID', this.lastId, this.security.getDeviceId());
  });

  /** When the day was asked for last, in milliseconds. */
  private readonly loadedAt = signal(0);
  /** Until when the screen knows what other devices have recorded, in milliseconds; null: until now. */
  readonly knownUntil = computed(() => {
    const { isOnline, copiedAt } = this.datacontext.database;
    if (!isOnline()) return copiedAt();
    const silentSince = this.hub.silentSince();
    return silentSince && Math.max(silentSince, this.loadedAt());
  });

  /** When the last arrival or departure came from another device, by person. */
  private readonly lastPunches = new Map<string, number>();

  /** Persons whose cards show that they have just changed. */
  readonly refreshing = signal<ReadonlySet<string>>(new Set());

  private readonly lateDeparts = signal<readonly Depart[]>([]);
  /**
   * Children who have left some time ago, as a device without a connection tells only now. Who has come back meanwhile
   * was shown as present, so that nobody recorded her return: somebody must look.
   */
  readonly departsTardifs = computed(() =>
    this.lateDeparts().filter(
      ({ personne, heure }) =>
        this.jour.etat(personne).presenceCourrante.end_time?.getTime() === heure.getTime(),
    ),
  );

  constructor() {
    this.hub.on('PresenceRefreshMessage', ({ lastPresenceRefreshId, listPresenceRefreshMessages }) => {
      this.lastId = lastPresenceRefreshId;
      const isMissed = this.isCatchingUp;
      this.isCatchingUp = false;
      const take = () => {
        if (!isMissed) this.noteLateDeparts(listPresenceRefreshMessages);
        this.traiterListPresenceRefreshMessages(listPresenceRefreshMessages);
      };
      void this.loaded.then(() => this.networkManager.betweenSaves(take));
    });
    inject(DestroyRef).onDestroy(() => this.hub.stop());
  }

  /** Loads the day. */
  async during(load: () => Promise<void>): Promise<void> {
    this.listen();
    const begin = Date.now();
    await this.hold(load());
    this.loadedAt.set(begin);
    for (const id of this.strangers) {
      const personne = this.datacontext.personne.getLocalById(id);
      if (personne && this.jour.hasCard(personne)) this.strangers.delete(id);
    }
  }

  /** What the hub tells meanwhile waits, since the answers of the load may be older. */
  async hold(loading: Promise<unknown>): Promise<void> {
    this.loaded = Promise.allSettled([this.loaded, loading]);
    await loading;
  }

  /** Hears of other devices, as soon as there is a network. */
  listen(): void {
    if (untracked(this.datacontext.database.isOnline)) this.hub.start();
    else this.hub.stop();
  }

  /** Milliseconds since another device recorded the person's arrival or departure. */
  sinceLastPunch({ id }: Personne): number {
    return performance.now() - (this.lastPunches.get(id ?? '') ?? -Infinity);
  }

  /** The user has looked. */
  dropDepartsTardifs(): void {
    this.lateDeparts.set([]);
  }

  /** Hears of each notice that was added or changed; null when one went, or when somebody has read one. */
  onAvis(handler: (avis: Avis | null) => void): void {
    this.avisHandlers.add(handler);
  }

  /**
   * Takes the changes in the order of the server, which ends alike on every device. A screen that opens hears of the
   * last minutes again: of each row only the end counts, else an arrival long taken back would pass for one of now.
   */
  private traiterListPresenceRefreshMessages(messages: Envelope['listPresenceRefreshMessages']): void {
    const changements = messages.map(changementOf).filter((changement) => !!changement);
    const keyOf = ({ type, row }: Changement) => `${type} ${row.id}`;
    const last = new Map(changements.map((changement) => [keyOf(changement), changement]));
    for (const changement of changements) {
      if (last.get(keyOf(changement)) === changement) this.take(changement);
    }
    void this.readAgain();
  }

  private take(changement: Changement): void {
    const { type, isDeleted, row } = changement;
    if (type === 'jour') {
      this.isOtherDay = true;
      return;
    }
    const table = this.tables[type];
    const known = table.getLocalById(row.id, true);
    const { personne_id } = row;
    const personne = personne_id ? this.datacontext.personne.getLocalById(personne_id) : null;
    const isLecture = type === 'presence_arrivee_depart_notification';
    if (!isDeleted && !isLecture && !(personne && this.hasPlace(changement, personne))) {
      void this.meet(personne_id);
      if (!personne) return;
    }
    // What this device has saved itself comes back too.
    if (known && !isDeleted && isSame(known, row)) return;
    // The row may have gone with an earlier page, but the day's record that it made is still here.
    if (isDeleted && !known) {
      if (personne_id && personne && this.changesRecords(changement, personne))
        this.outdated.add(personne_id);
      return;
    }

    if (isDeleted) table.forget(row.id);
    const entity = isDeleted ? null : table.receive(row);
    if (isLecture || type === 'presence_arrivee_depart') {
      for (const handler of this.avisHandlers) handler(isLecture ? null : (entity as Avis | null));
    }
    if (!personne_id || !personne || isLecture) return;
    if (this.changesRecords(changement, personne)) this.outdated.add(personne_id);
    if (isPunch(type)) this.lastPunches.set(personne_id, performance.now());
    if (this.isShown(changement)) this.setRefreshing(personne_id);
  }

  /** Before the cards follow: only of a child who is shown as present is it news. */
  private noteLateDeparts(messages: Envelope['listPresenceRefreshMessages']): void {
    // At its end the children went back to class, however late the server says so.
    if (untracked(this.jour.currentService)?.depart_auto) return;
    for (const changement of messages.map(changementOf)) {
      if (changement?.type !== 'presence_fins' || changement.isDeleted || !this.isShown(changement)) continue;
      const { id, personne_id, fin } = changement.row;
      const heure = new Date(fin ?? NaN);
      if (!personne_id || !(timeNow() - heure.getTime() > late)) continue;
      const personne = this.datacontext.personne.getLocalById(personne_id);
      if (personne?.personne_type_id !== typePersonne.enfant) continue;
      if (this.datacontext.presence_fins.getLocalById(id, true)) continue;
      if (!untracked(() => this.jour.etat(personne)).present) continue;
      this.lateDeparts.update((others) => [...others, { personne, heure }]);
    }
  }

  /**
   * Whoever came for the first time today, or from another installation, has her card on every screen, and is counted
   * when all must leave the house.
   */
  private async meet(id: string | null | undefined): Promise<void> {
    if (!id || this.strangers.has(id)) return;
    this.strangers.add(id);
    const found = await this.datacontext.personne.base
      .getRemoteResourceByIds('id', [id])
      .catch((error: unknown) => console.error(error));
    if (found?.some((personne) => personne.id === id)) this.common.broadcast(events.refresh);
  }

  /** False: the person has arrived here, and no card shows it. */
  private hasPlace(changement: Changement, personne: Personne): boolean {
    return changement.type !== 'presence_debuts' || !this.isShown(changement) || this.jour.hasCard(personne);
  }

  /**
   * While a person has punches here they tell everything. Of other installations the records tell it: of employees, who
   * work in several, and of the children who are awaited here.
   */
  private changesRecords({ type, isDeleted, row }: Changement, personne: Personne): boolean {
    if (!isPunch(type)) return type === 'horaire';
    const isHere = row.installation_id === this.security.getInstallationId();
    return (
      isDeleted ||
      personne.personne_type_id === typePersonne.employe ||
      (!isHere && this.jour.hasCard(personne))
    );
  }

  /** Whether the change is about the period and the installation on the screen. */
  private isShown({ type, row }: Changement): boolean {
    if (type === 'presence_arrivee_depart') return true;
    const { service_id = null, installation_id = null } = row;
    const isOfService = isThisCurrentService({
      isSchool: this.jour.isSchool(),
      serviceId: this.jour.currentService()?.id ?? null,
    });
    return (
      isOfService({ service_id }) && (!isPunch(type) || installation_id === this.security.getInstallationId())
    );
  }

  private setRefreshing(id: string): void {
    this.refreshing.update((ids) => new Set(ids).add(id));
    const others = (ids: ReadonlySet<string>) => new Set([...ids].filter((other) => other !== id));
    setTimeout(() => this.refreshing.update(others), refreshTime);
  }

  /** The server makes the day's records from punches and planned days, but tells nothing of them. */
  private async readAgain(): Promise<void> {
    if (this.isReading) return;
    this.isReading = true;
    try {
      while (this.isOtherDay || this.outdated.size) {
        if (this.isOtherDay) {
          this.isOtherDay = false;
          this.outdated.clear();
          // A refresh covers the cards, and the office saves one file after the other; but it says what has not come.
          await this.hold(this.jour.loadBehind()).catch(() => this.common.broadcast(events.refresh));
          continue;
        }
        const start_time = { ge: today() };
        const predicate = { personne_id: { in: [...this.outdated] }, start_time };
        this.outdated.clear();
        await this.datacontext.presence_histo.getAll({ forceRemote: true, inBackground: true, predicate });
      }
    } catch (error) {
      console.error(error);
    } finally {
      this.isReading = false;
    }
  }
}

const tablesOf = ({ presence_debuts, presence_fins, horaire, presence_histo }: Datacontext) => ({
  presence_debuts,
  presence_fins,
  horaire,
  presence_lieu: presence_histo.lieux,
  presence_arrivee_depart: presence_histo.avis,
  presence_arrivee_depart_notification: presence_histo.avisLus,
});

const isPunch = (type: Changement['type']) => type === 'presence_debuts' || type === 'presence_fins';

/** Of the fields that the cache knows. */
const isSame = (known: object, row: object): boolean =>
  Object.entries(row).every(([field, value]) => {
    const now = (known as Record<string, unknown>)[field];
    return now instanceof Date
      ? now.getTime() === Date.parse(String(value))
      : now === value || now === undefined;
  });
