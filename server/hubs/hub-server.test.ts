import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { backend } from '../testing.ts';
import { day, now } from '../time.ts';

const server = await backend.listen();
const { bureau, cpe } = backend.databases;
const { id: rsg, mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
bureau.save('role_personne', { role_id: droit.presences, personne_id: rsg });

/** A device that shows attendance; it tells all that it heard once it is signed out. */
async function attend(account: string) {
  const form = {
    grant_type: 'password',
    username: `${account}@demo.example`,
    password: 'demo',
    device_id: 'x',
  };
  const answer = await fetch(`${server}/token`, { method: 'POST', body: new URLSearchParams(form) });
  const { access_token } = (await answer.json()) as { access_token: string };
  const hub = (path: string, query: object, body?: object) =>
    fetch(`${server}/signalr/${path}?${new URLSearchParams({ access_token, ...query })}`, {
      method: body ? 'POST' : 'GET',
      body: body && new URLSearchParams(body as Record<string, string>),
    });
  const connectionData = JSON.stringify([{ name: 'PresenceHub' }]);
  const negotiated = (await (await hub('negotiate', { connectionData })).json()) as {
    ConnectionToken: string;
  };
  const connection = { connectionToken: negotiated.ConnectionToken };
  const stream = (await hub('connect', connection)).body!.pipeThrough(new TextDecoderStream());
  const call = { H: 'PresenceHub', M: 'StartFromID', A: [-1], I: 0 };
  await hub('send', connection, { data: JSON.stringify(call) });
  return {
    openAnother: () => hub('negotiate', { connectionData }),
    async signOut() {
      const headers = { authorization: `Bearer ${access_token}` };
      await fetch(`${server}/api/Account/Logout`, { method: 'POST', headers });
    },
    async heard() {
      let told = '';
      for await (const text of stream) told += text;
      return told;
    },
  };
}

test('an open stream tells nothing more once its device is signed out', async () => {
  const device = await attend('educatrice');
  const [avant, apres] = cpe.all('personne', { personne_type_id: -1 }).map(({ id }) => id!);
  const arrive = (personne_id: string) =>
    cpe.atomic(() => cpe.save('presence_debuts', { personne_id, date: day(), debut: now() }));
  arrive(avant!);
  await device.signOut();
  arrive(apres!);
  const told = await device.heard();
  assert.ok(told.includes(avant!));
  assert.ok(!told.includes(apres!));
});

test('of what the office saves for several homes at once, a provider hears what is about her own', async () => {
  const children = bureau.all('personne', { personne_type_id: -1 });
  const own = children.find((child) => child.mf_id === mf_id)!.id!;
  const other = children.find((child) => child.mf_id !== mf_id)!.id!;
  const device = await attend('rsg');
  const arrive = (...persons: string[]) =>
    bureau.atomic(() => {
      for (const personne_id of persons)
        bureau.save('presence_debuts', { personne_id, date: day(), debut: now() });
    });
  for (const personne_id of [own, other]) bureau.save('allergie_personne', { personne_id, note: 'Kiwi' });
  arrive(own, other);
  await device.signOut();
  // The next message ends the stream of a device that was signed out.
  arrive(own);
  const told = await device.heard();
  assert.ok(told.includes(own));
  assert.ok(!told.includes(other));
  assert.equal(
    told.split('"presence_refresh_message_type_id":71').length,
    2,
    'a new allergy of her own child',
  );
  assert.ok(!told.includes('Kiwi'), 'the screen asks for it');
});

test('an agent who has lost her role hears of no other home any more, though her screen stays open', async () => {
  const [before, after, last] = bureau
    .all('personne', { personne_type_id: -1 })
    .filter((child) => child.mf_id !== mf_id)
    .map(({ id }) => id!);
  const arrive = (child: string) =>
    bureau.atomic(() => bureau.save('presence_debuts', { personne_id: child, date: day(), debut: now() }));
  const role = { role_id: droit.visites, personne_id: rsg };
  bureau.save('role_personne', role);
  const device = await attend('rsg');
  arrive(before!);
  bureau.remove('role_personne', role);
  arrive(after!);
  bureau.save('role_personne', role);
  await device.signOut();
  // The next message ends the stream of a device that was signed out.
  arrive(last!);
  bureau.remove('role_personne', role);
  const told = await device.heard();
  assert.ok(told.includes(before!));
  assert.ok(!told.includes(after!));
});

test('who opens page after page loses the first: each of them costs everybody time', async () => {
  const device = await attend('multi');
  for (let i = 0; i < 100; i++) await device.openAnother();
  await device.heard();
});

test('what a sleeping tablet does not read piles up no further than its stream is cut', async () => {
  const device = await attend('direction');
  const { id } = cpe.save('horaire', { personne_id: rsg, start_time: day(), type: 0 });
  for (let i = 0; i < 100; i++) cpe.save('horaire', { id, description: `${i} ${'x'.repeat(500_000)}` });
  await assert.rejects(device.heard());
});
