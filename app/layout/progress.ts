import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';

/** Long work that covers the page: how far it is, and whether the network holds it up. */
@Injectable({ providedIn: 'root' })
export class Progress {
  private readonly raised = signal(false);
  private readonly works = signal(0);
  readonly isRefreshing = computed(() => this.raised() || this.works() > 0);
  readonly networkProblem = signal(false);
  readonly titleProgress = signal('');
  readonly percentage = signal(0);
  /** Loads the open screen again, whose last load has failed: what it shows may be missing or old. */
  readonly retry = signal<(() => void) | undefined>(undefined);
  private maxSteps = 15;
  private currentStep = 0;
  /** The network raised the cover, and only its end lowers it. */
  private heldByNetwork = false;
  private ending?: ReturnType<typeof setTimeout>;

  constructor() {
    const common = inject(Common);
    common.on(events.refreshStart, (work) => this.start(work));
    common.on(events.progressStep, (data) => {
      this.currentStep += data?.step || 1;
      this.percentage.set(Math.min(95, Math.floor((this.currentStep / this.maxSteps) * 100)));
    });
    common.on(events.refreshEnd, () => {
      if (!this.heldByNetwork) this.end();
    });
    common.on(events.networkProblemStart, () => {
      this.networkProblem.set(true);
      if (this.raised() && !this.ending) return;
      this.heldByNetwork = true;
      this.start();
    });
    common.on(events.networkProblemStop, () => {
      this.networkProblem.set(false);
      if (this.heldByNetwork) this.end();
    });
  }

  start({ steps = 0, title }: { steps?: number; title?: string } = {}): void {
    clearTimeout(this.ending);
    this.ending = undefined;
    this.currentStep = 0;
    this.maxSteps = steps > 0 ? steps : 15;
    this.percentage.set(0);
    this.titleProgress.set(title ?? 'Chargement');
    this.raised.set(true);
  }

  /** A moment later, so that work that follows at once does not make the page blink. */
  private end(): void {
    clearTimeout(this.ending);
    this.heldByNetwork = false;
    this.percentage.set(100);
    this.ending = setTimeout(() => {
      this.ending = undefined;
      this.raised.set(false);
    }, 200);
  }

  /** Covers the page until the returned function is called. */
  cover(title = 'Chargement'): () => void {
    if (!untracked(this.isRefreshing)) this.titleProgress.set(title);
    this.works.update((works) => works + 1);
    let covers = true;
    return () => {
      if (covers) this.works.update((works) => works - 1);
      covers = false;
    };
  }

  async during<T>(work: Promise<T>, title?: string): Promise<T> {
    const uncover = this.cover(title);
    try {
      return await work;
    } finally {
      uncover();
    }
  }
}
