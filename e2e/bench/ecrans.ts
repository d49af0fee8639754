import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** What shows that each of the slowest screens stands. */
const screens = [
  ['Présence', '/presence', 'app-carte'],
  ['Congés', '/demande_employe', 'tbody tr'],
  ['Utilisateurs', '/users', 'tbody tr'],
  ['F. de temps', '/gestiontemps', 'tbody tr'],
  ['L. rappel', '/listeRappel', 'app-grid, table, [role=grid]'],
  ['Enfants', '/enfants', 'tbody tr'],
] as const;

/** The first visit of a screen, when its code runs for the first time, on the tablet of `tablette.ts`. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
  const browser = (await arrive()).page.context().browser()!;
  const times = new Map<string, number[]>(screens.map(([name]) => [name, []]));
  const works = new Map<string, number[]>(screens.map(([name]) => [name, []]));
  for (let run = 0; run < 3; run++) {
    const person = new Person(
      await browser.newPage({
        locale: 'fr-CA',
        timezoneId: 'America/Montreal',
        viewport: { width: 820, height: 1180 },
      }),
    );
    await person.page.goto(address);
    await person.signIn('direction');
    await person.sees('Accueil');
    // What the page fetches ahead has arrived.
    await person.page.waitForTimeout(8000);
    const devtools = await person.page.context().newCDPSession(person.page);
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 6 });
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 80,
      downloadThroughput: 5_000_000 / 8,
      uploadThroughput: 5_000_000 / 8,
    });
    const work = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };
    for (const [name, path, shown] of screens) {
      const [before, worked] = [performance.now(), await work()];
      await person.work.locator('body').evaluate((_, path) => (location.hash = `#!${path}`), path);
      await person.work
        .locator(shown)
        .nth(name === 'L. rappel' ? 0 : 1)
        .waitFor();
      times.get(name)!.push(performance.now() - before);
      works.get(name)!.push((await work()) - worked);
      await person.page.waitForTimeout(2000);
    }
    await person.page.close();
  }
  for (const [name] of screens) {
    measured(`on a cheap tablet, first visit: ${name}`, middle(times.get(name)!), 'ms', 1000);
    measured('… work of the processor', middle(works.get(name)!), 'ms', 900);
  }
  await backend.close();
}
