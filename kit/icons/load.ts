import { wait } from '../timing/wait.ts';

/** Puts the drawings of all icons into the page, so that a lost connection takes none away. */
export async function loadIcons(): Promise<void> {
  for (;;) {
    const answer = await fetch('/assets/icons.svg').catch(() => undefined);
    if (answer?.ok) {
      const drawings = new DOMParser().parseFromString(await answer.text(), 'image/svg+xml').documentElement;
      drawings.style.display = 'none';
      document.body.prepend(drawings);
      return;
    }
    await wait(5000);
  }
}
