import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createBackend } from '../../server/backend.ts';
import { day } from '../../server/time.ts';
import { median, type Measured } from '../measure.ts';

export default async function measure(measured: Measured): Promise<void> {
  const main = join(import.meta.dirname, '..', '..', 'server', 'main.ts');
  const start = async () => {
    const server = spawn(process.execPath, [main], { env: { ...process.env, PORT: '0', DATA: ':memory:' } });
    await once(server.stdout, 'data');
    server.kill();
  };
  measured('server up with small data', await median(5, start), 'ms', 2000);

  const backend = await createBackend({ demoSize: 'large' });
  const address = await backend.listen();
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
  const headers = { authorization: `Bearer ${access_token}` };
  const query = `presence_histo?start=${day(-1100)}&end=${day()}&$top=10000&$expand=personne`;
  const ask = async () => (await fetch(`${address}/breeze/Breeze/${query}`, { headers })).arrayBuffer();
  measured('10,000 rows with one expansion', await median(15, ask), 'ms', 150);
  await backend.close();
}
