/*
 * Checks what becomes of a user's tabs, dialogs and unsaved text when a session ends, a page is
 * closed or the network is lost. Several tests open more tabs of the same browser with `openTab`:
 * these share `localStorage`, while each has its own `sessionStorage`. `endSessionAt` ends the
 * session at a chosen request, and `hide` makes a page believe that it is out of sight. Text left
 * behind must come back after the next sign-in of the same user, or in another tab once its own
 * page is gone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { accountsOf } from '../server/accounts/accounts.ts';
import { day } from '../server/time.ts';
import { arrive, backend, openTab, type Person, signIn, until } from './app.ts';

/** Ends the session of the direction just as this request leaves: whatever else the page asks for would end it sooner. */
async function endSessionAt(person: Person, address: string): Promise<void> {
  await person.intercept(
    address,
    (route) => {
      // The session ends before the request goes on, so this very request is the first to be
      // refused.
      accountsOf(backend.common).signOutEverywhere('direction@demo.example');
      return route.continue();
    },
    1,
  );
}

test('a reload in front of the profiles opens none of them', async () => {
  const multi = await arrive();
  await multi.signIn('multi');
  await multi.sees('Choisissez votre profil');
  // Loads a working address afresh while no profile is chosen yet: the chooser must come back
  // instead of the screen behind the address.
  await multi.page.goto(new URL('/menu/sub', multi.page.url()).href);
  await multi.sees('Choisissez votre profil');
  await multi.tap('Service de garde des Trois-Ruisseaux');
  await multi.sees('École des Trois-Ruisseaux');
});

test('a chooser that was forgotten in one tab disturbs nobody who works in another', async () => {
  const multi = await arrive();
  await multi.signIn('multi');
  await multi.sees('Choisissez votre profil');
  const otherTab = await openTab(multi, '/menu/sub');
  await otherTab.tap('Service de garde des Trois-Ruisseaux');
  await otherTab.sees('Présence');
  await multi.page.bringToFront();
  // The first tab still shows a chooser that is out of date. Closing it must take over the profile
  // chosen in the other tab, and the reload there shows that the session has survived.
  await multi.tap('Fermer');
  await multi.sees('Présence');
  await otherTab.page.reload();
  await otherTab.sees('Présence');
});

test('addresses that lead nowhere lead to work', async () => {
  const direction = await signIn('direction');
  for (const path of ['/menu', '/ailleurs/encore']) {
    await direction.page.goto(new URL(path, direction.page.url()).href);
    await direction.sees('Présence');
  }
});

test('a browser that keeps nothing is told apart from a lost connection', async () => {
  const before = () =>
    Object.defineProperty(window, 'sessionStorage', {
      // Merely reading `window.sessionStorage` throws, as in a browser that blocks storage. Code
      // that guards just its calls to `getItem` would still fail.
      get() {
        throw new DOMException('Access is denied for this document.', 'SecurityError');
      },
    });
  const direction = await arrive({ before });
  await direction.sees(/Permettez les témoins/);
});

test('a dialog opens for the first time without a network', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence');
  // The dialog has not been opened yet. The wait gives the page time to fetch in advance what the
  // dialog needs, before the network goes.
  await direction.page.waitForTimeout(20_000);
  await direction.page.context().setOffline(true);
  await direction.page
    .getByRole('button', { name: /installation/ })
    .first()
    .click();
  await direction.sees('Installation de la Rivière');
});

test('a sign-out ends the session in every tab', async () => {
  const direction = await signIn('direction');
  const otherTab = await openTab(direction);
  await otherTab.sees('Présence');
  await direction.page.bringToFront();
  await direction.signOut();
  await otherTab.sees('Bienvenue');
  // Each tab has to clear its own `sessionStorage`, since the tab that signs out can't reach it.
  // The spread copies the entries into a plain object, so that their values can be searched as one
  // text.
  const left = await otherTab.page.evaluate(() => Object.values({ ...sessionStorage }).join());
  assert.doesNotMatch(left, /eyJ/);
});

test('a sign-out reaches her other devices when she asks for it, and says when it cannot', async () => {
  const [desk, tablet] = await Promise.all([arrive(), signIn('direction', { width: 820 })]);
  await desk.signIn('direction');
  await desk.sees('Présence des enfants');
  // `Se déconnecter` is tapped twice: the first opens the question, the second confirms it once
  // the other devices are included.
  const signOutEverywhere = async () => {
    await desk.tap('Mon profil');
    await desk.tap('Se déconnecter');
    await desk.tap('Aussi sur tous mes autres appareils');
    await desk.tap('Se déconnecter');
  };
  await desk.page.context().setOffline(true);
  await signOutEverywhere();
  // Ending the sessions elsewhere takes the server. The failure must be told, and she must still
  // be signed in afterwards, or the second attempt could not start from her profile.
  await desk.sees('Le serveur est injoignable.');
  await desk.tap('OK');
  await desk.page.context().setOffline(false);
  await signOutEverywhere();
  await desk.sees('Bienvenue');
  // It hears of it when it next asks for something.
  await tablet.page.reload();
  await tablet.sees('Bienvenue');
});

test('a session that ends by itself takes its open dialogs along', async () => {
  const direction = await signIn('direction');
  await direction.sees('Présence des enfants');
  await direction.goTo('/account');
  await direction.tap('Paramètres MFA');
  await direction.sees('Supprimer mon compte');
  // Set up before the change of screen, because the list of children is requested as soon as that
  // screen opens.
  await endSessionAt(direction, '**/api/enfant/get?*');
  await direction.goTo('/enfants');
  await direction.sees('Bienvenue');
});

test('what was typed when the session ended comes back to the same user, and to nobody else', async () => {
  const { id } = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${id}`);
  await direction.fill('Adresse', '12, rue Neuve');
  await endSessionAt(direction, '**/SaveChanges');
  await direction.tap('Enregistrer');
  await direction.sees('Votre session a pris fin');
  await direction.sees('vous attend dans cet onglet');

  // Another user takes the same tab. The text must not be readable in its storage, but it must not
  // be thrown away either: it comes back when the first user returns.
  await direction.signIn('educatrice');
  await direction.sees('Présence');
  const stored = await direction.page.evaluate(() => Object.values({ ...sessionStorage }).join());
  assert.doesNotMatch(stored, /rue Neuve/);
  await direction.signOut();

  await direction.signIn('direction');
  await direction.isAt(`/enfant/${id}`);
  await direction.sees(/est revenu/);
  // What came back must be a real unsaved change that can be saved, not just text on the screen.
  await direction.tap('Enregistrer');
  await until(() => backend.databases.cpe.one('personne', { id })!.adresse === '12, rue Neuve');
  assert.equal(backend.databases.cpe.one('personne', { id })!.adresse, '12, rue Neuve');
});

test('a sign-out in another tab takes no text along', async () => {
  const { id } = backend.databases.cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  await direction.sees('Présence');
  const otherTab = await openTab(direction);
  await otherTab.sees('Présence');
  await direction.goTo(`/journal/new-${id}`);
  const note = direction.work.getByRole('textbox').first();
  await note.click();
  // Typed key by key into the focused field and never saved, so the text exists in this tab alone
  // when the other one signs out.
  await direction.page.keyboard.type('Elle a bien dormi');
  await otherTab.signOut();
  await direction.sees('Votre session a été fermée dans un autre onglet.');
  await direction.signIn('direction');
  await direction.sees(/est revenu/);
  // The locator looks for the field again, so it finds the one on the page built after the new
  // sign-in.
  assert.equal(await note.inputValue(), 'Elle a bien dormi');
});

/** Runs in a page: nobody sees it any more. */
function hide(): void {
  // The property on the document itself covers the browser's own and can't be changed back, so the
  // page stays hidden until it is closed or reloaded. Playwright sends the function as source
  // text, so it must not use anything from this file.
  Object.defineProperty(document, 'hidden', { value: true });
  document.dispatchEvent(new Event('visibilitychange'));
}

test('what somebody was writing comes back when the phone closes the page that nobody sees', async () => {
  const { id } = backend.databases.cpe.one('personne', { prenom: 'Clara', nom: 'Simard' })!;
  const educatrice = await signIn('educatrice', { width: 390, height: 844 });
  await educatrice.sees('Présence');
  await educatrice.goTo(`/journal/new-${id}`);
  await educatrice.fill('Note', 'Chute, bosse au front.');
  await educatrice.work.locator('body').evaluate(hide);
  // Another tab leaves it alone as long as the page lives.
  const other = await openTab(educatrice);
  await other.isAt(`/journal/new-${id}`);
  assert.equal(await other.work.getByLabel('Note', { exact: true }).inputValue(), '');
  await other.page.close();
  await educatrice.page.close();
  // A colleague begins the same journal meanwhile.
  backend.databases.cpe.save('journal', { personne_id: id, date_journal: day(), note: 'Fièvre.', fait: 0 });
  // The first page is closed by now, so this tab may take over what it left.
  const again = await openTab(educatrice);
  await again.sees(/est revenu/);
  const note = again.work.getByLabel('Note', { exact: true });
  assert.equal(await note.inputValue(), 'Chute, bosse au front.');
  await again.tap('Enregistrer');
  await again.sees('Déjà inscrit');
  // The page behind the dialog has a button of the same name, hence the search within the dialog.
  await again.work.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await again.sees('Enregistrement effectué');
  // Neither text replaces the other: the colleague's note comes first, and the one that came back
  // follows on a new line.
  assert.equal(await note.inputValue(), 'Fièvre.\nChute, bosse au front.');
  await again.tap('Envoyer aux parents');
  await again.sees('Journal envoyé aux parents');
  await again.tap('Retour');
  await again.work.getByRole('button', { name: /Envoyé aux parents.*Clara/ }).waitFor();
});

test('a text for the TV screens outlives the end of the session, and a phone that closes the hidden page', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  await direction.open('Messages', 'TV');
  await direction.tap('Ajouter');
  await direction.fill('Texte du message', 'Fête vendredi');
  await endSessionAt(direction, '**/SaveChanges');
  // On this screen going back is what saves, so the session ends at this tap.
  await direction.tap('Retour');
  await direction.sees('Votre session a pris fin');
  await direction.sees('vous attend dans cet onglet');
  await direction.signIn('direction');
  await direction.sees(/est revenu/);
  const text = ({ page }: Person) => page.getByLabel('Texte du message', { exact: true });
  assert.equal(await text(direction).inputValue(), 'Fête vendredi');

  await direction.fill('Texte du message', 'Fête vendredi à 15 h');
  await direction.page.evaluate(hide);
  // The hidden page stores its text in its own time. Closing it before the entry is there would
  // lose the text.
  await direction.page.waitForFunction(() => localStorage.getItem('unsavedHidden'));
  const again = await openTab(direction);
  // As long as the first page lives, a new tab opens normally. It picks the text up on the reload
  // after that page has closed.
  await again.sees('Présence des enfants');
  await direction.page.close();
  await again.page.reload();
  await again.sees(/est revenu/);
  assert.equal(await text(again).inputValue(), 'Fête vendredi à 15 h');
  await again.tap('Retour');
  await until(() => !!cpe.one('source_detail', { message: 'Fête vendredi à 15 h' }));
  assert.ok(cpe.one('source_detail', { message: 'Fête vendredi à 15 h' }));
});

test('a TV text whose content is gone is shown once more, and what waited to be saved is saved after its page was closed', async () => {
  const { cpe } = backend.databases;
  const direction = await arrive({ width: 820, height: 1180 });
  const quick = { timeBeforeRetry: 200 };
  const settings = { http: quick, executeQuery: quick, saveChanges: quick };
  // The settings are replaced before the sign-in with a small `timeBeforeRetry` for each kind of
  // call, so that the test doesn't sit through long waits when it cuts the network.
  await direction.intercept('**/NetworkManager/getSettings', (route) => route.fulfill({ json: settings }));
  await direction.signIn('direction');
  await direction.open('Messages', 'TV');
  await direction.tap('Ajouter');
  await direction.fill('Texte du message', 'Soirée pyjama');
  await direction.page.evaluate(hide);
  await direction.page.waitForFunction(() => localStorage.getItem('unsavedHidden'));
  const next = await openTab(direction);
  await next.sees('Présence des enfants');
  await direction.page.close();
  // The newest row is the one that `Ajouter` has just made. Its links to the screens are removed
  // before the row they refer to.
  const { id } = cpe.all('source_detail').at(-1)!;
  cpe.remove('source_detail_screen', { source_detail_id: id });
  cpe.remove('source_detail', { id });
  await next.page.reload();
  // The text has no row left to go back to, so it is shown for her to copy or let go.
  await next.sees('Contenu supprimé entre-temps');
  await next.sees('Soirée pyjama');
  await next.tap('OK');

  // Opened while there is still a network, to take over later what `next` leaves behind.
  const last = await openTab(direction);
  await last.sees('Présence des enfants');
  await next.open('Anniversaires', 'TV');
  const screen = cpe.one('screen', { description: 'Entrée principale' })!;
  await next.sees('Entrée principale');
  // Kept in a variable because the page closes before the network returns. The cut holds for the
  // whole context, so `last` is offline too.
  const context = next.page.context();
  await context.setOffline(true);
  await next.tap(/anniversaires des enfants/);
  await next.tap('Enregistrer plus tard');
  await next.page.evaluate(hide);
  await next.page.waitForFunction(() => localStorage.getItem('unsavedHidden'));
  // Closed before the network is back, so this page can't send the change itself; it has to go out
  // from `last` after the reload.
  await next.page.close();
  await context.setOffline(false);
  await last.page.reload();
  await until(() => cpe.one('screen', { id: screen.id })!.anniversaire !== screen.anniversaire);
  assert.notEqual(cpe.one('screen', { id: screen.id })!.anniversaire, screen.anniversaire);
});

test('each tab opens again at its own screen, and a new one at the last of any', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.isAt('/enfants');
  const otherTab = await openTab(direction);
  await otherTab.isAt('/enfants');
  // From here the last screen of any tab is the allergies. The first tab must still come back to
  // its own, the list of children.
  await otherTab.open('Allergies');
  await otherTab.isAt('/allergies');
  await direction.page.reload();
  await direction.sees('Recherche avancée');
  await direction.isAt('/enfants');
});

test('another user in one tab is the user of every tab', async () => {
  const direction = await signIn('direction');
  const ecole = await openTab(direction, '/login');
  await ecole.sees('Une session est déjà ouverte');
  // Going on in spite of the warning ends the open session, which the first tab shows at once,
  // even before the other user has signed in.
  await ecole.tap('Se connecter');
  await direction.sees('Bienvenue');
  await ecole.signIn('ecole');
  // The first tab has done nothing itself: it follows the sign-in of the other tab.
  await direction.sees('École des Trois-Ruisseaux');
});

test('a phone that lost its connection says so and goes on when it is back', async () => {
  const educatrice = await arrive({ width: 390, height: 844, query: 'device=android' });
  await educatrice.sees('Bienvenue');
  await educatrice.connect(false);
  await educatrice.signIn('educatrice');
  await educatrice.sees('Le serveur est injoignable.');
  await educatrice.tap('OK');
  await educatrice.connect(true);
  // Nothing is typed again, so the form must have kept the name and password through the failed
  // attempt.
  await educatrice.tap('Se connecter');
  await educatrice.sees('Présence');
});
