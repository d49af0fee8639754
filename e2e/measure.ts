import type { Locator } from 'playwright-core';

/** Prints one figure beside its goal; nothing depends on it. */
export type Measured = (name: string, value: number, unit: 'ms' | 'kB' | '', goal: number) => void;

/** The middle of several figures, so that a busy machine tells less. */
export const middle = (figures: readonly number[]): number =>
  figures.toSorted((a, b) => a - b)[Math.floor(figures.length / 2)]!;

/** The middle time of several runs. */
export async function median(runs: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < runs; i++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return middle(times);
}

/** Records the arrival of 100 children; gives the time until each card has changed, the shortest first. */
export const tapCards = (card: Locator): Promise<number[]> =>
  card.evaluate(async () => {
    const cards = [...document.querySelectorAll('app-carte:not(.present) button:first-of-type')];
    const taps: number[] = [];
    for (const button of cards.slice(0, 100) as HTMLElement[]) {
      const start = performance.now();
      button.click();
      // A message comes right after the picture, and before the timers of what follows a tap.
      await new Promise((drawn) => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = drawn;
        requestAnimationFrame(() => port2.postMessage(null));
      });
      if (!button.closest('app-carte')!.matches('.present')) throw new Error('The card did not change.');
      taps.push(performance.now() - start);
    }
    return taps.sort((a, b) => a - b);
  });
