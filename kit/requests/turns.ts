import { signal, untracked } from '@angular/core';

/** One that wants turns. */
export interface Place {
  /** What it has to do with; without it, with everything of its origin that can go on. */
  readonly about?: readonly unknown[];
  /** Places of different origin have nothing to do with each other. */
  readonly origin?: string;
}

/** One at a time, in order. Who is stuck steps aside, and those pass that have nothing to do with it. */
export class Turns {
  /** In the order of joining, until they leave. */
  private readonly line: Place[] = [];
  private readonly ready = new Map<Place, () => void>();
  private readonly aside = new Set<Place>();
  private readonly between: (() => void)[] = [];
  private current?: Place;
  readonly isTaken = signal(false);

  join(place: Place): void {
    this.line.push(place);
  }

  /** Resolves when it is its turn, at once while it still is. */
  take(place: Place): Promise<void> {
    if (this.current === place) return Promise.resolve();
    return new Promise((resolve) => {
      this.ready.set(place, resolve);
      this.next();
    });
  }

  /** Lets others go first; it keeps its place, and takes a turn again to go on. */
  stepAside(place: Place): void {
    this.aside.add(place);
    this.end(place);
  }

  /** How many others are stuck beside it; none as long as it has not stepped aside itself. */
  stuckBeside(place: Place): number {
    return this.aside.has(place) ? this.aside.size - 1 : 0;
  }

  /** Who is stuck, and who has to wait until they have left. */
  held(): readonly Place[] {
    const held: Place[] = [];
    for (const place of this.line) {
      const waits = place.about && held.some((before) => isRelated(before, place));
      if (this.aside.has(place) || waits) held.push(place);
    }
    return held;
  }

  leave(place: Place): void {
    this.line.splice(this.line.indexOf(place), 1);
    this.aside.delete(place);
    this.end(place);
  }

  /** Runs at once, or when the turn that is taken has ended: before the next one begins. */
  betweenTurns(work: () => void): void {
    if (untracked(this.isTaken)) this.between.push(work);
    else work();
  }

  private end(place: Place): void {
    if (this.current === place) {
      this.current = undefined;
      this.isTaken.set(false);
      for (const work of this.between.splice(0)) {
        try {
          work();
        } catch (error) {
          reportError(error); // neither the turn that has ended nor the next one has failed
        }
      }
    }
    this.next();
  }

  private next(): void {
    if (this.current) return;
    const held = this.held();
    const mustWait = (place: Place, before: Place) =>
      isRelated(before, place) && (!!place.about || !before.about || !held.includes(before));
    const next = this.line.find(
      (place, i) => this.ready.has(place) && !this.line.slice(0, i).some((before) => mustWait(place, before)),
    );
    if (!next) return;
    const begin = this.ready.get(next)!;
    this.ready.delete(next);
    this.current = next;
    this.isTaken.set(true);
    begin();
  }
}

const isRelated = (a: Place, b: Place): boolean =>
  a.origin === b.origin && (!a.about || !b.about || a.about.some((thing) => b.about!.includes(thing)));
