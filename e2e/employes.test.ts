/*
 * Covers what the administration does with employees: leave requests, events, access badges and
 * the closing and reopening of files. Several tests set the page against the database, changing a
 * row while a dialog stands open or losing an answer on its way, and then count rows and letters
 * to see that nothing was overwritten or sent twice. Letters are read from the outbox of the
 * backend and door decisions from the server's own functions, in the same process. Audrey, the
 * educator who signs in, is the employee in most of them, and the last two tests use one file in
 * turn.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit, etat } from '#domain/entities/codes';
import { ouvre } from '../server/portes/controleur.ts';
import { presenter } from '../server/portes/portes.ts';
import { at, day, monday } from '../server/time.ts';
import type { Route } from 'playwright-core';
import { arrive, backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;
const audrey = cpe.one('personne', { usager: 'educatrice@demo.example' })!;

test('an employee asks for a leave, reads that it is refused, asks again and gets it', async () => {
  const [educatrice, direction] = await Promise.all([signIn('educatrice'), signIn('direction')]);
  // Reads the newest request afresh at each call, so that until() sees the changes.
  const last = () => cpe.all('demande_employe', { personne_id: audrey.id }).at(-1)!;
  // Sends one request from the educator's screen and returns once it is stored. The raison tells
  // the requests apart, so each call needs a new one.
  const ask = async (raison: string) => {
    await educatrice.tap('Ajouter');
    const dialog = educatrice.work.getByRole('dialog');
    await dialog.getByLabel('Type de demande').selectOption('Vacances');
    await educatrice.fill('Date(s)', '2027-07-12');
    // It adds the day: a sent request can't get another one.
    await educatrice.page.keyboard.press('Enter');
    await educatrice.sees('2027-07-12');
    await educatrice.fill('Raison', raison);
    // A double click stands for an impatient user: the two clicks must leave one request with a
    // single message, which the count below checks.
    await dialog.getByRole('button', { name: 'Enregistrer' }).dblclick();
    await until(() => last().raison === raison);
    assert.equal(cpe.all('demande_employe_conversation', { demande_employe_id: last().id }).length, 1);
  };
  // Answers from the other screen, which is refreshed first so that the request just sent is in
  // its list. The last argument is the statut to wait for: 3 after Refuser, 2 after Accepter.
  const answer = async (raison: string, button: string, statut: number) => {
    await direction.tap('Actualiser');
    await direction.tap(raison);
    await direction.tap(button);
    await until(() => last().statut === statut);
  };
  await educatrice.goTo('/demande_employe');
  await direction.goTo('/demande_employe');
  await educatrice.sees('Congés');

  await ask('Mariage de ma sœur');
  await answer('Mariage de ma sœur', 'Refuser', 3);
  await ask('Fiançailles de mon frère');
  await answer('Fiançailles de mon frère', 'Accepter', 2);
  // Keeps the letters to Audrey alone, since the outbox also holds those to others.
  const letters = () =>
    backend.outbox
      .all('email')
      .filter(({ recipient }) => recipient === audrey.usager)
      .map(({ content }) => (content as { message: string }).message);
  // The answer may be stored before its letter is, so the letters get a wait of their own.
  await until(() => letters().length === 2);
  assert.deepEqual(letters(), ['Votre demande a été rejetée.', 'Votre demande a été acceptée.']);

  await educatrice.work.getByLabel('Demandes', { exact: true }).selectOption('Terminée');
  await educatrice.sees('Mariage de ma sœur', 'Refusé');
  await educatrice.sees('Fiançailles de mon frère', 'Accepté');
  await educatrice.isAccessible();
});

test('an answer to a leave request that could not be saved does not go along with the next save', async () => {
  const asked = cpe.one('demande_employe', { raison: 'Voyage en famille' })!;
  const messages = () => cpe.all('demande_employe_conversation', { demande_employe_id: asked.id }).length;
  // Counted before anything is tapped, so that a message which slips along with a later save shows
  // as a difference.
  const before = messages();
  const direction = await signIn('direction');
  await direction.goTo('/demande_employe');
  await direction.tap('Voyage en famille');
  const refuse = { status: 400, json: { Message: 'Pas maintenant' } };
  // One save is refused; the next one, of the raison, reaches the server.
  await direction.intercept('**/SaveChanges', (route) => route.fulfill(refuse), 1);
  await direction.tap('Accepter');
  await direction.work.getByText('Pas maintenant').first().waitFor();

  await direction.fill('Raison', 'Voyage à Gaspé');
  await direction.tap('Enregistrer');
  const stored = () => cpe.one('demande_employe', { id: asked.id })!;
  await until(() => stored().raison === 'Voyage à Gaspé');
  // The new raison is stored, but the statut and the number of messages are those from before the
  // refused answer.
  assert.deepEqual([stored().statut, messages()], [asked.statut, before]);

  // What she writes is not lost when she looks at the request once more.
  await direction.tap('Voyage à Gaspé');
  await direction.tap('Messages');
  await direction.tap('Nouveau');
  await direction.fill('Nouveau message', 'Quel jour revenez-vous?');
  // Leaves the message for another tab before sending it; the text has to survive the change of
  // tab.
  await direction.tap('Informations');
  await direction.tap('Enregistrer et envoyer');
  await until(() => messages() > before);
  assert.equal(messages(), before + 1);
});

test('of two managers who answer one leave request, the second learns of it before the employee does', async () => {
  // The request belongs to another installation than the one it is copied from, to show at the end
  // that an answer doesn't move it.
  const elsewhere = cpe.save('installation', { nom: 'Pavillon' }).id!;
  const [asked] = cpe.all('demande_employe', { personne_id: audrey.id });
  const own = { raison: 'Baptême', statut: 0, etat: 1, installation_id: elsewhere };
  // The undefined id comes after the spread and replaces the copied one, so a new row is made
  // instead of the old one being changed.
  const id = cpe.save('demande_employe', { ...asked, id: undefined, ...own }).id!;
  cpe.save('demande_employe_date', { demande_employe_id: id, date: day(40) });
  // Counts all letters and messages, not those of this request alone, so that a notice to the
  // wrong person is noticed too.
  const told = () => [backend.outbox.all('email').length, cpe.all('demande_employe_conversation').length];
  const [letters, messages] = told();
  const direction = await signIn('direction');
  await direction.goTo('/demande_employe');
  await direction.tap('Baptême');
  await direction.fill('Raison', 'Baptême de Léo');
  // The colleague accepts while the dialog is open with the older state. The refusal that follows
  // has to ask before it replaces this answer, and Annuler leaves it as it is.
  cpe.save('demande_employe', { id, statut: 2 });
  await direction.tap('Refuser');
  await direction.sees('Voulez-vous le remplacer par « Refusé »?');
  await direction.work.getByRole('button', { name: 'Annuler' }).last().click();
  // Now the colleague's answer is the same as hers. She just gets a message to acknowledge, and
  // nobody is told a second time.
  cpe.save('demande_employe', { id, statut: 3 });
  await direction.tap('Refuser');
  await direction.tap('OK');
  assert.deepEqual(told(), [letters, messages]);

  // After that OK she knows the stored refusal, so this acceptance goes through without another
  // question.
  await direction.tap('Accepter');
  await until(() => told()[0]! > letters!);
  // Three attempts, one real answer: exactly one letter and one message more than at the start.
  assert.deepEqual(told(), [letters! + 1, messages! + 1]);
  const { statut, raison, installation_id } = cpe.one('demande_employe', { id })!;
  // The raison that she typed before all this is stored with the answer.
  assert.deepEqual([statut, raison, installation_id], [2, 'Baptême de Léo', elsewhere]);
});

test('whoever looks at the follow-ups of an event does not overwrite what a colleague has written in it', async () => {
  const [event] = cpe.all('evenement', { personne_id: audrey.id });
  // A copy under a new id, so the event it is taken from stays as it was.
  const id = cpe.save('evenement', { ...event, id: undefined, titre: 'Rencontre' }).id!;
  const direction = await signIn('direction');
  await direction.goTo(`/employe/${audrey.id}`);
  await direction.tap('Événements');
  await direction.tap('Rencontre');
  await direction.sees('Suivis (0)');
  // The title changes on the server while the dialog still shows « Rencontre ».
  cpe.save('evenement', { id, titre: 'Rencontre avec le syndicat' });
  // Opening the follow-ups must not store the event or hide that it is out of date; the save
  // further down has to be refused for that reason.
  await direction.tap('Suivis (0)');
  await direction.sees('Aucun suivi');
  await direction.work.getByRole('button', { name: 'Fermer' }).last().click();
  await direction.fill('Sujet', 'Rencontre annuelle');
  await direction.tap('Enregistrer');
  await direction.sees('Modifié entre-temps');
  // The refusal on the screen isn't enough: the colleague's title must still be the stored one.
  assert.equal(cpe.one('evenement', { id })!.titre, 'Rencontre avec le syndicat');
});

test('an event that is sent again for want of an answer stands there once, however long its writer waited', async () => {
  const direction = await arrive();
  const { clock } = direction.page;
  // Installed before she signs in, so that the timers the app sets from then on follow this clock
  // and the test can wait a minute without spending it.
  await clock.install();
  await direction.signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo(`/employe/${audrey.id}`);
  await direction.tap('Événements');
  await direction.tap('Ajouter');
  await direction.sees('Suivis (0)');
  await direction.fill('Sujet', 'Arrivée tardive');
  const dialog = direction.work.getByRole('dialog');
  await dialog.getByLabel('Type').selectOption('Retard');
  await dialog.getByLabel('Installation').selectOption('Installation des Érables');
  // Lets the event reach the server and be stored, then drops the answer. In between the page's
  // clock runs 61 seconds, so the second attempt comes more than a minute after the first.
  const lose = async (route: Route) => {
    await route.fetch();
    await clock.runFor(61_000);
    await route.abort();
  };
  await direction.intercept('**/saveEvent?*', lose, 1);
  await direction.tap('Enregistrer');
  // Closes the message about the failed save; the dialog with its text stays open for another try.
  await direction.tap('OK');
  await direction.tap('Enregistrer');
  await direction.seesNo('Suivis (0)');
  // Both attempts reached the server, so a single row shows that the second was recognised as the
  // same event.
  assert.equal(cpe.all('evenement', { titre: 'Arrivée tardive' }).length, 1);
});

test('a badge that is given opens the door once its controller knows; the one that it replaced is refused', async () => {
  const door = cpe.one('tableau', { description: 'Porte principale' })!;
  // Half past seven on the day after monday(), a fixed weekday, so the hours at which the door
  // opens don't depend on the day of the run.
  const morning = at(day(1, monday()), '07:30');
  // Takes the last employee who holds no badge for doors yet; a badge of another type doesn't
  // count.
  const employe = cpe
    .all('personne', { personne_type_id: 2, statut: 208 })
    .findLast(({ id }) => !cpe.all('educatrice_puce', { personne_id: id }).some(opensDoors))!;
  const held = () => cpe.all('educatrice_puce', { personne_id: employe.id }).find(opensDoors);
  const codeOf = (puce_id: number | null) => cpe.one('puce', { id: puce_id })!.code!;
  // Badges of the type for doors that are tied to nobody, either through educatrice_puce or
  // directly on a person. The test uses the first two.
  const free = cpe
    .all('puce', { type_puce: 2 })
    .filter(
      ({ id }) => !cpe.one('educatrice_puce', { puce_id: id }) && !cpe.one('personne', { puce_id: id }),
    );

  const direction = await signIn('direction');
  await direction.goTo(`/employe/${employe.id}`);
  await direction.sees("Puce d'accès");
  await direction.isAccessible();
  await direction.work.locator('app-puce-acces').getByRole('button', { name: 'Ajouter' }).click();
  await direction.tap(free[0]!.code!);
  await direction.sees('Porte principale');
  const first = codeOf(held()!.puce_id);
  // Sends the badges to the door's controller and returns once the controller opens for this code
  // at that hour. A code that it refuses would make the wait fail.
  const synchronise = async (code: string) => {
    await direction.tap('Synchroniser les portes');
    await direction.tap(/Porte principale$/);
    await direction.sees('Traitement effectué.');
    // The same was said of the time before.
    await until(() => ouvre(cpe, door.id!, code, morning));
  };
  // The badge is given in the file, but the controller hasn't been told yet, so the door still
  // stays shut.
  assert.equal(presenter(cpe, door.id!, first, morning), false);
  await synchronise(first);
  assert.equal(presenter(cpe, door.id!, first, morning), true);
  // The same badge at the same door on the same day, but at 22:00: holding it isn't enough, the
  // hour counts as well.
  assert.equal(presenter(cpe, door.id!, first, at(morning, '22:00')), false);

  await direction.tap('Remplacer la puce');
  await direction.tap(free[1]!.code!);
  await until(() => held()?.puce_id === free[1]!.id);
  // The replaced badge is refused at once, before any synchronisation, whereas the new one opens
  // the door after it.
  assert.equal(presenter(cpe, door.id!, first, morning), false);
  await synchronise(codeOf(free[1]!.id));
  assert.equal(presenter(cpe, door.id!, codeOf(free[1]!.id), morning), true);

  await direction.goTo('/accessHistory');
  await direction.fill('Recherche par nom, prénom, no.puce', employe.nom!);
  await direction.tap(new RegExp(`${employe.nom} ${employe.prenom}`));
  // The history shows the old code with the refusals that were tried above, though the employee no
  // longer holds that badge.
  await direction.sees(first, 'Accès refusé');
});

/**
 * As a const it can't be called while the module is still loading above this point; the test above
 * does so when its body runs.
 */
const opensDoors = ({ puce_id }: { puce_id: number | null }) =>
  cpe.one('puce', { id: puce_id })?.type_puce === 2;

test('an employee whose file was closed by mistake is found among the former ones, and comes back', async () => {
  const { cpe } = backend.databases;
  const employe = cpe.one('personne', { nom: 'Morin', prenom: 'Josée' })!;
  // Closes the file behind the page's back, as if by mistake, so that it leaves the list of
  // current employees.
  cpe.save('personne', { id: employe.id, statut: etat.archive });
  const direction = await signIn('direction');
  await direction.goTo('/employes');
  await direction.tap('Anciens');
  await direction.tap('Morin Josée');
  // exact keeps out other fields whose label merely contains « Statut ».
  await direction.work.getByLabel('Statut', { exact: true }).selectOption('Actif');
  await direction.tap('Enregistrer');
  // Waits for the stored statut before going back, so that the list is read when the change is
  // there.
  await until(() => cpe.one('personne', { id: employe.id })!.statut === etat.actif);
  await direction.tap('Retour');
  await direction.sees('Morin Josée', '4005');
  await direction.seesNo('Anciens');
});

test('who keeps all files closes that of a colleague who had come back, and reads who may open it again', async () => {
  const employe = cpe.one('personne', { nom: 'Morin', prenom: 'Josée' })!;
  // Left 60 days ago and hired again 30 days ago: the old departure date lies before the hiring
  // and mustn't count as the present one.
  cpe.save('personne', { id: employe.id, date_depart: day(-60), date_embauche: day(-30) });
  const { id: personne_id } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  const roles = [droit.employes, droit.tousEmployes];
  // Both rights are given before she signs in, so her session starts with them.
  for (const role_id of roles) cpe.save('role_personne', { role_id, personne_id });
  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.goTo(`/employe/${employe.id}`);
  await educatrice.work.getByLabel('Statut', { exact: true }).selectOption('Inactif');
  await educatrice.tap('Enregistrer');
  await educatrice.sees("Seule l'administration peut rouvrir un dossier.");
  // She may close the file, and the closing is stored, though the same screen tells her that she
  // can't undo it.
  assert.equal(cpe.one('personne', { id: employe.id })!.statut, etat.inactif);
  // Writes back the row as it was read at the start, with its dates and statut, and then takes
  // both rights from the educator.
  cpe.save('personne', employe);
  cpe.remove('role_personne', { role_id: roles, personne_id });
});
