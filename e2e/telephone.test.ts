import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SimulatedDevice } from '#bridge/device';
import { signIn as call } from '../server/visitor.ts';
import { arrive, backend, signIn, until } from './app.ts';

test('a tapped notification opens what it tells of', async () => {
  const telephone = await signIn('parent', { width: 390, height: 844, query: 'device=iphone' });
  const family = await call(backend, 'parent');
  const [journal] = await family.get<{ id: number }[]>('/breeze/Breeze/journal');
  const { id } = journal!;
  const data = { action: 'show_post', wall_post_id: String(id) };
  await telephone.page.evaluate((tapped) => (window.device as SimulatedDevice).script.tap(tapped), data);
  await telephone.isAt(`/journal/${id}`);
  const question = { action: 'show_presence' };
  await telephone.page.evaluate((tapped) => (window.device as SimulatedDevice).script.tap(tapped), question);
  await telephone.isAt('/enfants');
});

test('a sign-in from another device is approved on the phone', async () => {
  const telephone = await signIn('direction', { width: 390, height: 844, query: 'device=android' });
  await telephone.sees('Accueil');
  const administration = await call(backend, 'direction');
  await administration.post('/api/security/upd_ip_client_enforced', { enforced: true, app: 'Tolvanex' });

  const ordinateur = await arrive();
  await ordinateur.signIn('educatrice');
  await ordinateur.sees(/pas encore autorisé|autorisation/i);
  const pushed = () => backend.outbox.all('push').at(-1)?.content as Record<string, unknown> | undefined;
  await until(() => !!pushed());
  assert.deepEqual(pushed()?.['phones'], ['android-token']);
  await telephone.page.evaluate((data) => (window.device as SimulatedDevice).script.tap(data), pushed()!);
  await telephone.sees(/tentative de connexion/);
  await telephone.isAccessible();
  await telephone.tap('Autoriser');
  await telephone.seesNo(/tentative de connexion/);

  await ordinateur.page.reload();
  await ordinateur.signIn('educatrice');
  await ordinateur.sees('Présence');
});
