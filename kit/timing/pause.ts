import { DestroyRef, inject } from '@angular/core';

/** Runs the last of several quick calls once they pause; `now` doesn't wait. Ends with its owner, who then runs it too. */
export function afterPause(action: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const now = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    action();
  };
  inject(DestroyRef).onDestroy(now);
  return {
    in(milliseconds: number): void {
      clearTimeout(timer);
      timer = setTimeout(now, milliseconds);
    },
    now,
  };
}
