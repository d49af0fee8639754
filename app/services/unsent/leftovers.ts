import {
  Injectable,
  Injector,
  computed,
  inject,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import { MetadataStore } from 'breeze-client';
import { readStored, waitingLock } from '#bridge/storage';
import {
  type BundleAnswer,
  type BundleRow,
  type StoredRows,
  afterArrival,
  afterRefusal,
  earlierAnswer,
  withoutUnknown,
} from '#kit/entities/bundles';
import { writeDay } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { config } from '../../common/config.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { currentClient } from '../store/text.ts';
import { type KeptAction, type KeptPage, currentOwner } from './keptSaves.ts';
import { Suites } from './suites.ts';
import { NetworkManager } from '../networkManager.ts';
import { hasLostSession, toDoAgain } from '../networkRules.ts';
import { AbstractRepository } from '../repositories/abstract.ts';
import { Unsent, type Waiting } from './unsent.ts';
import { waitingStore } from './waitingStore.ts';

/** An action of an earlier page, which the server has not answered yet, or has refused. */
interface Reste extends KeptAction {
  readonly page: string;
  readonly of: Origin;
}

/**
 * Sends what earlier pages on this device could not: those of the user, and those of colleagues who have gone home. A
 * child who left with her grandmother must not stay on the screens until the one who noted it is back.
 */
@Injectable({ providedIn: 'root' })
export class Leftovers implements Waiting {
  private readonly injector = inject(Injector);
  private readonly metadataStore = inject(EntityManagerFactory).metadataStore;
  private readonly networkManager = inject(NetworkManager);
  private readonly suites = inject(Suites);
  private readonly restes = signal<readonly Reste[]>([]);
  /** As their user knows them: the screens don't show them yet. */
  readonly gestes = computed(() =>
    this.restes()
      .filter(isWaiting)
      .map((reste) => dated(reste)),
  );
  /** Those of earlier days, which may no longer matter. */
  readonly anciens = computed(() => this.anciensRestes().map((reste) => dated(reste)));
  private readonly anciensRestes = computed(() =>
    this.restes().filter((reste) => isWaiting(reste) && isOld(reste)),
  );
  /** What the server has refused of them, with its reasons. It outlives the page until its user has read it. */
  readonly refus = computed(() =>
    this.restes().flatMap((reste) => (reste.refus ? dated(reste, reste.refus) : [])),
  );

  constructor() {
    inject(Unsent).add(this);
  }

  /** Once the user is signed in. A page that still lives sends its own; when it is closed, one of the others goes on. */
  async send(): Promise<void> {
    try {
      for (const page of await waitingStore.pages()) {
        navigator.locks.request(waitingLock(page), () => this.sendPage(page)).catch(console.error);
      }
    } catch (error) {
      console.error(error);
    }
  }

  /** Those of earlier days are not sent any more. */
  async dropAnciens(): Promise<void> {
    for (const reste of this.anciensRestes()) await this.settle(reste);
  }

  /** Their user knows what to do again. */
  async dropRefus(): Promise<void> {
    for (const reste of this.restes().filter((reste) => !isWaiting(reste))) await this.settle(reste);
  }

  private async sendPage(page: string): Promise<void> {
    const text = await waitingStore.read(page);
    const kept = text && (JSON.parse(text) as KeptPage);
    if (!kept || !(isOwn(kept) || isOfColleague(kept))) return;
    const { actions, ...of } = kept;
    const restes = actions.map((action): Reste => ({ ...action, page, of }));
    this.restes.update((others) => [...others, ...restes]);
    const waiting = restes.filter(isWaiting);
    // Before their turns: other saves must not wait for it.
    const stored = await this.storedRows(waiting);
    await Promise.all(
      waiting.map(({ tag, rows }) => {
        const isDropped = () => !this.find(tag);
        const ofColleague = !isOwn(of);
        const options = { only: rows, inBackground: true, origin: page, ofColleague, isDropped };
        return this.networkManager.inTurn(options, () => this.sendAction(tag, stored));
      }),
    );
    // Some are left when the user has to sign in again first.
    this.restes.update((others) => others.filter((other) => other.page !== page || !isWaiting(other)));
    // What was refused is told by this page alone, as long as it lives.
    if (untracked(this.restes).some((reste) => reste.page === page)) await new Promise(() => undefined);
  }

  private async sendAction(tag: string, stored: StoredRows): Promise<void> {
    const reste = this.find(tag);
    if (!reste) return;
    const rows = withoutUnknown(reste.rows, this.metadataStore);
    let answer: BundleAnswer | undefined;
    try {
      if (!rows.length) answer = { Entities: [], KeyMappings: [] };
      else answer = earlierAnswer(rows, stored, this.metadataStore) ?? (await this.post(rows, tag));
    } catch (error) {
      // What a colleague may not save waits for its owner.
      if (hasLostSession(error) || !this.find(tag) || !isOwn(reste.of)) return;
      console.error(error);
      const refused = { ...reste, tag: crypto.randomUUID(), rows: [], refus: toDoAgain(reste.geste, error) };
      this.restes.update((restes) => [...restes, refused]);
    }
    // Nobody has waited for it since yesterday.
    const isMissed = reste.puis?.isAwaited && isOld(reste);
    if (answer && reste.puis && !isMissed) void this.suites.ask(reste.puis, reste.geste);
    await this.settle({ ...reste, rows }, answer);
    try {
      if (answer) this.show(rows, answer);
    } catch (error) {
      console.error(error); // it is saved all the same
    }
  }

  private readonly find = (tag: string) => untracked(this.restes).find((reste) => reste.tag === tag);

  /** Those behind it take over its outcome, and the device knows of it before the next one leaves. */
  private async settle({ tag, page, of, rows }: Reste, answer?: BundleAnswer): Promise<void> {
    const follow = (later: readonly BundleRow[]) =>
      answer
        ? afterArrival(later, rows, answer, this.metadataStore)
        : afterRefusal(later, rows, this.metadataStore);
    this.restes.update((restes) =>
      restes
        .filter((reste) => reste.tag !== tag)
        .map((reste) => (reste.page === page ? { ...reste, rows: follow(reste.rows) } : reste)),
    );
    const actions = untracked(this.restes).filter((reste) => reste.page === page);
    const left: KeptPage = { ...of, actions };
    await waitingStore.write(page, actions.length ? JSON.stringify(left) : null).catch(console.error);
  }

  /**
   * What the server has of the same persons today: an answer may have got lost with the page, and not every server knows
   * a bundle by its tag.
   */
  private async storedRows(restes: readonly Reste[]): Promise<StoredRows> {
    const added = restes
      .flatMap(({ rows }) => rows)
      .filter(({ entityAspect }) => entityAspect.entityState === 'Added');
    const ofPersons = added.filter((row) => 'personne_id' in row);
    const types = Object.groupBy(ofPersons, ({ entityAspect }) => entityAspect.entityTypeName);
    const stored = Object.entries(types).map(async ([name, ofType = []]) => {
      const predicate = { personne_id: { in: ofType.map((row) => row['personne_id'] as string) } };
      const query = { forceRemote: true, inBackground: true, predicate };
      const answer = this.repositoryOf(name).getFromSelect<object>(query);
      // A failure was told; the server may take the bundles all the same.
      return [name, await answer.catch(() => [])] as const;
    });
    return Object.fromEntries(await Promise.all(stored));
  }

  private repositoryOf(typeName: string): AbstractRepository<'presence_debuts'> {
    const { shortName } = this.metadataStore.getAsEntityType(typeName);
    return runInInjectionContext(this.injector, () => new AbstractRepository(shortName as 'presence_debuts'));
  }

  private async post(entities: readonly BundleRow[], tag: string): Promise<BundleAnswer> {
    const { data } = await this.networkManager.sendEntityRequest<BundleAnswer>({
      method: 'POST',
      url: `${config.remoteServiceName}/SaveChanges`,
      data: { entities, saveOptions: { tag } },
    });
    return data;
  }

  /** The screens follow, as after a change on another device. */
  private show(rows: readonly BundleRow[], { Entities, IsRepeated }: BundleAnswer): void {
    for (const { $type, ...values } of Entities) {
      const name = MetadataStore.normalizeTypeName(String($type));
      const type = this.metadataStore.getAsEntityType(name, true);
      if (!type) continue;
      const repository = this.repositoryOf(name);
      const [key] = type.keyProperties.map((property) => property.name);
      const isDeleted = rows.some(
        ({ entityAspect, [key!]: id }) =>
          entityAspect.entityState === 'Deleted' &&
          entityAspect.entityTypeName === name &&
          id === values[key!],
      );
      const known = Object.entries(values).filter(([field]) => type.getDataProperty(field));
      if (isDeleted) repository.forget(values[key!] as number);
      else repository.receive(Object.fromEntries(known));
      if (IsRepeated && !isDeleted) void this.readAgain(repository, { [key!]: values[key!] });
    }
    void this.readDay(rows);
  }

  /** Since the answer that got lost, colleagues may have changed the row, or deleted it. */
  private async readAgain(repository: AbstractRepository<'presence_debuts'>, key: object): Promise<void> {
    const query = { forceRemote: true, inBackground: true, predicate: key } as const;
    const stored = await repository.getFromSelect<object>(query).catch(console.error);
    if (stored?.length === 0) repository.forget(Object.values(key) as number[]);
  }

  /** The server takes a day's records back with the punches, but the answer does not tell of them. */
  private async readDay(rows: readonly BundleRow[]): Promise<void> {
    const deleted = rows.filter(({ entityAspect }) => entityAspect.entityState === 'Deleted');
    const persons = deleted.flatMap(({ personne_id }) => (personne_id as string | null) ?? []);
    if (!persons.length) return;
    const presences = runInInjectionContext(this.injector, () => new AbstractRepository('presence_histo'));
    const predicate = { personne_id: { in: persons }, start_time: { ge: today() } };
    await presences.getAll({ forceRemote: true, inBackground: true, predicate }).catch(console.error);
  }
}

type Origin = Omit<KeptPage, 'actions'>;
const isOwn = ({ owner }: Origin): boolean => owner === currentOwner();
/** Parents are no colleagues. */
const isOfColleague = ({ client }: Origin): boolean =>
  !!client && client === currentClient() && readStored('personneType') !== '1';

const isWaiting = ({ refus }: KeptAction): boolean => !refus;
const isOld = ({ date }: KeptAction): boolean => date < today().getTime();

/** Without its day, what is left of yesterday would pass for something of today. */
const dated = (action: KeptAction, text = action.geste): string =>
  isOld(action) ? `${text} (${writeDay(new Date(action.date))})` : text;
