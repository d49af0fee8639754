import { ApplicationRef, ChangeDetectorRef, ErrorHandler, inject } from '@angular/core';
import { Datacontext } from '../services/datacontext.ts';

/**
 * For settings without a save button: `const change = saveAtOnce()`, then `await change(() => (options.x = 1))`.
 * What the server refuses goes back to what it was, and nothing stays pending. True: saved.
 */
export function saveAtOnce(): (change: () => void) => Promise<boolean> {
  const edition = inject(Datacontext).edit();
  const errors = inject(ErrorHandler);
  const application = inject(ApplicationRef);
  const view = inject(ChangeDetectorRef);
  let running = 0;
  let isRefused = false;
  return async (change) => {
    change();
    if (!edition.changes().length) return true;
    let saved = false;
    running++;
    try {
      saved = await edition.save();
    } catch (error) {
      errors.handleError(error);
    }
    running--;
    isRefused ||= !saved;
    // Later taps may still carry the same row.
    if (isRefused && !running) {
      isRefused = false;
      // A control that was tapped goes back only from a value that the screen has given it.
      application.tick();
      edition.cancel(true);
      view.markForCheck();
    }
    return saved;
  };
}
