import { setTimeout as pause } from 'node:timers/promises';
import { createBackend } from '../../server/backend.ts';
import { type Measured, middle } from '../measure.ts';
import { UnwatchedTab } from '../unwatched.ts';

/** What shows that each of the slowest screens stands: its own rows, not those of the screen before. */
const screens = [
  // This group ends the window: the first cards stand sooner, those below it follow.
  ['Présence', '/presence', 'app-groupe:nth-child(3) app-carte'],
  ['Congés', '/demande_employe', 'app-demande-conges [aria-rowindex="2"]'],
  ['Utilisateurs', '/users', 'app-admin [aria-rowindex="2"]'],
  ['F. de temps', '/gestiontemps', 'app-ft [aria-rowindex="2"]'],
  ['L. rappel', '/listeRappel', 'app-horaires tbody tr'],
  ['Enfants', '/enfants', 'app-enfants [aria-rowindex="2"]'],
  ['Historique', '/histo_presence_enfant', 'app-presence-histo-enfant [aria-rowindex="2"]'],
  ['Horaire', '/horaireEnfant', 'app-horaire-enfant [aria-rowindex="2"]'],
  ['Connexions', '/connexions', 'app-connexion [aria-rowindex="2"]'],
  ['Déplacements', '/historyMove', 'app-mouvements [aria-rowindex="2"]'],
] as const;

/**
 * Runs in the page: a fixed piece of work, of the kinds that screens do. A machine with busy neighbours takes up to twice
 * its time, from one second to the next; so do the screens.
 */
function pace(): number {
  const start = performance.now();
  for (let i = 0; i < 12; i++) {
    const rows = Array.from({ length: 4000 }, (_, id) => ({
      id,
      nom: `n${(id * 7919) % 4000}`,
      liste: [id],
    }));
    rows.sort((a, b) => (a.nom < b.nom ? -1 : 1));
    JSON.parse(JSON.stringify(rows.slice(0, 1500)));
  }
  return performance.now() - start;
}
/** Milliseconds that this work takes on the cheap tablet: six times those of a quiet machine of 2026. */
const paceOfTablet = 145;

/** Runs in the page: the time until the screen is painted, and its requests. */
async function open([path, shown]: readonly [string, string]) {
  performance.clearResourceTimings();
  const start = performance.now();
  location.hash = `#!${path}`;
  // What loads is covered.
  const stands = () => document.querySelector(shown)?.checkVisibility({ visibilityProperty: true });
  // A message comes right after the picture.
  const picture = () =>
    new Promise((done) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = done;
      requestAnimationFrame(() => port2.postMessage(null));
    });
  do {
    await picture();
    if (performance.now() - start > 30_000) throw new Error(`${path} does not show ${shown}`);
  } while (!stands());
  const time = performance.now() - start;
  const requests = (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
    .filter(({ name, responseEnd }) => /\/(api|breeze)\//.test(name) && responseEnd < start + time)
    .map(({ requestStart, responseEnd }) => ({ start: requestStart, end: responseEnd }));
  return { time, requests };
}

/** How many of these requests waited for the one before: each costs the way to the server and back. */
function inARow(requests: readonly { readonly start: number; readonly end: number }[]): number {
  let [count, last] = [0, 0];
  for (const { start, end } of requests.toSorted((a, b) => a.end - b.end)) {
    if (start < last) continue;
    count++;
    last = end;
  }
  return count;
}

/** The first visit of a screen, when its code runs for the first time, on the tablet of `tablette.ts`. */
export default async function measure(measured: Measured): Promise<void> {
  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
  const times = new Map<string, number[]>(screens.map(([name]) => [name, []]));
  const rounds = new Map<string, number[]>(screens.map(([name]) => [name, []]));
  for (let run = 0; run < 3; run++) {
    const tab = await UnwatchedTab.open(address, async (person) => {
      await person.signIn('direction');
      await person.sees('Accueil');
    });
    try {
      // The code of the screens has arrived, as for somebody who has read her first page.
      await pause(12_000);
      await tab.send('Network.enable');
      await tab.send('Network.emulateNetworkConditions', {
        offline: false,
        latency: 80,
        downloadThroughput: 5_000_000 / 8,
        uploadThroughput: 5_000_000 / 8,
      });
      await tab.send('Emulation.setCPUThrottlingRate', { rate: 6 });
      // The first time it would be compiled too.
      await tab.run(pace);
      for (const [name, path, shown] of screens) {
        const paceBefore = await tab.run(pace);
        const { time, requests } = await tab.run(open, [path, shown] as const);
        const speed = (2 * paceOfTablet) / (paceBefore + (await tab.run(pace)));
        times.get(name)!.push(time * speed);
        rounds.get(name)!.push(inARow(requests));
        await pause(2000);
      }
    } finally {
      await tab.close();
    }
  }
  for (const [name] of screens) {
    measured(`on a cheap tablet, first visit: ${name}`, middle(times.get(name)!), 'ms', 1000);
    measured('… requests in a row', middle(rounds.get(name)!), '', 2);
  }
  await backend.close();
}
