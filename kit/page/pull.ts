import { DestroyRef, ElementRef, inject } from '@angular/core';

/** How far a finger pulls the page, in pixels. */
const far = 90;

/** For the constructor of a page or dialog: who pulls it down from its top has it read anew. */
export function onPull(refresh: () => unknown): void {
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  const end = new AbortController();
  inject(DestroyRef).onDestroy(() => end.abort());
  const listening = { passive: true, signal: end.signal };
  let from: Touch | undefined;
  page.addEventListener(
    'touchstart',
    ({ touches, target }) => (from = touches.length === 1 && isAtTop(target) ? touches[0] : undefined),
    listening,
  );
  page.addEventListener(
    'touchend',
    ({ changedTouches: [to] }) => {
      if (!from || !to) return;
      const [across, down] = [Math.abs(to.clientX - from.clientX), to.clientY - from.clientY];
      from = undefined;
      if (down > far && down > 2 * across) refresh();
    },
    listening,
  );
}

/** Neither what the finger touches nor anything around it is scrolled. */
function isAtTop(target: EventTarget | null): boolean {
  for (let at = target as Element | null; at; at = at.parentElement) if (at.scrollTop > 0) return false;
  return true;
}
