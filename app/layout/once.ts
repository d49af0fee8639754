import { ErrorHandler, inject } from '@angular/core';

/** A second tap while the first one's work is under way does nothing. A failure is shown, never thrown. */
export function once<A extends unknown[]>(action: (...args: A) => unknown): (...args: A) => Promise<void> {
  const errors = inject(ErrorHandler);
  let busy = false;
  return async (...args) => {
    if (busy) return;
    busy = true;
    try {
      await action(...args);
    } catch (error) {
      errors.handleError(error);
    } finally {
      busy = false;
    }
  };
}
