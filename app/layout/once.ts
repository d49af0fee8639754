import { ErrorHandler, inject } from '@angular/core';

/** A second tap while the first one's work is under way does nothing. A failure is shown, never thrown. */
export function once(action: () => unknown): () => Promise<void> {
  const errors = inject(ErrorHandler);
  let busy = false;
  return async () => {
    if (busy) return;
    busy = true;
    try {
      await action();
    } catch (error) {
      errors.handleError(error);
    } finally {
      busy = false;
    }
  };
}
