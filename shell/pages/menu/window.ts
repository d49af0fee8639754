import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/** The width of the window, followed for as long as the caller lives. */
export function windowWidth(): Signal<number> {
  const width = signal(innerWidth);
  const update = () => width.set(innerWidth);
  addEventListener('resize', update);
  inject(DestroyRef).onDestroy(() => removeEventListener('resize', update));
  return width;
}

/** Whether the on-screen keyboard covers a part of the page. */
export function keyboardShown(): Signal<boolean> {
  const shown = signal(false);
  const update = () => shown.set((visualViewport?.height ?? innerHeight) < innerHeight * 0.75);
  visualViewport?.addEventListener('resize', update);
  inject(DestroyRef).onDestroy(() => visualViewport?.removeEventListener('resize', update));
  return shown;
}
