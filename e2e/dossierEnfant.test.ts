/*
 * Works through the file of a child as the administration, an educator and a parent see it: the
 * form, the photo, the days and groups, signatures, contacts and the calendar. Most steps go
 * through the page, and the outcome is then read from the database, with until() where the save
 * may still be under way. Some tests write to the database themselves, to prepare a case or to
 * play the colleague who interferes. The tests share the same few children, Alice and Léa above
 * all, so what one test changes is what a later one finds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { weekdays } from '#domain/rules/cycle';
import { accountsOf } from '../server/accounts/accounts.ts';
import { day } from '../server/time.ts';
import { arrive, backend, signAsParent, signIn, until } from './app.ts';

const { cpe } = backend.databases;
/**
 * getDay() counts from 0 for Sunday, so weekdays has to begin with Sunday: on a Tuesday this takes
 * index 2.
 */
const today = weekdays[new Date().getDay()]!;

test('a new child goes from the list to her card on the attendance screen', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.tap('Ajouter');
  await direction.fill('Prénom', 'Zoé');
  await direction.fill('Nom', 'Bélanger-Roy');
  await direction.tap('Fréquentation');
  await direction.tap('Modifier les jours de la semaine 1');
  await direction.work.getByRole('dialog').getByLabel('Groupe').selectOption('Les Poussins');
  await direction.tap('OK');
  // Journeys run on weekends too.
  const row = direction.work.getByRole('group', { name: today, exact: true });
  await row.getByLabel('Code').selectOption('P');
  await direction.tap('Enregistrer');
  // Two different saves follow each other here: the first takes over the week, the second stores
  // the file. The wait between them keeps the second tap from coming too early.
  await direction.seesNo('OK');
  await direction.tap('Enregistrer');
  // Waits for the stored row, because the reads below assert with « ! » that the child and her
  // contract exist.
  await until(() => !!cpe.one('personne', { nom: 'Bélanger-Roy', statut: 208 }));
  const zoe = cpe.one('personne', { nom: 'Bélanger-Roy' })!;
  const contrat = cpe.one('contrat', { personne_id: zoe.id })!;
  // Nobody typed a starting date, so the contract has to begin today by itself.
  assert.equal(contrat.date_debut, day());
  await direction.tap('Retour');
  // Typed without capital or accent, and it still has to find Bélanger-Roy.
  await direction.fill('Rechercher', 'belanger');
  await direction.tap('Zoé Bélanger-Roy');
  await direction.sees('Zoé Bélanger-Roy', 'Les Poussins');
  await direction.open('Horaire', 'Enfant');
  await direction.sees('Bélanger-Roy Zoé', 'Les Poussins', /P/);

  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.sees('Zoé', 'Bélanger');
});

test('a photo of 24 megapixels, as phones take them, becomes that of a child', async () => {
  const { id } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  // A child may have no photo yet, which gives undefined; the test needs a value that differs from
  // the earlier one, not a first photo.
  const photo = () => cpe.one('documents', { personne_id: id, categorie_id: 1 })?.file;
  const before = photo();
  const direction = await signIn('direction');
  const { page } = direction;
  // The picture is drawn in the browser, so no large file has to be kept with the tests. 5712 ×
  // 4284 makes 24,470,208 pixels. What follows the comma of the data URL is the base64 part, which
  // is turned into the bytes of the upload below.
  const base64 = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 5712, height: 4284 });
    canvas.getContext('2d')!.fillRect(0, 0, 3000, 3000);
    return canvas.toDataURL('image/jpeg').split(',')[1]!;
  });
  await direction.goTo(`/enfant/${id}`);
  // Listens before the click, since the chooser opens during it.
  const chooser = page.waitForEvent('filechooser');
  await direction.work.getByRole('button', { name: /photo/i }).first().click();
  const file = { name: 'IMG_1.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(base64, 'base64') };
  await (await chooser).setFiles(file);
  await direction.sees(/Dimensions/);
  // More pixels than that make no picture on an iPhone before iOS 18.
  const shown = page.locator('image-cropper img').first();
  // natural sizes are those of the decoded picture, whatever its size on the screen. The limit of
  // 4096² is 16,777,216 pixels, fewer than the 24,470,208 that were sent, so the picture must have
  // been reduced before it got to the cropper.
  const size = await shown.evaluate((image: HTMLImageElement) => image.naturalWidth * image.naturalHeight);
  assert.ok(size <= 4096 ** 2, `${size} pixels`);
  await direction.tap('OK');
  await until(() => photo() !== before);
  assert.notEqual(photo(), before);
});

test('a parent reads her child’s file, and can’t change what isn’t hers', async () => {
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const { id: mf_id } = cpe.save('milieu_familial', { nom: 'Les Anciens', statut: 220 });
  // A contract that ended 800 days ago, in a group that Léa no longer attends; its name still has
  // to show in her file.
  const earlier = { date_debut: day(-900), date_fin: day(-800), periodicite: 1 };
  const contrat = cpe.save('contrat', { personne_id: lea.id, mf_id, ...earlier });
  cpe.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, lundi: 1 });
  const parent = await signIn('parent');
  await parent.goTo(`/enfant/${lea.id}`);
  await parent.sees('Informations générales');
  // isEditable() answers at once for a field that is there and doesn't wait for a later state, so
  // the heading is awaited first. The same goes for count() further down, which would also give 0
  // on a page that is still empty.
  assert.equal(await parent.work.getByLabel('Prénom').isEditable(), false);
  await parent.tap('Contacts');
  await parent.sees('Marc-André', 'Père');
  await parent.tap('Fréquentation');
  await parent.sees('Lun:', 'P');
  // That group is closed.
  await parent.sees('Les Anciens');
  cpe.remove('contrat', { id: contrat.id });
  assert.equal(await parent.work.getByRole('button', { name: /Ajouter|Modifier/ }).count(), 0);
  await parent.seesNo('HopHop');

  // A child of another family name. The parent types the address of that file herself and has to
  // land on her own list instead.
  const stranger = cpe.all('personne', { personne_type_id: -1 }).find(({ nom }) => nom !== 'Tremblay')!;
  await parent.goTo(`/enfant/${stranger.id}`);
  await parent.isAt('/enfants');
});

test('a week in two groups: each day says where the child is', async () => {
  const alice = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${alice.id}`);
  await direction.tap('Fréquentation');
  await direction.tap('Modifier les jours de la semaine 1');
  // The name must match exactly, because getByRole otherwise accepts a part of it.
  const mardi = direction.work.getByRole('group', { name: 'mardi', exact: true });
  await mardi.getByLabel('Code').selectOption('R');
  await mardi.getByLabel('Groupe').selectOption('Les Oursons');
  await direction.tap('Enregistrer');
  // This is the summary in the file after the dialog is closed; nothing has been stored until the
  // next Enregistrer.
  await direction.sees('Mar:', 'R', 'Les Oursons');
  await direction.tap('Enregistrer');
  const contrat = cpe.one('contrat', { personne_id: alice.id })!;
  const oursons = cpe.one('milieu_familial', { nom: 'Les Oursons' })!.id;
  const semaines = () => cpe.all('contrat_detail', { contrat_id: contrat.id });
  // A week in two groups is kept as two contrat_detail rows of one contract, so the count goes
  // from 1 to 2.
  await until(() => semaines().length === 2);
  const [usual, other] = semaines();
  // Tuesday moves from one row to the other: 0 in the usual one, 1 in the new one, which also
  // carries the kind of day and the group Les Oursons. The comparison relies on the older row
  // coming first.
  assert.deepEqual([usual!.mardi, other!.mardi, other!.mardi_type, other!.mf_id], [0, 1, 1, oursons]);
  await direction.tap('Retour');
  await direction.open('Horaire', 'Enfant');
  await direction.tap('Semaine suivante');
  // The cell must have the code directly followed by the group, as that day is spent elsewhere
  // than the others.
  await direction.sees('Kim Alice', 'Les Renards, Les Oursons', /R\s*Les Oursons/);

  // She changes group for good: her file and the papers name the new one.
  await direction.goTo(`/enfant/${alice.id}`);
  await direction.tap('Fréquentation');
  await direction.tap('Modifier les jours de la semaine 1');
  const dialog = direction.work.getByRole('dialog');
  // all() takes the fields that exist at that moment and waits for none, so the last day of the
  // week has to be drawn first.
  await dialog.getByText('Sam').waitFor();
  // Days without attendance may have a group field that is disabled, and selectOption would wait
  // on it until it timed out.
  for (const groupe of await dialog.getByLabel('Groupe').all())
    if (await groupe.isEnabled()) await groupe.selectOption('Les Oursons');
  await direction.tap('Enregistrer');
  // The dialog has an Enregistrer of its own; it has to be closed before the next tap can reach
  // the one of the file.
  await dialog.waitFor({ state: 'hidden' });
  await direction.tap('Enregistrer');
  // The group is also kept on the child herself, apart from the days of her contract, and has to
  // follow them once all have moved.
  const groupe = () => cpe.one('personne', { id: alice.id })!.mf_id;
  await until(() => groupe() === oursons);
  assert.equal(groupe(), oursons);
});

test('an authorisation is asked for in the file, signed by a parent, and shows her signature', async () => {
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${lea.id}`);
  await direction.tap('Signatures');
  await direction.tap('Nouveau');
  await direction.tap(/photos/);
  // The signing page opens in a window of its own, so the wait for it begins before the tap on the
  // parent's name.
  const page = direction.page.context().waitForEvent('page');
  await direction.tap(/Marc-André/);
  const signing = await page;
  await signAsParent(signing);
  await signing.close();
  // Back in her own window.
  await direction.work.getByRole('heading', { name: 'Signatures' }).click();
  await direction.sees(/^La liste des documents a été mise à jour/);
  await direction.tap('OK');
  // The row must hold today's date as well as the name, so an older authorisation for photos
  // doesn't pass for the new one.
  await direction.work
    .getByRole('row', { name: /photos/ })
    .filter({ hasText: day().slice(0, 10) })
    .waitFor();
});

test('a contact is taken out of the file of a child', async () => {
  const { id: personne_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  // Takes the last of Léa's contacts; its id is kept because the test ends when exactly that link
  // is gone.
  const { id, personne_liee_id } = cpe.all('personne_lien', { personne_id }).at(-1)!;
  const { prenom } = cpe.one('personne', { id: personne_liee_id })!;
  const allergie = cpe.all('allergie')[0]!;
  // The note is stored beforehand, so that after Annuler there is an earlier text that has to come
  // back in place of « Rien à signaler ».
  cpe.save('allergie_personne', { personne_id, allergie_id: allergie.id, note: 'EpiPen dans son sac' });
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${personne_id}`);
  // What was given up in a dialog goes along with no later save.
  await direction.tap('Médical');
  await direction.tap(allergie.description!);
  await direction.fill('Note', 'Rien à signaler');
  await direction.tap('Annuler');
  await direction.sees(allergie.description!, 'EpiPen dans son sac');
  await direction.tap('Contacts');
  await direction.tap(new RegExp(prenom!));
  await direction.tap('Supprimer');
  await direction.tap('Oui');
  // Oui is the last tap: the link disappears from the database without an Enregistrer.
  await until(() => !cpe.one('personne_lien', { id }));
  assert.equal(cpe.one('personne_lien', { id }), undefined);
});

test("an educator writes the address that a parent lacks in an open file; the one by which she comes in stays the administration's", async () => {
  const { id: personne_id } = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  cpe.save('personne', { id: personne_id, import_key: '4712-19' });
  const { personne_liee_id: id } = cpe.one('personne_lien', { personne_id })!;
  // Takes away the parent's address, so that she is one of those whom an educator may complete.
  const { nom, prenom } = cpe.save('personne', { id, usager: null });
  const educatrice = await signIn('educatrice');
  await educatrice.goTo(`/enfant/${personne_id}`);
  await educatrice.tap('Contacts');
  await educatrice.tap(`Ouvrir ${nom} ${prenom}`);
  const usager = 'parent.kim@demo.example';
  await educatrice.fill('Courriel', usager);
  await educatrice.tap('OK');
  await educatrice.tap('Enregistrer');
  await until(() => cpe.one('personne', { id })!.usager === usager);
  // The address now belongs to an active account, and so serves to sign in. The same field that
  // took the educator's text a moment ago has to refuse a change when it is opened again.
  accountsOf(backend.common).save(usager, { active: 1 });
  await educatrice.tap(`Ouvrir ${nom} ${prenom}`);
  await educatrice.sees(/seule l'administration peut la changer/);
});

test('a day in the calendar takes a code at once, and the history tells of it', async () => {
  const alice = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${alice.id}`);
  // The menus have a calendar too.
  await direction.sees('Historique');
  await direction.tap('Calendrier');
  await direction.tap('Mois suivant');
  // Next month always has a 20th. The space after the number and the ^ keep other buttons out
  // whose name merely contains 20.
  await direction.work.getByRole('button', { name: /^20 / }).click();
  await direction.tap(/Vacances/);
  // The day is stored by the tap on the code itself, with no Enregistrer after it.
  await until(() => cpe.all('horaire', { personne_id: alice.id, horairecode_id: 246 }).length > 0);
  await direction.tap('Historique');
  await direction.sees(/Modification au calendrier : Vacances le \d{4}-\d\d-20\./);
});

test('a calendar that was left open overnight goes on to the new day', async () => {
  const alice = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  // Arrives without signing in, because the clock has to be replaced first; the reload then starts
  // the app with that clock from its first line.
  const direction = await arrive();
  const { page } = direction;
  await page.clock.install();
  await page.reload();
  await direction.signIn('direction');
  await direction.sees('Présence');
  await direction.goTo(`/enfant/${alice.id}`);
  await direction.sees('Historique');
  await direction.tap('Calendrier');
  // Finds the cell that is marked as the current date and holds the right day of the month: of
  // 2027-07-12 the slice keeps 12.
  const today = (offset: number) =>
    direction.work.locator('[aria-current=date]', { hasText: day(offset).slice(8, 10) });
  await today(0).waitFor();
  // The server has the same night.
  await direction.intercept('**/*', async (route) => {
    const response = await route.fetch();
    // Leaves out the Date header. It would still give the real time, a day behind the page's
    // clock, and could tell the page that no night has passed.
    const { date: _, ...headers } = response.headers();
    await route.fulfill({ response, headers });
  });
  // Jumps a whole day at once. Timers that fell due meanwhile fire at most once, as on a computer
  // that wakes from sleep.
  await page.clock.fastForward('24:00:00');
  await today(1).waitFor();
});

test('a calendar that the server cannot give is no calendar of a child whom nobody expects', async () => {
  const alice = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const direction = await signIn('direction');
  const calls = '**/api/horaires/enfants?*';
  // Each call makes the yearly request fail from then on and gives back the function that ends it,
  // so the failure can be switched on a second time below.
  const fail = () => direction.intercept(calls, (route) => route.fulfill({ status: 500, json: 'Panne' }));
  const mend = await fail();
  await direction.goTo(`/enfant/${alice.id}`);
  await direction.sees('Historique');
  await direction.tap('Calendrier');
  await direction.sees("Ces informations n'ont pas pu être chargées.");
  mend();
  await direction.tap('Réessayer');
  // Searches within the year's own group, as the same four digits can stand elsewhere on the page.
  const thisYear = direction.work.getByRole('group', { name: 'Année' }).getByText(day().slice(0, 4));
  await thisYear.waitFor();
  await fail();
  await direction.tap('Année suivante');
  await direction.sees(/^Le calendrier de \d{4} n'a pas pu être chargé/);
  // After the failed step to the next year the calendar still stands at this year: the message
  // names the year that is missing, and what was loaded before remains.
  await thisYear.waitFor();
});

test('a contact whom a colleague has removed is named, and the rest of the file is saved', async () => {
  const alice = cpe.one('personne', { prenom: 'Alice', nom: 'Kim' })!;
  const lien = cpe.one('personne_lien', { personne_id: alice.id })!;
  const { nom, prenom } = cpe.one('personne', { id: lien.personne_liee_id })!;
  const direction = await signIn('direction');
  await direction.goTo(`/enfant/${alice.id}`);
  await direction.fill('Adresse', '12, rue Neuve');
  await direction.tap('Contacts');
  await direction.tap(`Ouvrir ${nom} ${prenom}`);
  await direction.work.getByRole('dialog').getByLabel('Type').selectOption('Tante');
  await direction.tap('OK');
  // Removes the link after she has changed it and before she saves, so her save contains a change
  // to a row that no longer exists.
  cpe.remove('personne_lien', { id: lien.id });
  await direction.tap('Enregistrer');
  await direction.sees(`Contact : ${nom} ${prenom}`);
  // The address was part of the same save as the lost contact, and must not be lost along with it.
  assert.equal(cpe.one('personne', { id: alice.id })!.adresse, '12, rue Neuve');
  await direction.tap('OK');
  await direction.seesNo(`${nom} ${prenom}`);
});
