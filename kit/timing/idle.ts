import { wait } from './wait.ts';

/** The page has nothing to do: no tap has to wait for what follows. Safari can't tell, and gets a moment instead. */
export const idle = (): Promise<unknown> =>
  'requestIdleCallback' in window ? new Promise((done) => requestIdleCallback(done)) : wait(250);
