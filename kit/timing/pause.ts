import { DestroyRef, inject } from '@angular/core';

/** Runs the last of several quick calls once they pause; `now` doesn't wait. What still waits ends with its owner. */
export function afterPause(action: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const now = () => {
    if (timer === undefined) return;
    stop();
    action();
  };
  inject(DestroyRef).onDestroy(stop);
  return {
    /** Without a pause, at once. */
    in(milliseconds: number): void {
      stop();
      timer = setTimeout(now, milliseconds);
      if (!milliseconds) now();
    },
    now,
  };
}
