import assert from 'node:assert/strict';
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { openDatabases } from './databases.ts';

const folder = await mkdtemp(join(tmpdir(), 'tolvanex-'));
after(() => rm(folder, { recursive: true }));
const data = join(folder, 'essai.sqlite');

const main = join(import.meta.dirname, 'main.ts');

/** The program itself, as people start it. */
async function start() {
  const program = spawn(process.execPath, [main], {
    // Wherever it is started from.
    cwd: folder,
    env: { ...process.env, PORT: '0', DATA: data },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // A program that ends without a word gives its exit code instead.
  const [line] = (await Promise.race([once(program.stdout, 'data'), once(program, 'exit')])) as [
    Buffer | number,
  ];
  const address = /http:\S+/.exec(String(line))?.[0] ?? assert.fail(`It ended with ${String(line)}`);
  const form = new URLSearchParams({
    grant_type: 'password',
    username: 'direction@demo.example',
    password: 'demo',
  });
  const { access_token } = (await (
    await fetch(`${address}/token`, { method: 'POST', body: form })
  ).json()) as {
    access_token: string;
  };
  const save = (tag: string, entities: object[]) =>
    fetch(`${address}/breeze/Breeze/SaveChanges`, {
      method: 'POST',
      headers: { authorization: `Bearer ${access_token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ entities, saveOptions: { tag } }),
    });
  return { program, save };
}

test('a server killed while it saves starts again with whole bundles only, and takes the last one again', async () => {
  const size = 500;
  const entityAspect = { entityTypeName: 'journal:#TolvanexAppWeb', entityState: 'Added' };
  const bundle = (name: number) =>
    Array.from({ length: size }, (_, i) => ({ id: -1 - i, personne_id: `essai-${name}`, entityAspect }));

  const first = await start();
  let sent = 0;
  const saving = (async () => {
    for (;;) await first.save(`${++sent}`, bundle(sent));
  })().catch(() => undefined);
  setTimeout(() => first.program.kill('SIGKILL'), 150);
  await Promise.all([saving, once(first.program, 'exit')]);

  const second = await start();
  for (const again of [1, 2])
    assert.equal((await second.save(`${sent}`, bundle(sent))).status, 200, `${again}`);
  second.program.kill();
  await once(second.program, 'exit');

  const { common, databases } = openDatabases(data);
  const rows = databases.cpe.all('journal').filter(({ personne_id }) => personne_id?.startsWith('essai-'));
  const counts = Map.groupBy(rows, ({ personne_id }) => personne_id);
  assert.equal(counts.size, sent);
  for (const [name, { length }] of counts) assert.equal(length, size, String(name));
  common.close();
  for (const db of Object.values(databases)) db.close();
});

test('a server that cannot use its data says in one sentence what to mend', async () => {
  const broken = join(folder, 'photo.sqlite');
  await writeFile(broken, 'Ceci est une photo.');
  const env = { ...process.env, PORT: '0', DATA: broken };
  const { status, stderr } = spawnSync(process.execPath, [main], { env, encoding: 'utf8' });
  assert.equal(status, 1);
  assert.match(stderr, /^Tolvanex ne peut pas démarrer : .*copie de sauvegarde\.\n.*photo\.sqlite.*\n$/);
});
