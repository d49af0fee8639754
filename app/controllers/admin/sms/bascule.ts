import { signal } from '@angular/core';
import { once } from '../../../layout/once.ts';

/** A setting that applies at a tap: it turns at once, and back when the server refuses. */
export function bascule(send: (on: boolean) => Promise<unknown>) {
  const on = signal(false);
  const toggle = once(async () => {
    const wanted = !on();
    on.set(wanted);
    try {
      await send(wanted);
    } catch (error) {
      on.set(!wanted);
      throw error;
    }
  });
  return { on, toggle };
}
