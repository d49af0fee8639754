import assert from 'node:assert/strict';
import { test } from 'node:test';
import { application, devicesOf } from '../server/accounts/devices.ts';
import { signIn as call } from '../server/visitor.ts';
import { arrive, backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;

test('a new user is invited, refused on a device that nobody knows, and approved', async () => {
  const usager = 'rose.morin@nouvelle.example';
  const direction = await signIn('direction');
  await direction.goTo('/users');
  await direction.sees('Perreault Nicole', 'Activé');
  await direction.isAccessible();
  // Given up, a new file closes: what is typed into it afterwards would be in no list.
  await direction.tap('Ajouter');
  await direction.sees('Prénom');
  await direction.tap('Annuler');
  await direction.sees('Perreault Nicole');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Rose');
  await direction.fill('Nom', 'Morin');
  await direction.tap('Connexions');
  // A phone that completes an address adds a blank.
  await direction.fill('Adresse courriel', `${usager} `);
  await direction.tap('Rôles et permissions');
  await direction.tap('Présences des enfants');
  await direction.tap('Départ en lot');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  await until(() => !!cpe.one('personne', { usager, statut: 208 }));
  const { id } = cpe.one('personne', { usager })!;
  const roles = cpe.all('role_personne', { personne_id: id }).map(({ role_id }) => role_id);
  assert.deepEqual(roles.sort(), [32, 7]);

  await direction.tap('Accès');
  await direction.tap("Envoyer le courriel d'activation de compte");
  await direction.tap('OK');
  await direction.sees("Le courriel d'activation a été envoyé avec succès.");
  await direction.tap('OK');
  await direction.tap('Retour');
  await direction.sees('Morin Rose', "En attente d'activation");

  const { link } = backend.outbox.all('email').at(-1)!.content as { link: string };
  const rose = await arrive();
  const home = rose.page.url();
  await rose.page.goto(new URL(new URL(link).pathname + new URL(link).search, home).href);
  await rose.fill('Mot de passe', 'Soleil1!');
  await rose.fill('Confirmation', 'Soleil1!');
  await rose.page.keyboard.press('Enter');
  await rose.sees(/enregistré/);

  await direction.goTo('/connexions');
  await direction.tap('Sécurité avancée : désactivée');
  await direction.tap('Seulement Tolvanex');
  await direction.sees('Autorisations par défaut');
  await direction.isAccessible();
  const enter = async () => {
    await rose.page.goto(home);
    await rose.tap(/courriel$/);
    await rose.fill('Adresse courriel', usager);
    await rose.fill('Mot de passe', 'Soleil1!');
    await rose.tap('Se connecter');
  };
  await enter();
  await rose.sees(/pas encore autorisé/);

  await direction.tap('Demandes en attente');
  const request = direction.work.getByRole('article').filter({ hasText: usager });
  await request.getByRole('button', { name: 'Autoriser' }).click();
  await request.waitFor({ state: 'detached' });
  // Of the demonstration, two others wait.
  await direction.tap('Conserver le blocage');
  await direction.tap('Conserver le blocage');
  await direction.seesNo('Conserver le blocage');
  await enter();
  await rose.sees('Présence');

  await direction.tap('Sécurité avancée : activée');
  await direction.tap('Désactiver');
  await direction.seesNo('Autorisations par défaut');
});

test('an impatient double tap lets in one device, not the next one too', async (t) => {
  const direction = await signIn('direction', { width: 390, height: 844 });
  const devices = devicesOf(backend.common);
  for (const { id } of devices.waiting('cpe')) devices.decide('cpe', id, false, 'test');
  devices.enforce('cpe', application, true);
  t.after(() => devices.enforce('cpe', application, false));
  const visit = {
    client: 'cpe',
    email: 'educatrice@demo.example',
    ip: '192.0.2.9',
    description: 'iPhone',
  } as const;
  const ids = ['premier', 'second'].map((device_id) => devices.visit({ ...visit, device_id }).id);
  await direction.goTo('/connexions');
  // The menu below the page has a "Plus" too.
  await direction.work.getByRole('button', { name: 'Plus' }).click();
  await direction.tap('Demandes en attente');
  const first = direction.work.getByRole('article').first();
  const { x, y } = (await first.getByRole('button', { name: 'Autoriser' }).boundingBox())!;
  const { mouse } = direction.page;
  await direction.page.waitForTimeout(500);
  await mouse.click(x + 20, y + 20);
  await direction.work.getByRole('article').nth(1).waitFor({ state: 'detached' });
  await mouse.click(x + 20, y + 20);
  await direction.tap('Conserver le blocage');
  await direction.seesNo('Conserver le blocage');
  assert.deepEqual(
    ids.map((id) => devices.find('cpe', id)!.allowed),
    [true, false],
  );
});

test('a device that was allowed is blocked, and its history tells by whom', async () => {
  const direction = await signIn('direction');
  const administration = await call(backend, 'direction');
  await administration.post('/api/security/upd_ip_client_enforced', { enforced: true, app: 'Tolvanex' });
  const email = 'educatrice@demo.example';
  await direction.goTo('/connexions');
  await direction.tap(`Emplacements de ${email}`);
  await direction.tap('Autorisations');
  await direction.sees('Appareils autorisés automatiquement');
  await direction.isAccessible();
  await direction.tap('Bloquer tout');
  await direction.sees(/ne pourra plus se connecter à partir de tous les appareils affichés/);
  await direction.tap('Oui');
  await direction.sees('Bloquée');
  backend.common.prepare(`UPDATE device SET last_access = '2026-01-05T08:00:00' WHERE email = ?`).run(email);
  await direction.tap('Actualiser');
  await direction.sees('Rien de bloqué depuis 7 jours.');
  await direction.tap('Afficher les appareils bloqués depuis plus de 7 jours');
  await direction.sees('Bloquée');
  await direction.tap('Historique');
  await direction.sees(/^Bloqué le .* par Geneviève Bouchard\.$/);
  await administration.post('/api/security/upd_ip_client_enforced', { enforced: false, app: 'Tolvanex' });
});

test('who deletes her account is signed out, and her password opens nothing any more', async () => {
  const ecole = await signIn('ecole');
  await ecole.sees('Présence des enfants');
  await ecole.goTo('/account');
  await ecole.sees('ecole@demo.example');
  await ecole.isAccessible();
  const confirm = async (word: string) => {
    await ecole.tap('Supprimer');
    await ecole.work.getByRole('textbox').last().fill(word);
    await ecole.tap('OK');
  };
  await confirm('supprime');
  await ecole.sees(/Vous n'avez pas confirmé la suppression/);
  await ecole.tap('OK');
  await confirm(' SUPPRIMER ');
  await ecole.sees('Bienvenue');
  await assert.rejects(call(backend, 'ecole'), { error: 'invalid_grant' });
});

test('a user who could not be deleted stays on the screen, with the reason', async () => {
  const direction = await signIn('direction');
  await direction.goTo('/users');
  await direction.tap('Perreault Nicole');
  await direction.tap('Accès');
  const remove = async () => {
    await direction.tap("Supprimer l'utilisateur");
    await direction.work.getByRole('textbox').last().fill('supprimer');
    await direction.tap('OK');
  };
  const Message = 'Cette personne signe encore des documents.';
  const address = '**/SaveChanges';
  let refused = 0;
  const mend = await direction.intercept(address, async (route) => {
    await route.fulfill({ status: 400, json: { Message } });
    refused++;
  });
  await remove();
  await direction.sees(Message);
  await direction.sees('Retour');
  // Beside another change, which is saved later, without the deletion.
  await direction.tap('Informations générales');
  await direction.fill('Tél. maison', '418 555-0123');
  await direction.tap('Accès');
  await remove();
  await until(() => refused > 1);
  mend();
  await direction.tap('Enregistrer');
  const user = () => cpe.one('personne', { nom: 'Perreault', prenom: 'Nicole' })!;
  await until(() => !!user().telephone1?.includes('0123'));
  assert.equal(user().statut, 208);
  await remove();
  await direction.sees('Marchand Étienne');
  await direction.seesNo('Perreault Nicole');
});

test('somebody who comes back to the house gets access by her own file, not as a second person', async () => {
  const usager = 'de.retour@demo.example';
  const { id } = cpe.save('personne', {
    id: crypto.randomUUID(),
    personne_type_id: 3,
    statut: 209,
    prenom: 'Lise',
    nom: 'Beaulieu',
    usager,
  });
  const direction = await signIn('direction');
  await direction.goTo('/users');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Lise');
  await direction.tap('Connexions');
  await direction.fill('Adresse courriel', usager);
  await direction.tap('Informations générales');
  await direction.tap('Ouvrir son dossier');
  await direction.isAt(`/role/${id}`);
  await direction.sees('Beaulieu');
  await direction.tap('Enregistrer');
  await until(() => cpe.one('personne', { usager })!.statut === 208);
  assert.deepEqual(
    cpe.all('personne', { usager }).map(({ statut }) => statut),
    [208],
  );
});
