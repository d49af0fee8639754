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

/** What fills the page: the frame of the daily work, and in it that of a report, which may let itself be printed, not read. */
function pageIn(page: Window): Window {
  const frame = [...page.document.querySelectorAll('iframe')].find(({ offsetWidth }) => offsetWidth);
  const inner = frame?.contentWindow;
  if (!inner) return page;
  return frame.contentDocument ? pageIn(inner) : inner;
}

/** Of a frame browsers print only what shows. Their shortcut prints all that stands in it instead. */
export function printByShortcut(): () => void {
  const print = (event: KeyboardEvent) => {
    const isShortcut = event.key.toLowerCase() === 'p' && (event.ctrlKey || event.metaKey);
    if (!isShortcut || event.altKey || event.shiftKey) return;
    try {
      pageIn(window).print();
      event.preventDefault();
    } catch {
      // The report of another address: the browser prints what it can.
    }
  };
  addEventListener('keydown', print);
  return () => removeEventListener('keydown', print);
}
