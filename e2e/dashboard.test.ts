import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { day, now } from '../server/time.ts';
import { backend, signIn } from './app.ts';

test('an arrival recorded elsewhere moves the figures of the open dashboard', async () => {
  const db = backend.databases.cpe;
  const direction = await signIn('direction');
  const presents = direction.work.getByRole('img', { name: /Présents : \d+/ });
  const before = Number(/Présents : (\d+)/.exec((await presents.getAttribute('aria-label'))!)![1]);
  const { id: personne_id, installation_id } = db.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  db.save('presence_debuts', { personne_id, installation_id, date: day(), debut: now() });
  await direction.work.getByRole('img', { name: `Présents : ${before + 1}` }).waitFor();
  await direction.isAccessible();
});

test('without its alerts the home screen is as usable as ever, and says that they are missing', async () => {
  const direction = await signIn('direction');
  const alertes = '**/api/accueil/alertes?*';
  const mend = await direction.intercept(alertes, (route) => route.fulfill({ status: 503 }));
  await direction.page.reload();
  await direction.sees('Présence des enfants');
  await direction.tap('Fermer les messages');
  await direction.seesNo('Données de démonstration');
  await direction.sees("Les alertes n'ont pas pu être chargées.");
  mend();
  await direction.tap('Réessayer');
  await direction.sees('Premiers soins à renouveler');
});

test('figures that stand still because the connection is gone say since when', async () => {
  const direction = await signIn('direction', { query: 'device=iphone' });
  await direction.sees('Présence des enfants');
  await direction.connect(false);
  await direction.sees(/Sans nouvelles du serveur depuis/);
  await direction.connect(true);
  await direction.seesNo(/Sans nouvelles du serveur/);
});

test('an alert leads nobody to a screen that she may not open', async () => {
  const db = backend.databases.cpe;
  const { id: personne_id } = db.one('personne', { usager: 'direction@demo.example' })!;
  db.remove('role_personne', { personne_id, role_id: droit.listeRappel });
  const direction = await signIn('direction');
  await direction.tap(/^Remplacements à trouver/);
  await direction.sees('Quart sans remplaçante');
  const way = direction.work.getByRole('button', { name: /^S'en occuper/ });
  assert.equal(await way.count(), 0);
  db.save('role_personne', { personne_id, role_id: droit.listeRappel });
  await direction.page.reload();
  await direction.tap(/^Remplacements à trouver/);
  await way.first().waitFor();
});
