import assert from 'node:assert/strict';
import { test } from 'node:test';
import { day } from '../server/time.ts';
import { backend, signIn } from './app.ts';

const { cpe } = backend.databases;

test('two people write in one file: the second sees the words of the first, and says what stays', async () => {
  const { id, ville: before } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${id}`);
  await direction.fill('Adresse', '12, rue Neuve');
  await direction.fill('Ville', 'Lévis');
  await direction.tap('Notes');
  await direction.work.locator('[contenteditable=true]').pressSequentially('Dort avec son doudou.');
  cpe.save('personne', { id, adresse: '45, avenue des Pins' });
  cpe.save('enfant', { personne_id: id, note: '<div>Allergie aux noix confirmée</div>' });
  await direction.tap('Enregistrer');
  await direction.sees('Modifié entre-temps');
  await direction.sees('45, avenue des Pins');
  // Nothing is saved as long as she hasn't chosen.
  assert.equal(cpe.one('personne', { id })!.ville, before);
  await direction.work.getByRole('radio', { name: /12, rue Neuve/ }).click();
  await direction.work.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await direction.sees('Enregistrement effectué');
  const { adresse, ville } = cpe.one('personne', { id })!;
  assert.deepEqual([adresse, ville], ['12, rue Neuve', 'Lévis']);
  assert.match(cpe.one('enfant', { personne_id: id })!.note!, /noix confirmée.*doudou/);
  await direction.sees('Allergie aux noix confirmée');
});

test('two people write the journal of one child and day: there is one, with the words of both', async () => {
  const { id: personne_id } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const journals = () => cpe.all('journal', { personne_id }).filter((row) => row.date_journal! >= day());
  for (const { id } of journals()) cpe.remove('journal', { id });
  const educatrice = await signIn('educatrice');
  await educatrice.goTo(`/journal/new-${personne_id}`);
  await educatrice.fill('Note', 'Elle a bien dormi.');
  cpe.save('journal', { personne_id, date_journal: day(), note: 'Fièvre à 14 h.', humeur: 2, fait: 0 });
  await educatrice.tap('Enregistrer');
  await educatrice.sees('Déjà inscrit');
  await educatrice.work.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await educatrice.sees('Enregistrement effectué');
  const [journal, ...others] = journals();
  assert.deepEqual([journal?.note, journal?.humeur, others], ['Fièvre à 14 h.\nElle a bien dormi.', 2, []]);
});

test('what an educator has written stays in sight while the network keeps it from being saved', async () => {
  const { id: personne_id } = cpe.one('personne', { prenom: 'Clara', nom: 'Simard' })!;
  const educatrice = await signIn('educatrice', { width: 390, height: 844, query: 'device=iphone' });
  await educatrice.sees('Présence');
  await educatrice.goTo(`/journal/new-${personne_id}`);
  await educatrice.fill('Note', 'Elle a bien mangé.');
  await educatrice.connect(false);
  await educatrice.tap('Enregistrer');
  await educatrice.sees('Problème de connexion à internet.');
  // A page that is covered for longer than a moment may hide what it holds.
  await educatrice.page.waitForTimeout(500);
  assert.ok(await educatrice.work.getByLabel('Note', { exact: true }).isVisible());
  await educatrice.connect(true);
  await educatrice.sees('Enregistrement effectué');
  assert.equal(cpe.one('journal', { personne_id, note: 'Elle a bien mangé.' })?.fait, 0);
});

test('two people write one draft: it has the words of both, and nothing leaves that its sender has not read', async () => {
  const { id } = cpe.save('email', {
    usager_id: cpe.one('personne', { usager: 'direction@demo.example' })!.id,
    statut: 0,
    date: day(),
    sujet: 'Sortie',
    repondre_a: 'direction@demo.example',
    message: '<p>Bonjour</p>',
  });
  cpe.save('destinataire', { email_id: id, nom: 'Anne', courriel: 'anne@a.example', statut: 0 });
  const direction = await signIn('direction');
  await direction.goTo('/email');
  await direction.tap('Brouillons');
  await direction.tap('Sortie');
  const dialog = direction.work.getByRole('dialog');
  await dialog.locator('[contenteditable=true]').pressSequentially('Prévoir une collation. ');
  cpe.save('email', { id, message: '<p>Bonjour</p><p>Prévoir un chapeau.</p>', sujet: 'Sortie au parc' });
  await dialog.getByRole('button', { name: 'Envoyer' }).click();
  await direction.sees('Modifié entre-temps');
  await dialog.last().getByRole('button', { name: 'Enregistrer' }).click();
  await direction.sees("Relisez-le avant de l'envoyer");
  const { sujet, message, statut } = cpe.one('email', { id })!;
  assert.deepEqual([sujet, statut], ['Sortie au parc', 0]);
  assert.match(message!, /chapeau.*collation/);
});
