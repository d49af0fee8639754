import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle, touchCards } from '../measure.ts';

/** The first screen in a playroom: a tablet six times slower than this machine, on a slow line. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
  const { page } = await arrive({ width: 820, height: 1180, touch: true });
  const person = new Person(page);
  const card = person.work.locator('app-carte').first();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const traffic = { requests: 0, bytes: 0 };
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => {
    if (encodedDataLength) traffic.requests++;
    traffic.bytes += encodedDataLength;
  });
  const work = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  const slowDown = async (isSlow: boolean) => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: isSlow ? 6 : 1 });
    const throughput = isSlow ? 5_000_000 / 8 : -1;
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: isSlow ? 80 : 0,
      downloadThroughput: throughput,
      uploadThroughput: throughput,
    });
  };

  const start = async () => {
    await page.goto(address);
    await person.tap(/courriel$/);
    await person.fill('Adresse courriel', 'educatrice@demo.example');
    await person.fill('Mot de passe', 'demo');
    await slowDown(true);
    // As long as it takes to type them.
    await page.waitForTimeout(5000);
    Object.assign(traffic, { requests: 0, bytes: 0 });
    const [before, worked] = [performance.now(), await work()];
    await person.tap('Se connecter');
    await card.waitFor();
    const seen = { time: performance.now() - before, work: (await work()) - worked, ...traffic };
    await slowDown(false);
    return seen;
  };
  await start();
  const runs: Awaited<ReturnType<typeof start>>[] = [];
  while (runs.length < 5) {
    await person.signOut();
    runs.push(await start());
  }
  const seen = (value: keyof (typeof runs)[0]) => middle(runs.map((run) => run[value]));
  measured('on a cheap tablet: 150 children after the sign-in button', seen('time'), 'ms', 3000);
  measured('… work of the processor until then', seen('work'), 'ms', 2500);
  measured('… sent over the network until then', seen('bytes') / 1000, 'kB', 600);
  measured('… in answers', seen('requests'), '', 40);

  // No answer ever comes: the cards must not wait for one.
  await page.route('**/SaveChanges', () => undefined);
  await slowDown(true);
  const touches = await touchCards(person.work.locator('app-carte:not(.present) .carte'), devtools);
  const most = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)]!;
  measured('… a tap on a child, 95 of 100', most(touches.map(({ click }) => click)), 'ms', 33);
  measured('… the same since the finger was lifted', most(touches.map(({ lift }) => lift)), 'ms', 50);
  await backend.close();
}
