import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

test('a school downloads its attendance for the groups that it names', async () => {
  const ecole = await signIn('ecole');
  const groupes = backend.databases.ecole.all('milieu_familial').slice(0, 2);
  const ids = groupes.map(({ id }) => `mfId[]=${encodeURIComponent(id!)}`).join('&');
  for (const name of ['analysePresence', 'sommairePresence']) {
    const address = `/api/presence/${name}?date=${new Date().toISOString()}`;
    const { name: fileName, content } = await ecole.file(`${address}&${ids}`);
    assert.match(fileName, /\.pdf$/);
    assert.match(content.toString('latin1'), /^%PDF/);
    await assert.rejects(ecole.get(address));
  }
});
