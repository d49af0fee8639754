import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import type { Entity } from 'breeze-client';
import { readStored, waitingLock } from '#bridge/storage';
import { type BundleRow, bundleOf } from '#kit/entities/bundles';
import { holdPage } from '#kit/page/hold';
import { timeNow } from '#kit/timing/clock';
import { painted } from '#kit/timing/painted';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import type { SaveOptions } from '../networkManager.ts';
import { hasLostSession, toDoAgain } from '../networkRules.ts';
import { currentClient } from '../store/text.ts';
import { type Suite, Unsent, type Waiting } from './unsent.ts';
import { waitingStore } from './waitingStore.ts';

/** An action that the server has not answered. */
export interface KeptAction {
  readonly geste: string;
  readonly tag: string;
  /** When it was recorded, in milliseconds. */
  readonly date: number;
  readonly rows: readonly BundleRow[];
  /** What the server is asked once it has the rows. */
  readonly puis?: Suite;
  /** The server has refused it, and why, in words for its user, who has not read them yet. */
  readonly refus?: string;
}

/** What one page leaves behind. */
export interface KeptPage {
  readonly owner: string;
  /** Her colleagues may use the device next. */
  readonly client?: string | null;
  readonly actions: readonly KeptAction[];
}

/** User and profile. */
export const currentOwner = (): string => `${readStored('userName')} ${readStored('module')}`;

interface Sending extends Omit<KeptAction, 'rows' | 'refus'> {
  readonly entities: readonly Entity[];
  /** As they left; until then they leave as they are at that moment. */
  sent?: readonly BundleRow[];
}

/** Keeps on the device what leaves in the background, until the server has answered. Nobody waits for the device. */
@Injectable({ providedIn: 'root' })
export class KeptSaves implements Waiting {
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly unsent = inject(Unsent);
  private readonly waiting = signal<readonly Sending[]>([]);
  private readonly refused = signal<readonly KeptAction[]>([]);
  readonly gestes = computed(() => this.waiting().map(({ geste }) => geste));
  readonly refus = computed(() => this.refused().flatMap(({ refus }) => refus ?? []));
  /** Begins with the time: the pages of a device are in order. */
  private readonly page = `${Date.now()} ${crypto.randomUUID()}`;
  private owner?: Pick<KeptPage, 'owner' | 'client'>;
  private alive?: Promise<void>;
  private writing: Promise<void> = Promise.resolve();
  /** A write has yet to begin, and takes along what changes until then. */
  private isDue = false;

  constructor() {
    this.unsent.add(this);
    // Closed now, nobody else would see them until this user comes back to this device: the browser asks first.
    const isWaiting = computed(() => this.waiting().length > 0);
    effect((end) => {
      if (isWaiting()) end(holdPage());
    });
  }

  /** `save` gives false when the rows were refused. */
  async during(
    { geste, puis }: Pick<KeptAction, 'geste' | 'puis'>,
    entities: readonly Entity[],
    save: (options: SaveOptions) => Promise<boolean>,
  ): Promise<boolean> {
    const action: Sending = { geste, puis, tag: crypto.randomUUID(), date: timeNow(), entities };
    this.waiting.update((others) => [...others, action]);
    // First of all its user sees it.
    await painted();
    void this.write();
    const onLeave = () => (action.sent = bundleOf(this.manager, entities));
    let isAnswered = true;
    try {
      const isSaved = await save({ tag: action.tag, onLeave });
      if (!isSaved) this.refuse(action, geste);
      return isSaved;
    } catch (error) {
      // After the end of the session the device has it until the next sign-in, if it can keep anything.
      isAnswered = !hasLostSession(error) || !(await this.isWritten());
      if (isAnswered) this.refuse(action, toDoAgain(geste, error));
      throw error;
    } finally {
      if (isAnswered) this.waiting.update((others) => others.filter((other) => other !== action));
      void this.write();
    }
  }

  private async isWritten(): Promise<boolean> {
    await this.write();
    return untracked(this.unsent.isKept);
  }

  async dropRefus(): Promise<void> {
    if (!untracked(this.refused).length) return;
    this.refused.set([]);
    await this.write();
  }

  /** It outlives the page until its user has read it. */
  private refuse({ geste, date }: Sending, refus: string): void {
    const tag = crypto.randomUUID();
    this.refused.update((others) => [...others, { geste, date, tag, rows: [], refus }]);
  }

  private write(): Promise<void> {
    this.owner ??= { owner: currentOwner(), client: currentClient() };
    if (this.isDue) return this.writing;
    this.isDue = true;
    this.writing = this.writing
      .then(() => this.writeNow())
      .then(
        () => this.unsent.isKept.set(true),
        (error: unknown) => {
          console.error(error);
          this.unsent.isKept.set(false);
        },
      );
    return this.writing;
  }

  private async writeNow(): Promise<void> {
    this.isDue = false;
    await (this.alive ??= this.live());
    const waiting = untracked(this.waiting).map(({ entities, sent, ...action }): KeptAction => ({
      ...action,
      rows: sent ?? bundleOf(this.manager, entities),
    }));
    const actions = [...waiting, ...untracked(this.refused)];
    const kept: KeptPage = { ...this.owner!, actions };
    await waitingStore.write(this.page, actions.length ? JSON.stringify(kept) : null);
  }

  /** While this page lives, no other sends what it keeps. */
  private live(): Promise<void> {
    return new Promise((resolve, reject) => {
      const hold = () => new Promise<never>(() => resolve());
      navigator.locks.request(waitingLock(this.page), hold).catch(reject);
    });
  }
}
