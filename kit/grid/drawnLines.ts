import { type ElementRef, type Signal, afterRenderEffect, computed, signal } from '@angular/core';
import { injectVirtualizer, observeElementRect } from '@tanstack/angular-virtual';
import { isPrinted } from '../page/print.ts';
import { painted } from '../timing/painted.ts';

/** Where a line stands in the list; on paper lines follow one another. */
export interface Placed {
  readonly index: number;
  readonly start?: number;
  readonly end?: number;
}

interface Lines<I> {
  readonly items: Signal<readonly I[]>;
  readonly scroller: Signal<ElementRef<HTMLElement>>;
  /** The lines that stand in the page. */
  readonly drawn: Signal<readonly ElementRef<HTMLElement>[]>;
  /** What a line will take, where it is known before it is drawn. */
  readonly heightOf: (item: I | undefined) => number | null;
  /** What most lines take on a wide page; on a phone they take other heights. */
  readonly usualHeight: Signal<number | undefined>;
  readonly isNarrow: Signal<boolean>;
}

const firstLines = 8;

/** Which lines of a long list are drawn: those in sight and a few around them. The list keeps the room of all others. */
export function injectDrawnLines<I extends { readonly key: string }>({
  items,
  scroller,
  drawn,
  heightOf,
  usualHeight,
  isNarrow,
}: Lines<I>) {
  /** Lines out of sight are drawn ahead for those who scroll; one always, which the keyboard can go on to. */
  const isScrolled = signal(false);
  const usual = computed(() => (isNarrow() ? undefined : usualHeight()));
  const virtual = injectVirtualizer<HTMLElement, HTMLElement>(() => ({
    count: items().length,
    scrollElement: scroller(),
    estimateSize: (index) => heightOf(items()[index]) ?? usual() ?? 40,
    // An empty list is low. Those that know their rows are told at once how far down they will reach, and draw them once.
    observeElementRect: (virtual, told) =>
      observeElementRect(virtual, ({ width, height }) => {
        const reaches = width >= 480 && usualHeight();
        const room = reaches ? innerHeight - virtual.scrollElement!.getBoundingClientRect().top : 0;
        told({ width, height: Math.max(height, Math.round(room)) });
      }),
    overscan: isScrolled() ? 4 : 1,
    getItemKey: (index) => items()[index]?.key ?? index,
    useApplicationRefTick: false,
  }));
  /** On a slow device the first lines take a while: they show before the others are drawn. */
  const isBegun = signal(false);
  const shown = computed((): readonly (I & Placed)[] => {
    if (isPrinted()) return items().map((item, index) => ({ ...item, index }));
    return virtual
      .getVirtualItems()
      .slice(0, isBegun() ? undefined : firstLines)
      .filter(({ index }) => index < items().length)
      .map(({ index, start, end }) => ({ ...items()[index]!, index, start, end }));
  });

  afterRenderEffect(() => {
    const scrolled = () => isScrolled.set(true);
    scroller().nativeElement.addEventListener('scroll', scrolled, { once: true, passive: true });
  });
  afterRenderEffect(() => {
    for (const { nativeElement } of drawn()) virtual.measureElement(nativeElement);
    if (drawn().length) void painted().then(() => isBegun.set(true));
  });

  return {
    shown,
    /** The room of the lines before and after them. */
    before: computed(() => shown()[0]?.start ?? 0),
    after: computed(() => (isPrinted() ? 0 : virtual.getTotalSize() - (shown().at(-1)?.end ?? 0))),
    scrollTo: (index: number) => virtual.scrollToIndex(index),
  };
}
