import { ErrorHandler, inject } from '@angular/core';
import { Datacontext } from '../services/datacontext.ts';

/**
 * For settings without a save button: `const change = saveAtOnce()`, then `await change(() => (options.x = 1))`.
 * What the server refuses goes back to what it was, and nothing stays pending. True: saved.
 */
export function saveAtOnce(): (change: () => void) => Promise<boolean> {
  const edition = inject(Datacontext).edit();
  const errors = inject(ErrorHandler);
  return async (change) => {
    change();
    let saved = false;
    try {
      saved = await edition.save();
    } catch (error) {
      errors.handleError(error);
    }
    if (!saved) edition.cancel(true);
    return saved;
  };
}
