import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { type Person, backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;
const letters = () => backend.outbox.all('email');
const texts = () => backend.outbox.all('sms');

/** Begins an e-mail to the parents of the first child of the list. */
async function write(direction: Person, subject: string): Promise<void> {
  await direction.tap('Nouveau');
  await direction.work.getByRole('group', { name: 'À' }).getByRole('button', { name: 'Ajouter' }).click();
  await direction.tap('Enfant');
  await direction.tap('Choisir');
  await direction.sees('1 choisi');
  await direction.tap('Enregistrer');
  await direction.sees(/Modifier \(\d\)/);
  await direction.fill('Sujet', subject);
  await direction.tap('Modèles');
  await direction.tap('Sortie de groupe');
  await direction.sees('Une sortie est prévue cette semaine');
}

test('an e-mail goes from its draft to the parents, and shows what became of it', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/email');
  // In January the year's list holds little more than what is planned.
  await direction.sees('direction@demo.example');
  await direction.isAccessible();
  await write(direction, 'Sortie au verger');
  await direction.isAccessible();
  // The device may close the page that nobody sees: her draft has the letter already.
  const kept = () => cpe.one('email', { sujet: 'Sortie au verger' })?.message ?? '';
  await direction.work.locator('body').evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await until(() => !!kept());
  assert.match(kept(), /Une sortie est prévue/);
  const before = letters().length;
  await direction.tap('Envoyer');
  await direction.tap('Sortie au verger');
  await direction.sees(/Statut: Envoyé \(\d\)/);
  await direction.isAccessible();

  const sent = letters().slice(before);
  assert.equal(new Set(sent.map(({ recipient }) => recipient)).size, sent.length);
  const { prenom } = cpe.one('personne', { usager: sent[0]!.recipient })!;
  assert.match((sent[0]!.content as { message: string }).message, new RegExp(`Bonjour ${prenom},`));
  await direction.work
    .getByRole('button', { name: /^Message à/ })
    .first()
    .click();
  await direction.sees(/Bonjour \p{L}/u);
  // On paper the letter stands alone.
  await direction.page.emulateMedia({ media: 'print' });
  await direction.seesNo(/Statut: Envoyé/);
  await direction.sees(/Bonjour \p{L}/u);
});

test('a letter goes on below the table that was pasted, and begins anew when all of it is deleted', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/email');
  await direction.tap('Nouveau');
  const { keyboard } = direction.page;
  const text = direction.work.getByRole('textbox', { name: 'Message' });
  await text.click();
  const paste = () =>
    text.evaluate((surface) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', '<table><col><tr><td>Lundi</td><td>Soupe</td></tr></table>');
      surface.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
    });
  const write = async () => {
    await keyboard.type('Bon appétit!');
    await keyboard.press('Enter');
    await keyboard.type('La cuisine');
  };
  await paste();
  await text.getByText('Soupe').waitFor();
  await write();
  assert.match(await text.innerHTML(), /<\/table><p>Bon appétit!<\/p><p>La cuisine<\/p>$/);
  await keyboard.press('Control+a');
  await paste();
  await text.getByText('La cuisine').waitFor({ state: 'hidden' });
  await keyboard.press('Control+a');
  await keyboard.press('Delete');
  await write();
  assert.equal(await text.innerHTML(), '<p>Bon appétit!</p><p>La cuisine</p>');
  // A template that was chosen by mistake gives it back.
  await direction.tap('Modèles');
  await direction.tap('Sortie de groupe');
  await text.getByText('Une sortie est prévue').waitFor();
  await direction.work.getByRole('toolbar').getByRole('button', { name: 'Annuler' }).click();
  assert.equal(await text.innerHTML(), '<p>Bon appétit!</p><p>La cuisine</p>');
  await keyboard.press('Control+End');
  // A line of the same paragraph, as signatures have.
  await keyboard.press('Shift+Enter');
  await keyboard.type('418 555-0100');
  assert.match(await text.innerHTML(), /La cuisine<br>418 555-0100/);
  // On paper it is as long as it needs.
  for (let line = 0; line < 30; line++) await keyboard.press('Enter');
  await direction.page.emulateMedia({ media: 'print' });
  assert.equal(await text.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight), 0);
  await direction.page.emulateMedia({ media: 'screen' });
  // However often she taps Escape, it gives up nothing that she has written.
  await keyboard.press('Escape');
  await keyboard.press('Escape');
  await direction.sees(/conserver le brouillon/);
  await keyboard.press('Escape');
  await direction.tap('Oui');
  const kept = () => cpe.all('email').some(({ message }) => message?.startsWith('<p>Bon appétit!</p>'));
  await until(kept);
  assert.ok(kept());
});

test('a planned e-mail that is cancelled in time reaches nobody', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/email');
  await write(direction, 'Fermeture de vendredi');
  await direction.tap('Planifier');
  await direction.tap('Mois suivant');
  await direction.work.locator('.mat-calendar-body-cell').nth(14).click();
  await direction.tap('OK');
  const before = letters().length;
  await direction.tap('Envoyer');
  await direction.tap('Fermeture de vendredi');
  await direction.sees(/Statut: En cours/);
  await direction.tap('Supprimer');
  await direction.sees("annuler l'envoi");
  await direction.tap('Supprimer');
  await direction.seesNo('Fermeture de vendredi');
  await direction.tap('Corbeille');
  await direction.sees('Fermeture de vendredi');
  assert.equal(letters().length, before);
  assert.equal(cpe.one('email', { sujet: 'Fermeture de vendredi' })!.statut, 2);
});

test('a group of contacts is kept, and chosen for an e-mail', async () => {
  const direction = await signIn('direction');
  await direction.goTo('/groupContacts');
  await direction.tap('Ajouter');
  await direction.fill('Nom', 'Conseil');
  await direction.tap('Contacts');
  await direction.tap('Groupe de contacts');
  await direction.tap('Choisir toute la liste');
  await direction.tap('Enregistrer');
  await direction.sees('Entretien Boréal');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  await direction.sees('Conseil', '2');

  await direction.goTo('/email');
  await direction.tap('Nouveau');
  const recipients = direction.work.getByRole('group', { name: 'À' }).getByRole('button').first();
  await recipients.click();
  await direction.tap('Groupe de contacts');
  await direction.tap('Conseil');
  await direction.tap('Choisir toute la liste');
  await direction.tap('Enregistrer');
  await direction.sees(/Modifier \(2\)/);
  await recipients.click();
  await direction.sees('2 choisis');
});

test('an SMS to two groups leaves once, however slow the network is', async () => {
  const direction = await signIn('direction');
  await direction.goTo('/sms');
  await direction.sees('/ 153');
  await direction.isAccessible();
  await direction.tap('Destinataires');
  await direction.sees('Les Renards');
  await direction.isAccessible();
  const groupes = direction.work.getByRole('group', { name: 'Groupes' });
  await groupes.getByRole('checkbox', { name: /^Tous/ }).uncheck();
  for (const name of ['Les Renards', 'Les Poussins']) await groupes.getByRole('checkbox', { name }).check();
  await direction.tap('Fermer');
  await direction.fill('Message', 'Le chauffage est en panne.');

  const send = async () => {
    await direction.tap('Envoyer');
    await direction.sees('destinataires sélectionnés');
    await direction.tap('Envoyer');
  };
  const address = '**/sendCommunicationSms?*';
  const hurry = await direction.intercept(address, async (route) => {
    const response = await route.fetch();
    await pause(12_000); // longer than the time after which other requests are sent again
    await route.fulfill({ response });
  });
  await send();
  await direction.sees(/^\d+ SMS envoyés\.$/);
  const numbers = texts().map(({ recipient }) => recipient);
  assert.ok(numbers.length > 2);
  assert.equal(new Set(numbers).size, numbers.length);
  await direction.tap('OK');

  hurry();
  await direction.intercept(address, async (route) => {
    await route.fetch();
    await route.abort();
  });
  await send();
  await direction.sees("n'a pas confirmé l'envoi");
  assert.equal(texts().length, 2 * numbers.length);
  await direction.tap('OK');

  // In another place nobody keeps the recipients of the last one.
  await direction.tap('Installation des Érables');
  await direction.tap('Installation de la Rivière');
  await direction.sees("Tous les parents de l'installation recevront ce message");

  // Nothing keeps a letter that is written here.
  await direction.tap('Courriel');
  await direction.work.getByRole('textbox', { name: 'Message' }).pressSequentially('Chers parents');
  await direction.open('Historique des SMS', 'ZIV');
  await direction.sees("Votre courriel n'est pas envoyé");
  await direction.tap('Annuler');
  await direction.sees('Chers parents');
});

test('colleagues write to each other', async () => {
  const [direction, educatrice] = await Promise.all([signIn('direction'), signIn('educatrice')]);
  await educatrice.goTo('/chat');
  await educatrice.tap('Activer');
  await educatrice.sees('Aucune conversation');
  await direction.goTo('/chat');
  await direction.tap('Conversation');
  await direction.tap('OK');
  await direction.tap('Actions');
  await direction.tap('Ajouter des participants');
  const { prenom, nom } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  await direction.tap(`${prenom} ${nom}`);
  await direction.tap('Modifier');
  await direction.sees(new RegExp(`${prenom} ${nom}`));
  await direction.fill('Votre message', 'Peux-tu fermer ce soir?');
  await direction.tap('Envoyer');
  await educatrice.tap(/^Nouvelle conversation/);
  await educatrice.sees('Peux-tu fermer ce soir?');
  await educatrice.isAccessible();
  await educatrice.fill('Votre message', 'Oui, sans problème.');
  await educatrice.page.keyboard.press('Enter');
  await direction.sees('Oui, sans problème.');

  // She writes at once, however long the new conversation takes.
  await direction.page.route('**/chat/oneonone?*', async (route) => {
    await pause(500);
    await route.continue();
  });
  await direction.tap('Privée');
  await direction.tap(`${prenom} ${nom}`);
  await direction.fill('Votre message', 'Merci!');
  await direction.tap('Envoyer');
  await educatrice.sees('Merci!');
});

test('Enter after the name of a new template does not save it before its text is there', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  await direction.goTo('/emailTemplate');
  await direction.tap('Ajouter');
  await direction.fill('Description', 'Pique-nique');
  await direction.page.keyboard.press('Enter');
  await direction.fill('Message', 'Apportez un chapeau.');
  await direction.tap('Enregistrer');
  const template = () => cpe.one('email_modele', { description: 'Pique-nique' });
  await until(() => !!template());
  assert.match(template()!.modele!, /chapeau/);
});
