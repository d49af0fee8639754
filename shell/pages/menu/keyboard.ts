import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/** Whether the on-screen keyboard covers a part of the page. */
export function keyboardShown(): Signal<boolean> {
  const shown = signal(false);
  // Somebody who enlarges the page sees less of it, too.
  const height = () => (visualViewport ? visualViewport.height * visualViewport.scale : innerHeight);
  const update = () => shown.set(height() < innerHeight * 0.75);
  visualViewport?.addEventListener('resize', update);
  inject(DestroyRef).onDestroy(() => visualViewport?.removeEventListener('resize', update));
  return shown;
}
