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

const frameIn = ({ document }: Window): HTMLIFrameElement | undefined =>
  [...document.querySelectorAll('iframe')].find(({ offsetWidth }) => offsetWidth);

/** What fills the page: the frame of the daily work, and in it that of a report, which may let itself be printed, not read. */
function pageIn(page: Window): Window {
  const frame = frameIn(page);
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

/** Pixels that browsers bring onto an upright sheet, by making them smaller. */
const sheetWidth = 1000;

/**
 * The browser's own menu prints the page around the frame, and of the frame what shows: on paper it is as large as all
 * that stands in it. Its rules for paper, which give it that size, hold a moment too late: they are tried before.
 */
export function printWholeFrame(): () => void {
  const grow = () => {
    const frame = frameIn(window);
    const inner = frame?.contentDocument;
    if (!inner) return;
    frame.contentWindow!.dispatchEvent(new Event('beforeprint'));
    const paper = [...inner.styleSheets]
      .flatMap(({ cssRules }) => [...cssRules] as Partial<CSSMediaRule>[])
      .flatMap(({ media }) => (media?.mediaText === 'print' ? media : []));
    for (const media of paper) media.mediaText = 'all';
    frame.style.width = `${Math.min(frame.offsetWidth, sheetWidth)}px`;
    const { scrollWidth, scrollHeight } = inner.documentElement;
    frame.style.width = '';
    for (const media of paper) media.mediaText = 'print';
    frame.style.setProperty('--paper-width', `${scrollWidth}px`);
    frame.style.setProperty('--paper-height', `${scrollHeight}px`);
  };
  const end = () => frameIn(window)?.contentWindow?.dispatchEvent(new Event('afterprint'));
  addEventListener('beforeprint', grow);
  addEventListener('afterprint', end);
  return () => {
    removeEventListener('beforeprint', grow);
    removeEventListener('afterprint', end);
  };
}
