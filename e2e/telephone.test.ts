import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PushData, SimulatedDevice } from '#bridge/device';
import { now } from '../server/time.ts';
import { signIn as call } from '../server/visitor.ts';
import { type Person, arrive, backend, signIn, until } from './app.ts';

const tapNotification = ({ page }: Person, data: object) =>
  page.evaluate((tapped) => (window.device as SimulatedDevice).script.tap(tapped), data as PushData);

test('a tapped notification opens what it tells of, also when the tap starts the application', async () => {
  const telephone = await arrive({ width: 390, height: 844, query: 'device=iphone' });
  await telephone.sees('Bienvenue');
  const { cpe } = backend.databases;
  const parent = cpe.one('personne', { usager: 'parent@demo.example' })!;
  const { personne_id } = cpe.one('personne_lien', { personne_liee_id: parent.id })!;
  const { id } = cpe.save('journal', { personne_id, date_journal: now(), fait: 1 });
  await tapNotification(telephone, { action: 'show_post', wall_post_id: String(id) });
  await telephone.signIn('parent');
  await telephone.isAt(`/journal/${id}`);
  await tapNotification(telephone, { action: 'show_presence' });
  await telephone.isAt('/enfants');
  await tapNotification(telephone, { action: 'show_doc', doc_entry_id: '987654' });
  await telephone.sees(/n'existe plus/);
});

test('a partner signs her in on a simulated telephone too', async () => {
  const telephone = await arrive({ width: 390, height: 844, query: 'device=iphone' });
  await telephone.tap('Se connecter avec un compte partenaire');
  await telephone.fill('Courriel', 'educatrice@demo.example');
  await telephone.fill('Mot de passe', 'demo');
  await telephone.tap('Se connecter');
  await telephone.sees('Présence');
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
  assert.ok((pushed()?.['phones'] as string[]).includes('android-token'));
  await tapNotification(telephone, pushed()!);
  await telephone.sees(/tentative de connexion/);
  await telephone.isAccessible();
  await telephone.tap('Autoriser');
  await telephone.seesNo(/tentative de connexion/);

  await ordinateur.page.reload();
  await ordinateur.signIn('educatrice');
  await ordinateur.sees('Présence');
});
