import { currentDevice } from '#bridge/device';
import { pageEnd } from '#kit/page/pageEnd';

const chime = new Audio();

/**
 * Browsers keep silent until the user has touched the page, and Safari every sound that no tap has loaded itself: once is
 * enough, and it may be empty then. The menus stand in the page around this one.
 */
export function allowSound(pages: readonly Window[] = [window, window.parent]): void {
  for (const page of new Set(pages)) {
    page.addEventListener('click', () => chime.load(), { capture: true, once: true, signal: pageEnd });
  }
}

/** Every sound of the application: the device's own signal, or a small chime where it has none. */
export function beep(): void {
  const device = currentDevice();
  if (device?.beep) return device.beep();
  chime.src = '/assets/Sound/notification.mp3';
  chime.play().catch(console.warn);
}
