import { setTimeout as pause } from 'node:timers/promises';
import type { CDPSession, Locator } from 'playwright-core';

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

/**
 * Records the arrival of 100 children, as fast as a person taps; gives the time until each card has answered, the
 * shortest first.
 */
export const tapCards = (card: Locator): Promise<number[]> =>
  card.evaluate(async () => {
    const cards = [...document.querySelectorAll('app-carte:not(.present) button:first-of-type')];
    const taps: number[] = [];
    const wait = (time: number) => new Promise((done) => setTimeout(done, time));
    for (const button of cards.slice(0, 100) as HTMLElement[]) {
      // Nobody taps what she does not see.
      button.scrollIntoView({ block: 'nearest' });
      await wait(250);
      // A message comes right after the picture. Asked for before the tap, it overtakes the work that follows one.
      const { port1, port2 } = new MessageChannel();
      requestAnimationFrame(() => port2.postMessage(null));
      const drawn = new Promise((done) => (port1.onmessage = done));
      const start = performance.now();
      button.click();
      await drawn;
      taps.push(performance.now() - start);
      const card = button.closest('app-carte')!;
      if (!card.matches('.arrive, .present')) throw new Error('The card did not answer.');
      await wait(250);
      if (!card.matches('.present')) throw new Error('The arrival was not recorded.');
    }
    return taps.sort((a, b) => a - b);
  });

/** When a card has answered a finger, in milliseconds since the click and since the finger was lifted. */
interface Touch {
  readonly click: number;
  readonly lift: number;
}

/** As `tapCards`, with a finger, for which the browser has more to do. Only children who are not there match `cards`. */
export async function touchCards(cards: Locator, devtools: CDPSession): Promise<Touch[]> {
  const touches = await cards.first().evaluateHandle(() => {
    const touches: Touch[] = [];
    const listen = ({ timeStamp: lift }: MouseEvent) => {
      const click = performance.now();
      const { port1, port2 } = new MessageChannel();
      requestAnimationFrame(() => port2.postMessage(null));
      port1.onmessage = () => {
        const seen = performance.now();
        touches.push({ click: seen - click, lift: seen - lift });
      };
    };
    document.addEventListener('click', listen, true);
    return touches;
  });
  for (let i = 0; i < 100 && (await cards.count()); i++) {
    const card = (await cards.first().elementHandle())!;
    // Groups on the way there get their true height only now.
    for (let i = 0; i < 2; i++) {
      await card.evaluate((element) => element.scrollIntoView({ block: 'nearest' }));
      await pause(250);
    }
    const { x, y, width, height } = (await card.boundingBox())!;
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    await pause(80);
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await card.waitForSelector('xpath=ancestor::app-carte[contains(@class, "present")]');
    await pause(250);
  }
  return touches.jsonValue();
}
