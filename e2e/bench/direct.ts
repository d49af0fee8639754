import { setTimeout as pause } from 'node:timers/promises';
import { createBackend } from '../../server/backend.ts';
import { day, localTime } from '../../server/time.ts';
import { arrive, Person } from '../app.ts';
import type { Measured } from '../measure.ts';

/** What an hour of other devices' work, ten changes a second, leaves in the memory of a screen that only looks on. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
  const { page } = await arrive();
  const person = new Person(page);
  await page.goto(address);
  await person.signIn('educatrice');
  await person.work.locator('app-carte').first().waitFor();

  const db = backend.databases.cpe;
  const children = db.all('personne', { personne_type_id: -1, statut: 208, installation_id: 100 });
  const at = (minute: number) => localTime(new Date(new Date().setHours(0, minute, 0, 0)));
  let count = 0;
  /** A child comes, goes, has both hours corrected and both taken back: the day is as long as before. */
  const play = async (messages: number) => {
    for (const end = count + messages; count < end; count += 6) {
      const { id: personne_id, installation_id } = children[(count / 6) % children.length]!;
      const punch = { personne_id, installation_id, date: day() };
      const { id: debut } = db.save('presence_debuts', { ...punch, debut: at(1) });
      const { id: fin } = db.save('presence_fins', { ...punch, fin: at(5) });
      db.save('presence_debuts', { id: debut, debut: at(2) });
      db.save('presence_fins', { id: fin, fin: at(4) });
      db.remove('presence_debuts', { id: debut });
      db.remove('presence_fins', { id: fin });
      // Others need the machine too; and the screen draws in between, as it does in an hour.
      await pause(5);
    }
    await pause(3000);
  };
  const devtools = await page.context().newCDPSession(page);
  const memory = async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024;
  };
  await play(3000);
  const before = await memory();
  await play(9000);
  measured('memory after 9,000 more changes of other devices', (await memory()) - before, 'kB', 1000);
  await backend.close();
}
