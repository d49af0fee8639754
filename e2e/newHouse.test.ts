/*
 * Empties the two demonstration houses and checks that people can start from there: screens open
 * without data, an administrator finds her roles, and a nursery and a school are set up until
 * children can be followed. The houses are emptied once, when the file is loaded, and not between
 * tests. Order therefore matters: the first two tests expect a house without groups, and the third
 * creates one. The school has a database of its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { backend, signIn, until } from './app.ts';
import { emptyHouse } from './newHouse.ts';

const { cpe, ecole } = backend.databases;
emptyHouse(cpe, 'direction@demo.example');
emptyHouse(ecole, 'ecole@demo.example');

/**
 * Split at spaces and line breaks alike, so the list may be wrapped anywhere, but must start right
 * after the quote.
 */
const screens =
  `/accueil /demande_employe /gestiontemps /sms /groupContacts /listeRappel /signatures /r_enfant
  /secourismes /empechements /settingsMenu /parametre /table/groupe /table/groupe_age /table/medicament /installation
  /users /connexions /smsusage /accessHistory /synchroDataInterne /batch /information /paramEvents /inspectionParametres
  /tableau /door /integration /smsParametres /emailTemplate /alerteParametres /visite /inspections /rapport_visite
  /reglement /rsgs /presence /email /enfants /chat /employes /allergies /horaire /journaux /horaireEnfant /historyMove
  /analyse /histo_presence_enfant /events /childEvents`.split(/\s+/);

test('every screen opens in a house where there is nothing yet', async () => {
  const direction = await signIn('direction');
  await direction.sees('Commencez par un groupe');
  // Faults are collected rather than thrown, so that one run names all the screens concerned.
  // `open` stands outside the loop because the listener reads it when an error arrives.
  const faults: string[] = [];
  let open = '';
  direction.page.on('console', (message) => {
    if (message.type() === 'error') faults.push(`${open}: ${message.text()}`);
  });
  for (open of screens) {
    await direction.goTo(open);
    await direction.isAt(open);
    // The address alone changes early. A visible control or paragraph shows that the screen was
    // drawn, which gives its errors time to appear.
    await direction.work.locator('main :is(button, input, p)').first().waitFor();
  }
  assert.deepEqual(faults, []);
});

test('an administrator without another role gives herself those of her screens, and finds them in the menus', async () => {
  const { id: personne_id } = cpe.one('personne', { usager: 'direction@demo.example' })!;
  // Kept to be put back at the end, since the next test signs in as the same person.
  const held = cpe.all('role_personne', { personne_id });
  cpe.remove('role_personne', { personne_id });
  // Administration is all that is left to her, so the other screens have to come from the roles
  // she gives herself.
  cpe.save('role_personne', { personne_id, role_id: droit.administration });
  const direction = await signIn('direction');
  await direction.tap('Choisir mes rôles');
  await direction.tap('Rôles et permissions');
  await direction.tap('Dossiers des enfants');
  await direction.tap('Enregistrer');
  await direction.sees('Enregistrement effectué');
  await direction.tap('Retour');
  await direction.open('Liste', 'Enfant');
  await direction.tap('Ajouter');
  // The dot before the colon stands for whichever space the text has there.
  await direction.sees(/Aucun groupe.: ajoutez le premier dans/);
  // Removes what she was given during the test too, before her former roles return.
  cpe.remove('role_personne', { personne_id });
  for (const role of held) cpe.save('role_personne', role);
});

test('a director sets up her house from nothing, and takes attendance on its first day', async () => {
  const direction = await signIn('direction');
  // With `exact`, "Nom" does not also find "Prénom".
  const field = (name: string) => direction.work.getByRole('textbox', { name, exact: true });
  await direction.open('Listes', 'Réglages');
  await direction.tap('Installations');
  await direction.tap('Ajouter');
  await field('Nom').fill('Installation du Parc');
  await direction.tap('Enregistrer');
  await direction.tap('Installation du Parc');
  // Renamed at once: the new name is the one to be found in the choice of installation further
  // down.
  await field('Nom').fill('Installation du Lac');
  await direction.tap('Enregistrer');
  await direction.tap('Retour');
  await direction.tap('Groupes');
  await direction.sees('Rien dans cette liste. Commencez-la avec « Ajouter ».');
  await direction.tap('Ajouter');
  await field('Nom').fill('Les Coccinelles');
  await direction.tap('Enregistrer');
  await direction.sees('Les Coccinelles');
  await direction.tap('Retour');

  await direction.open('Liste', 'Enfant');
  await direction.tap(/^Changer d'installation/);
  await direction.tap('Installation du Lac');
  await direction.sees('Aucun enfant. Ouvrez le premier dossier avec « Ajouter ».');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Emma');
  await direction.fill('Nom', 'Côté');
  await direction.tap('Fréquentation');
  await direction.tap('Modifier les jours de la semaine 1');
  const group = direction.work.getByRole('combobox', { name: 'Groupe' });
  await group.selectOption('Les Coccinelles');
  await direction.tap('OK');
  await direction.tap('Enregistrer'); // the days of the week
  await direction.seesNo('Code');
  await direction.tap('Enregistrer');
  await direction.sees('Enregistrement effectué');
  await direction.tap('Événements');
  await direction.tap('Ajouter');
  // An event needs a type, and there is none yet.
  await direction.sees("L'administration en ajoute dans les réglages.");
  // The event is given up, and the child's file must still close normally.
  await direction.tap('Fermer');
  await direction.tap('Retour');

  // Her first choice leaves all others as they are: one tap still records an arrival.
  await direction.goTo('/parametre');
  await direction.tap('Présences');
  await direction.tap('Prénom Nom');
  // The choice is stored on its own, without a button to save it, hence the wait before leaving.
  await until(() => cpe.all('user_option')[0]?.presence_affichage_nom === 'PRENOM_NOM');
  await direction.tap('Retour');
  await direction.open('Présence');
  const card = direction.work.getByRole('button', { name: 'Emma Côté' });
  await card.waitFor();
  // Measures the card as well, because one squeezed to a sliver would still count as visible.
  assert.ok((await card.boundingBox())!.width > 80);
  await card.click();
  await direction.sees('Emma', 'Présent');
  // A single click was enough, so the missing options were read as their defaults and not as
  // switched off.
  await until(() => cpe.all('presence_debuts').length === 1);
});

test('a new school is led to the periods of its day first, and its children are expected in them', async () => {
  const direction = await signIn('ecole');
  await direction.tap('Créer une période');
  await direction.tap('Ajouter');
  // Not exact here, unlike the nursery's fields, so labels that go on after the first word can be
  // found by a pattern.
  const field = (name: string | RegExp) => direction.work.getByRole('textbox', { name });
  await field(/^Description/).fill('Matin');
  await field('Début').fill('07:00');
  await field('Fin').fill('08:10');
  await direction.tap('Enregistrer');
  await direction.sees('Matin', '07:00');
  // Back on the home page, the next step is offered now that a period exists.
  await direction.goTo('/accueil');
  await direction.tap('Créer un groupe');
  await direction.tap('Ajouter');
  await field(/^Nom/).fill('Classe A');
  await direction.tap('Enregistrer');
  await direction.sees('Classe A');

  await direction.goTo('/enfants');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Éloi');
  await direction.fill('Nom', 'Gagnon');
  await direction.work.getByRole('combobox', { name: 'Groupe', exact: true }).selectOption('Classe A');
  await direction.tap('Enregistrer');
  await direction.tap('Fréquentation');
  await direction.sees('Matin');
  // Nobody has entered days for him: his attendance comes with the file, and takes the one period
  // there is.
  await until(() => ecole.all('contrat_detail').length === 1);
  assert.equal(ecole.all('contrat_detail')[0]!.service_id, ecole.all('service')[0]!.id);

  await direction.goTo('/journaux');
  await direction.tap(/Éloi/);
  await direction.sees('Activités extérieures');
  // No picture was taken of him yet: a broken one would stand there.
  await direction.work.locator('header img').waitFor({ state: 'detached' });
});
