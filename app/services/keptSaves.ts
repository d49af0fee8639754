import { Injectable, inject, signal } from '@angular/core';
import type { Entity } from 'breeze-client';
import { readStored, waitingLock } from '../../bridge/storage.ts';
import { type BundleRow, bundleOf } from '../../kit/entities/bundles.ts';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import type { SaveOptions } from './networkManager.ts';
import { hasLostSession } from './networkRules.ts';
import { waitingStore } from './store/waitingStore.ts';

/** An action that the server has not answered. */
export interface KeptAction {
  readonly geste: string;
  readonly tag: string;
  /** When it was recorded, in milliseconds. */
  readonly date: number;
  readonly rows: readonly BundleRow[];
  /** The server has refused it, and why, in words for its user, who has not read them yet. */
  readonly refus?: string;
}

/** What one page leaves behind. */
export interface KeptPage {
  readonly owner: string;
  readonly actions: readonly KeptAction[];
}

/** User and profile: nobody else sends or sees what they have recorded. */
export const currentOwner = (): string => `${readStored('userName')} ${readStored('module')}`;

interface Waiting extends Omit<KeptAction, 'rows' | 'refus'> {
  readonly entities: readonly Entity[];
  /** As they left; until then they leave as they are at that moment. */
  sent?: readonly BundleRow[];
}

/** Keeps on the device what leaves in the background, until the server has answered. Nobody waits for the device. */
@Injectable({ providedIn: 'root' })
export class KeptSaves {
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly waiting = new Set<Waiting>();
  /** Begins with the time: the pages of a device are in order. */
  private readonly page = `${Date.now()} ${crypto.randomUUID()}`;
  private owner?: string;
  private alive?: Promise<void>;
  private writing: Promise<void> = Promise.resolve();
  /** A write has yet to begin, and takes along what changes until then. */
  private isDue = false;
  /** False: the device could not keep the last change, and closing the page would lose something. */
  readonly isKept = signal(true);

  async during<T>(
    geste: string,
    entities: readonly Entity[],
    save: (options: SaveOptions) => Promise<T>,
  ): Promise<T> {
    const action: Waiting = { geste, tag: crypto.randomUUID(), date: Date.now(), entities };
    this.waiting.add(action);
    void this.write();
    const onLeave = () => (action.sent = bundleOf(this.manager, entities));
    let isAnswered = true;
    try {
      return await save({ tag: action.tag, onLeave });
    } catch (error) {
      isAnswered = !hasLostSession(error);
      throw error;
    } finally {
      if (isAnswered) this.waiting.delete(action);
      const written = this.write();
      // Whoever hears of the lost session asks next whether the device has it.
      if (!isAnswered) await written;
    }
  }

  private write(): Promise<void> {
    this.owner ??= currentOwner();
    if (this.isDue) return this.writing;
    this.isDue = true;
    this.writing = this.writing
      .then(() => this.writeNow())
      .then(
        () => this.isKept.set(true),
        (error: unknown) => {
          console.error(error);
          this.isKept.set(false);
        },
      );
    return this.writing;
  }

  private async writeNow(): Promise<void> {
    this.isDue = false;
    await (this.alive ??= this.live());
    const actions = [...this.waiting].map(({ entities, sent, ...action }): KeptAction => ({
      ...action,
      rows: sent ?? bundleOf(this.manager, entities),
    }));
    const kept: KeptPage = { owner: this.owner!, actions };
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
