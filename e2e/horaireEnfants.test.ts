import assert from 'node:assert/strict';
import { test } from 'node:test';
import { accountsOf } from '../server/accounts/accounts.ts';
import { day, monday } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const { cpe, ecole } = backend.databases;
// Next week has no holiday, whatever the season.
for (const db of [cpe, ecole]) db.remove('ferie', {});
const named = (prenom: string, nom: string) => cpe.one('personne', { prenom, nom })!;

test('an absence of three days is planned from the grid, and a holiday for two children at once', async () => {
  const { id } = named('Alice', 'Kim');
  const direction = await signIn('direction');
  await direction.open('Horaire', 'Enfant');
  await direction.tap('Semaine suivante');
  const alice = direction.work.getByRole('row', { name: /Kim Alice/ });
  await alice.getByText('P').first().click();
  await direction.isAccessible();
  await direction.tap('3 jours');
  await direction.tap('Vacances');
  await direction.fill('Note', 'Chez sa grand-mère');
  await direction.tap('Enregistrer');
  await alice.getByText('(Notes)').nth(2).waitFor();
  const planned = cpe.all('horaire', { personne_id: id, horairecode_id: 246 });
  assert.deepEqual(
    planned.map(({ start_time }) => start_time).sort(),
    [7, 8, 9].map((offset) => day(offset, monday())),
  );
  await direction.isAccessible();

  const choose = (name: RegExp) => direction.work.getByRole('row', { name }).getByRole('checkbox').check();
  await direction.fill('Rechercher', 'Tremblay');
  await direction.tap(/Tremblay Léa/);
  await choose(/Tremblay Léa/);
  // Nobody is chosen whom the list has left behind.
  await direction.tap('Tous');
  await choose(/Kim Alice/);
  await choose(/Haddad Sofia/);
  await direction.tap(/^Sélectionner Ven/);
  await direction.tap('Modifier (2 enfants)');
  await direction.tap(/^Ajouter un férié/);
  await direction.work.getByRole('textbox').last().fill('confirmer');
  await direction.tap('OK');
  await direction.sees('Traitement effectué.');
  const closed = cpe.all('horaire', { horairecode_id: 242, start_time: day(11, monday()) });
  assert.deepEqual(
    new Set(closed.map(({ personne_id }) => personne_id)),
    new Set([id, named('Sofia', 'Haddad').id]),
  );
});

test('a second try after a refusal writes no day twice', async () => {
  const { id } = named('Kofi', 'Désir');
  const direction = await signIn('direction');
  await direction.open('Horaire', 'Enfant');
  await direction.tap('Semaine suivante');
  const later = '**/horaires/update_horaire?*';
  const mend = await direction.intercept(later, (route) => route.fulfill({ status: 400, body: '"Refusé"' }));
  await direction.work
    .getByRole('row', { name: /Désir Kofi/ })
    .getByText('P')
    .first()
    .click();
  // The screen behind the dialog shows weeks too.
  await direction.sees("Jusqu'au");
  await direction.tap('Semaine');
  await direction.tap('2 sem.');
  await direction.tap('Vacances');
  await direction.tap('Enregistrer');
  await direction.sees(/Les journées suivantes n'ont pas pu l'être/);
  mend();
  await direction.tap('OK');
  await direction.tap('Enregistrer');
  const planned = () => cpe.all('horaire', { personne_id: id, horairecode_id: 246 });
  await until(() => planned().some(({ start_time }) => start_time! >= day(14, monday())));
  const days = planned().map(({ start_time }) => start_time);
  assert.equal(new Set(days).size, days.length);
});

test('a parent answers a survey, and the direction reads it in the grid', async () => {
  const lea = named('Léa', 'Tremblay');
  const direction = await signIn('direction');
  await direction.open('Horaire', 'Enfant');
  await direction.tap('4 semaines');
  const row = direction.work.getByRole('row', { name: /Tremblay Léa/ });
  const searchLea = async () => {
    await direction.fill('Rechercher', 'Tremblay L');
    await direction.tap(/Tremblay Léa/);
  };
  await searchLea();
  await row.getByRole('img', { name: 'Sondage non-complété' }).waitFor();

  const parent = await signIn('parent');
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.tap('Calendrier');
  await parent.tap("J'ai terminé");
  await parent.fill('Autres informations pertinentes', 'Elle arrivera à 9 h.');
  await parent.tap('Confirmer');
  await until(() => cpe.all('horaire_sondage_reponse', { personne_id: lea.id }).some(({ note }) => !!note));

  await direction.tap('Plus');
  await direction.tap('Sondages');
  await direction.work.getByRole('dialog').getByRole('button', { name: 'Voir' }).first().click();
  await direction.sees('Tremblay Léa', 'Elle arrivera à 9 h.');
  await direction.tap('Fermer');
  await direction.isAccessible();
  await direction.tap('Fermer');
  await searchLea();
  await row.getByRole('img', { name: 'Sondage complété' }).waitFor();

  // The paper holds whom the screen shows.
  const printed = direction.page.waitForRequest('**/print/horaireEnfant*');
  await direction.tap('Plus');
  await direction.tap('Imprimer');
  assert.deepEqual((await printed).postDataJSON().enfantIds, [lea.id]);
});

test('a survey by SMS is written, and leaves', async () => {
  const direction = await signIn('direction');
  await direction.open('Horaire', 'Enfant');
  await direction.tap('Sondages');
  await direction.tap('SMS');
  await direction.tap('Ajouter');
  await direction.fill('Description', 'Relâche');
  await direction.fill('Début *', day(28, monday()).slice(0, 10));
  await direction.fill('Fin *', day(32, monday()).slice(0, 10));
  await direction.tap('Enregistrer');
  await direction.tap('Envoyer');
  await direction.sees('Envoyer un premier SMS');
  await direction.tap('Envoyer');
  await direction.sees('Rappel');
  assert.equal(cpe.one('horaire_sondage', { description: 'Relâche' })!.statut, 1);
  assert.match(String(backend.outbox.all('sms').at(-1)?.content), /^Relâche\. Quels jours/);
});

test('the school service plans an illness for one of the services of a day, and takes it back', async () => {
  const ecoliers = await signIn('ecole');
  await ecoliers.open('Horaire des enfants', 'Enfant');
  await ecoliers.tap('Semaine suivante');
  await ecoliers.work.getByRole('button', { name: 'Midi P' }).first().click();
  await ecoliers.tap('Maladie');
  await ecoliers.tap('Enregistrer');
  await ecoliers.sees('Midi', 'M');
  await ecoliers.isAccessible();
  const nextWeek = [7, 8, 9, 10, 11].map((offset) => day(offset, monday()));
  const [planned, ...others] = ecole.all('horaire', { horairecode_id: 243, start_time: nextWeek });
  assert.equal(ecole.one('service', { id: planned!.service_id })!.description, 'Midi');
  assert.equal(others.length, 0);
  await ecoliers.work.getByRole('button', { name: 'Midi M' }).click();
  await ecoliers.tap('Supprimer');
  await until(() => !ecole.one('horaire', { id: planned!.id }));
  assert.equal(ecole.one('horaire', { id: planned!.id }), undefined);

  // A day whose code was taken back may still have a note.
  const { id } = ecole.save('horaire', { ...planned, horairecode_id: 244, description: 'Vaccin' });
  await ecoliers.tap('Actualiser');
  await ecoliers.tap(/^Midi P \(Notes\)/);
  await ecoliers.tap('Supprimer');
  await until(() => !ecole.one('horaire', { id }));
  assert.equal(ecole.one('horaire', { id }), undefined);
});

test('a parent of a pupil announces two days of illness beside what the school has planned', async () => {
  const { personne_id } = ecole.one('contrat', {})!;
  const mere = { id: 'mère', usager: 'mere.ecole@demo.example', personne_type_id: 1, statut: 208 };
  ecole.save('personne', { ...mere, prenom: 'Ana', nom: 'Roy' });
  ecole.save('personne_lien', { personne_id, personne_liee_id: mere.id, type: -106 });
  const accounts = accountsOf(backend.common);
  const { password } = accounts.find('parent@demo.example')!;
  accounts.save(mere.usager, { password, active: 1 });
  ecole.remove('horaire', { personne_id });
  const parent = await signIn('mere.ecole');
  await parent.open('Horaire des enfants', 'Enfant');
  await parent.tap('Semaine suivante');
  const matins = parent.work.getByRole('button', { name: /^Matin/ });
  await matins.first().click();
  // Meanwhile.
  const { id: service_id } = ecole.one('service', { description: 'Matin' })!;
  const known = { personne_id, service_id, type: 0, start_time: day(7, monday()) };
  ecole.save('horaire', { ...known, horairecode_id: 246 });
  await parent.tap('Maladie');
  await parent.tap('Enregistrer');
  await parent.sees(/seul le service de garde peut le changer/);
  await parent.tap('OK');
  await parent.tap('2 jours');
  await parent.tap('Enregistrer');
  await parent.sees(/Le reste est enregistré/);
  await parent.tap('OK');
  await matins.nth(1).getByText('M', { exact: true }).waitFor();
  await matins.first().getByText('V', { exact: true }).waitFor();

  // Ill for a whole day.
  await matins.nth(2).click();
  for (const choice of ['Midi', 'Après-midi', 'Maladie', 'Enregistrer']) await parent.tap(choice);
  const planned = () => ecole.all('horaire', { personne_id, start_time: day(9, monday()) }).length;
  await until(() => planned() === 3);
  assert.equal(planned(), 3);
});

test('the school service corrects a day of last week in its schedule, and the attendance follows', async () => {
  const lundi = day(-7, monday());
  const absences = () =>
    ecole.all('presence_histo', { statut: 2, horairecode_id: 240, start_time: lundi }).map(({ id }) => id);
  const before = absences().length;
  const ecoliers = await signIn('ecole');
  await ecoliers.open('Horaire des enfants', 'Enfant');
  await ecoliers.tap('Semaine précédente');
  await ecoliers.sees(new RegExp(`LUN. ${lundi.slice(8, 10)}`, 'i'));
  await ecoliers.work.getByRole('button', { name: 'Matin P', exact: true }).first().click();
  await ecoliers.sees('Cette journée est passée');
  await ecoliers.tap('Absent');
  await ecoliers.tap('Enregistrer');
  await ecoliers.work.getByRole('button', { name: 'Matin A', exact: true }).first().waitFor();
  assert.equal(absences().length, before + 1);
});

test('a period of a day is chosen before anything is saved or taken back', async () => {
  const ecoliers = await signIn('ecole');
  await ecoliers.open('Horaire des enfants', 'Enfant');
  await ecoliers.tap('Semaine précédente');
  await ecoliers.work
    .getByRole('button', { name: /^Matin/ })
    .first()
    .click();
  const button = (name: string) => ecoliers.work.getByRole('dialog').getByRole('button', { name });
  await button('Supprimer').waitFor();
  await button('Matin').click();
  await button('Supprimer').waitFor({ state: 'detached' });
  assert.ok(await button('Enregistrer').isDisabled());
});

test('a new pupil is expected in each period of the day, but for those that her file leaves out', async () => {
  const bureau = await signIn('ecole');
  await bureau.open('Liste', 'Enfant');
  await bureau.tap('Ajouter');
  await bureau.fill('Prénom', 'Rosalie');
  await bureau.fill('Nom', 'Zabulon');
  await bureau.tap('Fréquentation');
  await bureau.tap('Modifier les jours de la semaine 1, Midi');
  await bureau.work.getByRole('dialog').getByLabel('Groupe').selectOption({ label: 'Maternelle' });
  await bureau.tap('OK');
  for (const jour of ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi'])
    await bureau.work.getByRole('group', { name: jour }).getByLabel('Code').selectOption({ label: '-' });
  await bureau.tap('Enregistrer');
  await bureau.seesNo('Fréquentation : Midi');
  await bureau.isAccessible();
  await bureau.tap('Enregistrer');
  await until(() => !!ecole.one('personne', { nom: 'Zabulon', statut: 208 }));

  await bureau.goTo('/horaireEnfantEcole');
  await bureau.tap('Maternelle');
  await bureau.tap('Semaine suivante');
  const rosalie = bureau.work.getByRole('row', { name: /Rosalie|Zabulon/ });
  await rosalie.getByRole('button', { name: 'Matin P' }).first().waitFor();
  await rosalie.getByRole('button', { name: 'Après-midi P' }).first().waitFor();
  assert.equal(await rosalie.getByRole('button', { name: 'Midi P', exact: true }).count(), 0);
});
