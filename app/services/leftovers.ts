import { Injectable, Injector, inject, runInInjectionContext, signal } from '@angular/core';
import { MetadataStore } from 'breeze-client';
import { waitingLock } from '../../bridge/storage.ts';
import {
  type BundleAnswer,
  type BundleRow,
  afterArrival,
  afterRefusal,
  earlierAnswer,
  withoutUnknown,
} from '../../kit/entities/bundles.ts';
import { config } from '../common/config.ts';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import { type KeptAction, type KeptPage, currentOwner } from './keptSaves.ts';
import { NetworkManager } from './networkManager.ts';
import { hasLostSession, toDoAgain } from './networkRules.ts';
import { AbstractRepository } from './repositories/abstract.ts';
import { waitingStore } from './store/waitingStore.ts';

/** Sends what the user's earlier pages on this device could not. */
@Injectable({ providedIn: 'root' })
export class Leftovers {
  private readonly injector = inject(Injector);
  private readonly metadataStore = inject(EntityManagerFactory).metadataStore;
  private readonly networkManager = inject(NetworkManager);
  /** Actions that are on their way, as their user knows them: the screens don't show them yet. */
  readonly gestes = signal<readonly string[]>([]);

  /** Once the user is signed in. A page that still lives sends its own; when it is closed, one of the others goes on. */
  async send(): Promise<void> {
    const owner = currentOwner();
    try {
      for (const page of await waitingStore.pages()) {
        navigator.locks.request(waitingLock(page), () => this.sendPage(page, owner)).catch(console.error);
      }
    } catch (error) {
      console.error(error);
    }
  }

  private async sendPage(page: string, owner: string): Promise<void> {
    const text = await waitingStore.read(page);
    const kept = text && (JSON.parse(text) as KeptPage);
    if (!kept || kept.owner !== owner) return;
    const rest = new Map(kept.actions.map((action) => [action.tag, action]));
    this.gestes.update((gestes) => [...gestes, ...kept.actions.map(({ geste }) => geste)]);
    await Promise.all(
      kept.actions.map(async ({ tag, rows, geste }) => {
        await this.networkManager.inTurn({ only: rows, inBackground: true, origin: page }, async () => {
          if (!(await this.sendAction(rest, tag))) return;
          // The next one must not leave before the device knows of this one's outcome.
          const left: KeptPage = { owner, actions: [...rest.values()] };
          await waitingStore.write(page, rest.size ? JSON.stringify(left) : null).catch(console.error);
        });
        this.gestes.update((gestes) => gestes.toSpliced(gestes.indexOf(geste), 1));
      }),
    );
  }

  /** Those behind it take over its outcome. False: the user has to sign in again first. */
  private async sendAction(rest: Map<string, KeptAction>, tag: string): Promise<boolean> {
    const { geste, rows: all } = rest.get(tag)!;
    const rows = withoutUnknown(all, this.metadataStore);
    let answer: BundleAnswer | undefined;
    try {
      if (!rows.length) answer = { Entities: [], KeyMappings: [] };
      else answer = (await this.findAnswer(rows)) ?? (await this.post(rows, tag));
    } catch (error) {
      if (hasLostSession(error)) return false;
      console.error(error);
      this.networkManager.loadingErrorDialog(toDoAgain(geste, error));
    }
    rest.delete(tag);
    for (const [other, action] of rest) {
      const later = answer
        ? afterArrival(action.rows, rows, answer, this.metadataStore)
        : afterRefusal(action.rows, rows, this.metadataStore);
      rest.set(other, { ...action, rows: later });
    }
    try {
      if (answer) this.show(rows, answer);
    } catch (error) {
      console.error(error); // it is saved all the same
    }
    return true;
  }

  /** The answer may have got lost with the page, and not every server knows a bundle by its tag. */
  private async findAnswer(rows: readonly BundleRow[]): Promise<BundleAnswer | undefined> {
    const added = rows.filter(({ entityAspect }) => entityAspect.entityState === 'Added');
    const types = Object.groupBy(added, ({ entityAspect }) => entityAspect.entityTypeName);
    try {
      const stored = Object.entries(types).map(async ([name, ofType = []]) => {
        const predicate = { personne_id: { in: ofType.map((row) => row['personne_id'] as string) } };
        const query = { forceRemote: true, inBackground: true, predicate };
        return [name, await this.repositoryOf(name).getFromSelect<object>(query)] as const;
      });
      return earlierAnswer(rows, Object.fromEntries(await Promise.all(stored)), this.metadataStore);
    } catch {
      return undefined; // it was told; the server may take the bundle all the same
    }
  }

  private repositoryOf(typeName: string): AbstractRepository<'presence_debuts'> {
    const { shortName } = this.metadataStore.getAsEntityType(typeName);
    // Whatever the type, what is kept concerns persons.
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
  private show(rows: readonly BundleRow[], { Entities }: BundleAnswer): void {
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
    }
  }
}
