/*
 * Checks that an arrival saved by one person reaches another who listens to live attendance, over
 * two transports of SignalR. The listener is a browser page running the protocol's own client; the
 * arrivals are posted by a second visitor. The page keeps its connection, proxy and received
 * envelopes on `window`, as the steps run in separate calls. The test connects, saves, stops,
 * saves again and resumes from the last id it was given.
 */
import assert from 'node:assert/strict';
import { createRequire } from 'node:module';
import { test } from 'node:test';
import { now } from '../server/time.ts';
import { signIn } from '../server/visitor.ts';
import { arrive, backend } from './app.ts';

const enfant = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!.id;
/**
 * Finds the browser scripts among the installed packages, whose files are then put into the page.
 */
const { resolve } = createRequire(import.meta.url);

interface Envelope {
  lastPresenceRefreshId: number;
  listPresenceRefreshMessages: { presence_refresh_message_type_id: number; json_data: string }[];
}
/** As much of the client as this test uses. */
interface SignalR {
  ajaxSetup(options: object): void;
  hubConnection(
    url: string,
    options: object,
  ): Listening['connection'] & {
    createHubProxy(
      hub: string,
    ): Listening['proxy'] & { on(event: string, heard: (envelope: Envelope) => void): void };
  };
}
/** What the page's script keeps between two steps. */
interface Listening {
  proxy: { invoke(method: string, ...args: unknown[]): PromiseLike<unknown> };
  connection: { start(options: object): PromiseLike<unknown>; stop(): void };
  heard: Envelope[];
}

/** The protocol's own client, as real applications use it. */
for (const transport of ['serverSentEvents', 'longPolling']) {
  test(`live attendance over ${transport}: told at once, and caught up after an absence`, async () => {
    const { page } = await arrive();
    // One after the other, because the SignalR client attaches itself to jQuery and needs it to be
    // loaded.
    for (const script of ['jquery', 'signalr']) await page.addScriptTag({ path: resolve(script) });
    const educatrice = await signIn(backend, 'educatrice');
    const saveArrival = async () => {
      // The form in which Breeze sends a new entity. The -1 below is a temporary key.
      const entityAspect = { entityTypeName: 'presence_debuts:#TolvanexAppWeb', entityState: 'Added' };
      const entities = [{ id: -1, personne_id: enfant, date: now(), debut: now(), entityAspect }];
      await educatrice.post('/breeze/Breeze/SaveChanges', { entities });
    };
    // The function runs in the browser and cannot see the variables of this file, so both values
    // are handed over as arguments.
    const listen = (lastId: number) =>
      page.evaluate(
        async ([transport, lastId]) => {
          const { proxy, connection } = window as unknown as Listening;
          await connection.start({ transport, withCredentials: false });
          await proxy.invoke('StartFromID', lastId, 'essai');
        },
        [transport, lastId] as const,
      );
    // Counts all envelopes since the page was set up, not those since the last call, and gives the
    // latest.
    const hears = async (count: number) => {
      await page.waitForFunction((count) => (window as unknown as Listening).heard.length >= count, count);
      return (await page.evaluate(() => (window as unknown as Listening).heard)).at(-1)!;
    };

    await page.evaluate(async () => {
      const { $ } = window as unknown as { $: SignalR };
      const { hubHostName } = await (await fetch('/assets/environment.json')).json();
      const body = new URLSearchParams({
        grant_type: 'password',
        username: 'direction@demo.example',
        password: 'demo',
      });
      const { access_token } = await (await fetch('/token', { method: 'POST', body })).json();
      $.ajaxSetup({ headers: { Authorization: `Bearer ${access_token}` } });
      const connection = $.hubConnection(`${hubHostName}signalr`, {
        useDefaultPath: false,
        qs: { access_token },
      });
      const proxy = connection.createHubProxy('PresenceHub');
      const heard: Envelope[] = [];
      // Registered before the connection starts: the client subscribes to a hub only if it has a
      // handler by then.
      proxy.on('PresenceRefreshMessage', (envelope: Envelope) => heard.push(envelope));
      Object.assign(window, { connection, proxy, heard });
    });
    await listen(-1);
    // The first envelope answers the start itself, before anything is saved. Waiting for it keeps
    // it apart from the arrival.
    await hears(1);
    await saveArrival();
    const { lastPresenceRefreshId, listPresenceRefreshMessages } = await hears(2);
    assert.equal(listPresenceRefreshMessages[0]?.presence_refresh_message_type_id, 1);
    assert.equal(JSON.parse(listPresenceRefreshMessages[0].json_data).Entity.personne_id, enfant);

    await page.evaluate(() => (window as unknown as Listening).connection.stop());
    // Saved while nobody listens, so it can arrive only by catching up.
    await saveArrival();
    await listen(lastPresenceRefreshId);
    // Exactly one message: the missed arrival comes, and the one already heard is not repeated.
    assert.equal((await hears(3)).listPresenceRefreshMessages.length, 1);
  });
}
