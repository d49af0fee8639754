import { ownFile } from '../http/ownFile.ts';
import { wait } from '../timing/wait.ts';

/** Puts the drawings of all icons into the page, so that a lost connection takes none away. */
export async function loadIcons(): Promise<void> {
  for (;;) {
    const file = await ownFile('/assets/icons.svg').catch(() => undefined);
    if (file) {
      const drawings = new DOMParser().parseFromString(file, 'image/svg+xml').documentElement;
      drawings.style.display = 'none';
      document.body.prepend(drawings);
      return;
    }
    await wait(5000);
  }
}
