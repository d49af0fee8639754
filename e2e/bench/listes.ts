import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle } from '../measure.ts';

/** The lists that every screen waits for, in a centre with 300 children. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const browser = (await arrive()).page.context().browser()!;
  const person = new Person(await browser.newPage({ locale: 'fr-CA', timezoneId: 'America/Montreal' }));
  await person.page.goto(await backend.listen());
  await person.signIn('direction');
  const times: number[] = [];
  for (let run = 0; run < 5; run++) {
    times.push(
      await person.work.locator('body').evaluate(async () => {
        const lists = await new Promise<PerformanceEntry>((found) =>
          new PerformanceObserver((seen) => found(seen.getEntries()[0]!)).observe({
            type: 'measure',
            buffered: true,
          }),
        );
        return lists.duration;
      }),
    );
    await person.page.reload();
  }
  measured('the lists that all screens share, in the cache', middle(times), 'ms', 1500);
  await backend.close();
}
