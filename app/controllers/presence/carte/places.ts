import { ElementRef, Injector, afterNextRender, effect, inject } from '@angular/core';

/** Milliseconds until people have seen which card lies under their finger. */
const glance = 400;

/**
 * A load or a colleague's move changes the order of the cards, and a finger on its way would meet another child: those
 * that have changed places take no tap for a moment. The others do, since many children come at once.
 */
export function shieldMovedCards(order: () => unknown): void {
  const screen = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  const places = () =>
    new Map(
      Array.from(screen.querySelectorAll<HTMLElement>('app-carte'), (card) => {
        const { x, y } = card.getBoundingClientRect();
        return [card, `${x} ${y}`];
      }),
    );
  const shielded = new Set<HTMLElement>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const release = () => {
    for (const card of shielded) card.style.pointerEvents = '';
    shielded.clear();
  };

  effect(() => {
    order();
    // The cards still stand as their user sees them.
    const before = places();
    if (!before.size) return;
    const shield = () => {
      for (const [card, place] of places()) if (before.get(card) !== place) shielded.add(card);
      for (const card of shielded) card.style.pointerEvents = 'none';
      clearTimeout(timer);
      timer = setTimeout(release, glance);
    };
    afterNextRender({ read: shield }, { injector });
  });
}
