import { ApplicationRef, inject, signal } from '@angular/core';

const printed = signal(false);
/** The page is on its way to paper: lists show all of their rows. */
export const isPrinted = printed.asReadonly();

/** Draws the page for paper at once: the browser waits for nothing. */
export function drawForPaper(): void {
  const application = inject(ApplicationRef);
  for (const type of ['beforeprint', 'afterprint']) {
    addEventListener(type, () => {
      printed.set(type === 'beforeprint');
      application.tick();
    });
  }
}

/** Of a frame browsers print only what shows. Their shortcut prints the whole page of this window instead. */
export function printByShortcut(find: () => Window | null | undefined): () => void {
  const print = (event: KeyboardEvent) => {
    const isShortcut = event.key.toLowerCase() === 'p' && (event.ctrlKey || event.metaKey);
    const page = isShortcut && !event.altKey && !event.shiftKey && find();
    if (!page) return;
    event.preventDefault();
    page.print();
  };
  addEventListener('keydown', print);
  return () => removeEventListener('keydown', print);
}
