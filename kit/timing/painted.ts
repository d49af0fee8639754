import { wait } from './wait.ts';

/** What has changed is on the screen by then: work that nobody looks at waits for it. A hidden page paints nothing. */
export const painted = (): Promise<void> =>
  Promise.race([new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done))), wait(100)]);
