import { Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { unreadFields } from '#kit/fields/unread';
import { Common } from '../../common/common.ts';
import { events } from '../../common/events.ts';

/** A call that follows a save, below `api/`. */
export interface Suite {
  readonly path: string;
  readonly params?: Readonly<Record<string, string | number | null>>;
  /**
   * Somebody waits for what it sets off: a lost one goes again. One that tidies up does not, since it would take newer
   * records along; the next such save makes good its failure.
   */
  readonly isAwaited?: boolean;
}

/** Where recorded actions wait for the server. */
export interface Waiting {
  /** What its user has recorded and the server has not answered, in her words. */
  readonly gestes: Signal<readonly string[]>;
  /** What the server has refused, with its reasons, until its user has read it. */
  readonly refus: Signal<readonly string[]>;
  dropRefus(): Promise<void>;
}

/**
 * What the server does not have yet. There are five kinds:
 *
 * | what | kept | sent by | told by |
 * |---|---|---|---|
 * | changes of a screen before "Enregistrer" | entity cache, gone with the page; when the session ends, the tab, and while nobody sees the page, the device (`layout/unsaved.ts`) | `Saving` | shell's buttons, question on leaving |
 * | actions of this page that leave by themselves (a tap) | cache, and `waitingStore` on the device | `KeptSaves` | banner of attendance |
 * | such actions of pages that were closed | `waitingStore` | `Leftovers`, at the next start of the same user or a colleague | the same banner |
 * | changes made without a connection | change sets in the device's database | `offline/upload.ts`, when the user says so | question on the way back |
 * | what is typed into a visit report, until its save begins | browser's storage (`visite/brouillons.ts`) | the report, or the list of reports, when it opens | the report |
 *
 * What the server refuses of the second and third kind stays in `waitingStore` until its user has read it; of the fourth,
 * in its change set. This service asks nobody and loads nothing, so that the first screen can have it.
 */
@Injectable({ providedIn: 'root' })
export class Unsent {
  private readonly sources = signal<readonly Waiting[]>([]);
  private readonly cache = signal(false);

  /** Something would be lost with the page: pending in the cache, or typed where its field could not take it. */
  readonly hasChanges = computed(() => this.cache() || unreadFields().length > 0);
  readonly gestes = computed(() => this.sources().flatMap(({ gestes }) => gestes()));
  readonly refus = computed(() => this.sources().flatMap(({ refus }) => refus()));
  /** False: the device could not keep the last action, and closing the page would lose it. */
  readonly isKept = signal(true);

  constructor() {
    inject(Common).on(events.hasChangesChanged, ({ hasChanges }) => this.cache.set(hasChanges));
  }

  add(source: Waiting): void {
    this.sources.update((sources) => [...sources, source]);
  }

  /** Their user knows what to do again. */
  async dropRefus(): Promise<void> {
    await Promise.all(this.sources().map((source) => source.dropRefus()));
  }
}
