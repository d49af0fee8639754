import { createBackend } from '../../server/backend.ts';
import { arrive, Person } from '../app.ts';
import { type Measured, middle, tapCards } from '../measure.ts';

/** The attendance of 150 children, as an educator meets it. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
  const { page } = await arrive();
  const person = new Person(page);
  const card = person.work.locator('app-carte').first();

  const start = async () => {
    await page.goto(address);
    await person.tap(/courriel$/);
    await person.fill('Adresse courriel', 'educatrice@demo.example');
    await person.fill('Mot de passe', 'demo');
    const before = performance.now();
    await person.tap('Se connecter');
    await card.waitFor();
    return performance.now() - before;
  };
  await start();
  const times: number[] = [];
  for (let i = 0; i < 5; i++) {
    await person.signOut();
    times.push(await start());
  }
  measured('attendance of 150 children after the sign-in button', middle(times), 'ms', 2500);

  // No answer ever comes: the cards must not wait for one.
  await page.route('**/SaveChanges', () => undefined);
  const taps = await tapCards(card);
  measured('a tap on a child, 95 of 100', taps[Math.floor(taps.length * 0.95)]!, 'ms', 50);
  await backend.close();
}
