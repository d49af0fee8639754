import { wait } from './wait.ts';

/** Nobody has tapped for a second: work that can wait slows nobody down then. It waits ten seconds at most. */
export async function calm(): Promise<void> {
  const start = performance.now();
  let last = start;
  const touched = () => (last = performance.now());
  addEventListener('click', touched, { capture: true, passive: true });
  while (performance.now() < Math.min(last + 1000, start + 10_000)) await wait(250);
  removeEventListener('click', touched, { capture: true });
}
