import { signal } from '@angular/core';

/** Milliseconds. A button that rests longer is no tap, or has come up where the page doesn't hear of it. */
const longest = 1000;

const isPressed = signal(false);
/** A finger or a mouse button is down: what moved now would let it come up on something else. */
export const pressed = isPressed.asReadonly();

let lifting: ReturnType<typeof setTimeout>;
const liftIn = (pause: number): void => {
  clearTimeout(lifting);
  lifting = setTimeout(() => isPressed.set(false), pause);
};

const on = (type: string, listener: () => void) => addEventListener(type, listener, { capture: true });
on('pointerdown', () => {
  isPressed.set(true);
  liftIn(longest);
});
// The click comes right behind it.
on('pointerup', () => liftIn(0));
on('pointercancel', () => liftIn(0));
