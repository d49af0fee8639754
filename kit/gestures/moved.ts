/** Milliseconds. */
export const doubleTap = 400;
let moving: ReturnType<typeof setTimeout> | undefined;

/**
 * Other things have come to lie under the finger, as when a dialog opens or closes: the second of a double tap must not
 * reach them (`.dialog-moving` in the theme).
 */
export function moved(): void {
  const { documentElement: root } = document;
  clearTimeout(moving);
  root.classList.add('dialog-moving');
  root.onmousedown = (event) => event.preventDefault(); // the field in focus keeps it
  moving = setTimeout(() => {
    root.classList.remove('dialog-moving');
    root.onmousedown = null;
  }, doubleTap);
}
