import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend } from '../testing.ts';
import { day, now } from '../time.ts';

test('an open stream tells nothing more once its device is signed out', async () => {
  const server = await backend.listen();
  const form = {
    grant_type: 'password',
    username: 'educatrice@demo.example',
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

  const { cpe } = backend.databases;
  const arrive = (personne_id: string) =>
    cpe.atomic(() => cpe.save('presence_debuts', { personne_id, date: day(), debut: now() }));
  arrive('avant');
  await fetch(`${server}/api/Account/Logout`, {
    method: 'POST',
    headers: { authorization: `Bearer ${access_token}` },
  });
  arrive('après');
  let told = '';
  for await (const text of stream) told += text;
  assert.match(told, /avant/);
  assert.doesNotMatch(told, /après/);
});
