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

/** Milliseconds until a tap has closed its dialog, on a slow tablet. */
const atOnce = 100;
const lastTap = { x: 0, y: 0, at: -Infinity };
const note = ({ clientX: x, clientY: y }: PointerEvent) =>
  Object.assign(lastTap, { x, y, at: performance.now() });
addEventListener('pointerup', note, { capture: true });

/**
 * A dialog has closed, and what it covered is there again. Where a tap on it has done that, its user goes on at once, as to
 * the next child: only at the place of this tap, where the second of a double tap comes, nothing is reached.
 */
export function uncovered(): void {
  if (performance.now() - lastTap.at > atOnce) return moved();
  const shield = document.createElement('div');
  shield.className = 'tap-shield';
  shield.style.left = `${lastTap.x}px`;
  shield.style.top = `${lastTap.y}px`;
  document.body.append(shield);
  setTimeout(() => shield.remove(), doubleTap);
}
