import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { type Person, backend, openTab, signIn, until } from './app.ts';

const { bureau } = backend.databases;
const tablet = { width: 820, height: 1180, query: 'device=android' };
const [milieu] = bureau.all('milieu_familial', { statut: 208 });
const rsg = bureau.one('personne', { mf_id: milieu!.id, personne_type_id: 2 })!;
const reports = () => bureau.all('rapport_visite_resultat', { mf_id: milieu!.id });
const letters = () => backend.outbox.all('email').filter(({ recipient }) => recipient === rsg.usager);

/** A line across each pad. */
async function drawSignatures({ page, work }: Person): Promise<void> {
  // Just after a dialog has opened, it takes no touch.
  await work.locator('html:not(.dialog-moving) canvas').first().waitFor();
  for (const pad of await work.locator('canvas').all()) {
    const { x, y, width, height } = (await pad.boundingBox())!;
    await page.mouse.move(x + width * 0.3, y + height * 0.4);
    await page.mouse.down();
    await page.mouse.move(x + width * 0.6, y + height * 0.6, { steps: 4 });
    await page.mouse.up();
  }
}

/** On her tablet, before a question of a report that nobody has signed. */
async function atQuestion() {
  const agente = await signIn('bureau', tablet);
  const rapport = bureau.all('rapport_visite_resultat', {}).find(({ signature }) => !signature)!;
  const { id, categorie_description, detail_code, detail_description } = bureau.one(
    'rapport_visite_resultat_detail',
    { rapport_visite_resultat_id: rapport.id, detail_type: 0 },
  )!;
  const answer = () => bureau.one('rapport_visite_resultat_detail', { id })!.text_value;
  await agente.goTo(`/rapport_visite_detail/${rapport.id}`);
  await agente.tap(categorie_description!);
  const label = `${detail_code} ${detail_description}`;
  return { agente, id, label, description: detail_description!, answer };
}

bureau.save('personne', { id: rsg.id, aec: 1 });

test('a visit without a network: the tablet is switched off in between, and the provider gets her PDF in the evening', async () => {
  const agente = await signIn('bureau', tablet);
  // Until the first screen is there, the start may open another one over this one.
  await agente.sees('Accueil');
  const before = reports().map(({ id }) => id);
  await agente.goTo('/download_locally');
  await agente.tap('Suivant');
  await agente.tap(milieu!.nom!);
  await agente.tap('Mode hors-connexion');
  await agente.seesNo('Mode hors-connexion');
  // Also while there still is a network, the device keeps nothing that is ticked in a provider's file.
  const connected = agente.page.waitForResponse('**/ping*');
  await agente.goTo(`/rsg/${rsg.id}`);
  await connected;
  await agente.sees('AEC');
  assert.equal(await agente.work.getByRole('checkbox').count(), 0);
  await agente.connect(false);

  // The provider's photo is kept at once: nobody is asked about it, and the file is whole when the tablet starts again.
  const photo = () => bureau.one('documents', { personne_id: rsg.id, categorie_id: 1 })!.file;
  const photoBefore = photo();
  await agente.goTo(`/rsg/${rsg.id}`);
  await agente.tap('Modifier la photo');
  const chooser = agente.page.waitForEvent('filechooser');
  await agente.tap('Photothèque');
  await (await chooser).setFiles(join(import.meta.dirname, '../docs/presence.png'));
  await agente.tap('OK');
  await agente.sees('Enregistré sur cet appareil');
  await agente.tap('Retour');
  await agente.isAt('/rsgs');
  await agente.goTo(`/rsg/${rsg.id}`);
  await agente.page.reload();
  await agente.sees(milieu!.adresse!);

  await agente.goTo('/rapport_visite');
  await agente.tap('Ajouter');
  await agente.tap('Visite de conformité');
  await agente.work.getByRole('dialog').getByText(milieu!.nom!).click();
  await agente.tap('Ajouter');
  await agente.fill("1.1 Nombre d'enfants présents", '5');
  // Left empty, the field has its number back.
  await agente.fill("1.1 Nombre d'enfants présents", '');
  await agente.isAccessible();
  await agente.tap('Conclusion');
  await agente.work.getByLabel('5.1 Points forts').pressSequentially('Beau coin lecture');
  await agente.page.reload();

  await agente.sees('Présences et registres');
  assert.equal(await agente.work.getByLabel("1.1 Nombre d'enfants présents").inputValue(), '5');
  await agente.tap('Compléter');
  await agente.sees('Beau coin lecture');
  await agente.tap('Signer');
  await drawSignatures(agente);
  await agente.page.reload();
  // What was drawn is still there, and waits for its acceptance.
  await agente.tap('Signer');
  await agente.work.locator('html:not(.dialog-moving) canvas').first().waitFor();
  await agente.tap('Signer');
  await agente.page.reload();
  await agente.tap('Envoyer');
  await agente.sees(/Impossible d'effectuer l'envoi du courriel en mode hors-connexion/);
  await agente.tap('Fermer');
  assert.equal(reports().length, before.length);

  await agente.connect(true);
  await agente.goTo('/rapport_visite');
  await agente.tap('Mode hors-connexion');
  await agente.tap('Connexion');
  await agente.sees(/Des modifications ont été effectuées localement/);
  await agente.tap('Mettre à jour');
  await agente.sees(/Le rapport PDF n'a pas été généré pour 1 rapport/);
  await agente.tap('Oui');
  await until(() => letters().length > 0);
  const rapport = reports().find(({ id }) => !before.includes(id))!;
  assert.match(rapport.signature!, /^data:image\/png/);
  assert.ok(rapport.document_id);
  assert.notEqual(photo(), photoBefore);
  const answers = bureau.all('rapport_visite_resultat_detail', { rapport_visite_resultat_id: rapport.id });
  assert.equal(answers.find(({ detail_code }) => detail_code === '5.1')!.text_value, 'Beau coin lecture');
});

test('a visit that a colleague has begun ends without a network: its PDF is asked of who has completed it', async () => {
  const home = bureau.all('milieu_familial', { statut: 208 })[1]!;
  const colleague = bureau.one('personne', { personne_type_id: 3, statut: 208, nom: 'Desrosiers' })!;
  const modele = bureau.one('rapport_visite', { description: 'Visite de conformité' })!;
  const rapport = { id: 'commence', rapport_visite_id: modele.id, rapport_description: modele.description };
  bureau.save('rapport_visite_resultat', { ...rapport, mf_id: home.id, personne_id: colleague.id });
  const agente = await signIn('bureau', tablet);
  await agente.sees('Accueil');
  await agente.goTo('/download_locally');
  await agente.tap('Suivant');
  await agente.tap(home.nom!);
  await agente.tap('Mode hors-connexion');
  await agente.seesNo('Mode hors-connexion');
  await agente.connect(false);
  await agente.goTo('/rapport_visite_sommaire/commence');
  await agente.tap('Compléter sans signature');
  await agente.tap('Fermer');

  await agente.connect(true);
  await agente.goTo('/rapport_visite');
  await agente.tap('Mode hors-connexion');
  await agente.tap('Connexion');
  await agente.tap('Mettre à jour');
  await agente.sees(/Le rapport PDF n'a pas été généré pour 1 rapport/);
  await agente.tap('Oui');
  const pdf = () => bureau.one('rapport_visite_resultat', { id: 'commence' })!.document_id;
  await until(() => !!pdf());
  assert.ok(pdf());
});

test('a colleague changes an answer while the report is signed without a network: it holds as both have signed it, and she is told', async () => {
  const home = bureau.all('milieu_familial', { statut: 208 })[2]!;
  const [agente, collegue] = await Promise.all([signIn('bureau', tablet), signIn('bureau')]);
  await agente.sees('Accueil');
  await agente.goTo('/rapport_visite');
  await agente.tap('Ajouter');
  await agente.tap('Visite de conformité');
  await agente.work.getByRole('dialog').getByText(home.nom!).click();
  await agente.tap('Ajouter');
  const [nombre, points] = ["1.1 Nombre d'enfants présents", '5.1 Points forts'];
  await agente.fill(nombre, '5');
  await agente.tap('Compléter');
  await agente.sees('Signer');
  const { id } = bureau.all('rapport_visite_resultat', { mf_id: home.id }).at(-1)!;
  await agente.goTo('/download_locally');
  await agente.tap('Suivant');
  await agente.tap(home.nom!);
  await agente.tap('Mode hors-connexion');
  await agente.seesNo('Mode hors-connexion');
  await agente.connect(false);

  await collegue.goTo(`/rapport_visite_detail/${id}`);
  await collegue.fill(nombre, '6');
  await collegue.tap('Conclusion');
  await collegue.fill(points, 'Vu au bureau');
  const answer = (detail_code: string) =>
    bureau.one('rapport_visite_resultat_detail', { rapport_visite_resultat_id: id, detail_code })!.text_value;
  await until(() => answer('5.1') === 'Vu au bureau');

  await agente.goTo(`/rapport_visite_sommaire/${id}`);
  await agente.tap('Signer');
  await drawSignatures(agente);
  await agente.work.getByRole('dialog').getByRole('button', { name: 'Signer' }).click();
  await agente.tap('Fermer');
  await agente.connect(true);
  await agente.goTo('/rapport_visite');
  await agente.tap('Mode hors-connexion');
  await agente.tap('Connexion');
  await agente.tap('Mettre à jour');
  await agente.sees(/Le rapport PDF n'a pas été généré pour 1 rapport/);
  assert.deepEqual([answer('1.1'), answer('5.1')], ['5', '']);
  const told = backend.outbox.all('email').filter(({ recipient }) => recipient === 'bureau@demo.example');
  assert.match(JSON.stringify(told.at(-1)), /présents : 6.*Points forts : Vu au bureau/);
  await agente.tap('Oui');
  await until(() => !!bureau.one('rapport_visite_resultat', { id })!.document_id);
});

test('the network drops during a visit: the report is completed and signed, and the office has it once the network is back', async () => {
  const agente = await signIn('bureau', tablet);
  await agente.sees('Accueil');
  const { id } = bureau.all('rapport_visite_resultat', {}).find(({ signature }) => !signature)!;
  const rapport = () => bureau.one('rapport_visite_resultat', { id })!;
  const question = bureau.one('rapport_visite_resultat_detail', {
    rapport_visite_resultat_id: id,
    detail_type: 0,
  })!;
  await agente.goTo('/rapport_visite');
  await agente.sees('Dernier rapport');
  await agente.goTo(`/rapport_visite_detail/${id}`);
  await agente.sees(question.categorie_description!);
  await agente.connect(false);
  // She looks something up, and comes back to the report.
  await agente.goTo('/rapport_visite');
  await agente.sees('Dernier rapport');
  await agente.goTo(`/rapport_visite_detail/${id}`);
  await agente.tap(bureau.one('milieu_familial', { id: rapport().mf_id })!.nom!);
  await agente.sees(/demande une connexion à Internet/);
  await agente.tap('OK');
  await agente.tap(question.categorie_description!);
  await agente.fill(`${question.detail_code} ${question.detail_description}`, 'Accueil chaleureux');
  await agente.tap('Compléter');
  await agente.sees('Accueil chaleureux');
  await agente.tap('Signer');
  await drawSignatures(agente);
  await agente.work.getByRole('dialog').getByRole('button', { name: 'Signer' }).click();
  await agente.sees(/Le rapport est gardé sur cet appareil/);
  await agente.tap('Fermer');
  assert.equal(rapport().signature, null);

  await agente.connect(true);
  await until(() => !!rapport().signature);
  assert.match(rapport().signature!, /^data:image\/png/);
  const { text_value } = bureau.one('rapport_visite_resultat_detail', { id: question.id })!;
  assert.equal(text_value, 'Accueil chaleureux');
  const sent = backend.outbox.all('email').length;
  await agente.tap('Envoyer');
  await agente.tap('Enregistrer sans envoyer');
  await until(() => !!rapport().document_id);
  assert.ok(rapport().document_id);
  assert.equal(backend.outbox.all('email').length, sent);
});

test('a visit begins where there is no network, on a tablet that was not made ready for it: the office has it later', async () => {
  const agente = await signIn('bureau', tablet);
  await agente.sees('Accueil');
  const before = reports().map(({ id }) => id);
  await agente.goTo('/rapport_visite');
  await agente.sees('Dernier rapport');
  await agente.connect(false);
  await agente.tap('Ajouter');
  await agente.tap('Soutien pédagogique');
  await agente.work.getByRole('dialog').getByText(milieu!.nom!).click();
  await agente.tap('Ajouter');
  // Its choices are the office's own: they came with the list of reports.
  const question = agente.work.getByLabel(/1\.1 Qualité/);
  await question.selectOption('À soutenir');
  await agente.tap('Compléter');
  await agente.sees('À soutenir');
  // The next home can follow.
  await agente.goTo('/rapport_visite');
  await agente.sees('Dernier rapport');

  await agente.connect(true);
  const arrived = () => reports().find(({ id }) => !before.includes(id));
  const answers = () =>
    bureau.all('rapport_visite_resultat_detail', { rapport_visite_resultat_id: arrived()?.id ?? '' });
  await until(() => answers().some(({ text_value }) => text_value === 'À soutenir'));
  assert.deepEqual(
    answers().flatMap(({ detail_code, text_value }) => (text_value ? [[detail_code, text_value]] : [])),
    [['1.1', 'À soutenir']],
  );
});

test('an answer typed just before the tablet goes off reaches the office without its report being opened again', async () => {
  const { agente, label, answer } = await atQuestion();
  await agente.fill(label, 'Cour bien rangée');
  // The next start shows the list of reports.
  await agente.page.evaluate(() => localStorage.setItem('lastroute', '/rapport_visite'));
  await agente.page.close();
  await openTab(agente, '/?device=android');
  await until(() => answer() === 'Cour bien rangée');
  assert.equal(answer(), 'Cour bien rangée');
});

test('an answer typed just before the tablet goes off meets that of a colleague: both stay', async () => {
  const { agente, id, label, description, answer } = await atQuestion();
  await agente.connect(false);
  await agente.fill(label, 'Clôture réparée');
  bureau.save('rapport_visite_resultat_detail', { id, text_value: 'Cour à revoir' });
  await agente.page.reload();
  await agente.page.waitForFunction(() => 'device' in window);
  await agente.connect(true);
  await agente.sees('Modifié entre-temps');
  await agente.sees(description);
  await agente.tap('Enregistrer');
  await until(() => answer() !== 'Cour à revoir');
  assert.equal(answer(), 'Cour à revoir\nClôture réparée');
});

test('two agents visit one provider: what one has had signed no longer changes under the hands of the other', async () => {
  const [agente, collegue] = await Promise.all([signIn('bureau'), signIn('bureau', tablet)]);
  await agente.sees('Accueil');
  await agente.goTo('/rapport_visite');
  await agente.tap('Ajouter');
  await agente.tap('Visite de conformité');
  await agente.work.getByRole('dialog').getByText(milieu!.nom!).click();
  await agente.tap('Ajouter');
  await agente.sees('Présences et registres');
  const path = await agente.work.locator('body').evaluate(() => location.hash.slice(2));
  await collegue.goTo(path);
  await collegue.tap('Conclusion');
  await collegue.sees('5.1 Points forts');

  // What nobody understands in another category is not signed as if it were empty.
  await agente.tap('Sécurité des lieux');
  await agente.fill("2.2 Dernier exercice d'évacuation", 'mars 2026');
  await agente.tap('Conclusion');
  await agente.sees('5.1 Points forts');
  await agente.tap('Compléter');
  await agente.sees("2.2 Dernier exercice d'évacuation", 'mars 2026');
  await agente.tap('Fermer');
  await agente.tap('Sécurité des lieux');
  await agente.fill("2.2 Dernier exercice d'évacuation", '2026-03-05');
  await agente.tap('Compléter');
  await agente.sees('2026-03-05');
  await agente.tap('Signer');
  await agente.tap('Signer');
  await agente.sees(/Personne n'a signé/);
  await agente.tap('OK');
  // The provider signs what she has read, and not what is written beside her meanwhile.
  const correctifs = '5.2 Correctifs demandés et échéances';
  await collegue.fill(correctifs, 'Réparer la clôture');
  await until(() => !!bureau.one('rapport_visite_resultat_detail', { text_value: 'Réparer la clôture' }));
  await drawSignatures(agente);
  await agente.tap('Signer');
  await agente.sees(/Relisez-les/);
  await agente.tap('OK');
  await agente.sees('Réparer la clôture');
  await agente.tap('Signer');
  await drawSignatures(agente);
  // On a slow line she is told to wait, and goes on by herself once the report has arrived.
  const hasRead = Promise.withResolvers<void>();
  await agente.page.route('**/SaveChanges', (save) => hasRead.promise.then(() => save.continue()));
  await agente.tap('Signer');
  await agente.sees(/Le rapport est gardé sur cet appareil/);
  hasRead.resolve();
  await agente.tap('Enregistrer sans envoyer');
  await agente.sees('Envoyer');

  await collegue.fill('5.1 Points forts', 'Trop tard');
  await collegue.sees(/Ce rapport est signé et ne change plus.*«\sTrop tard\s»/);
  await collegue.tap('Fermer');
  await collegue.isAt(path.replace('detail', 'sommaire'));
  await collegue.sees('Envoyer');
  await collegue.seesNo('Trop tard');
});

test('a question that is added to a template stands in the next report, not in the one that is open', async () => {
  const [inspectrice, direction] = await Promise.all([signIn('direction'), signIn('direction')]);
  await inspectrice.sees('Inspections');
  const commencer = async () => {
    await inspectrice.goTo('/inspections');
    await inspectrice.tap('Ajouter');
    await inspectrice.tap('Inspection des lieux');
    await inspectrice.tap('Installation des Érables');
    await inspectrice.tap('Ajouter');
    await inspectrice.sees('Clôture et barrières en bon état');
  };
  await commencer();

  await direction.goTo('/inspectionParametres');
  await direction.tap('Inspection des lieux');
  await direction.tap('Ajouter');
  await direction.fill('Question *', 'Le portail est verrouillé');
  await direction.tap('Enregistrer');
  await direction.sees('Le portail est verrouillé');

  await inspectrice.tap('Conforme');
  await inspectrice.tap('Compléter');
  await inspectrice.sees(/^Conforme$/);
  await inspectrice.seesNo('Le portail est verrouillé');
  await commencer();
  await inspectrice.sees('Le portail est verrouillé');
});

test('the inspections of an installation that was archived are still found, under its name', async () => {
  const { cpe } = backend.databases;
  const { id, nom } = cpe.one('installation', { nom: 'Installation de la Rivière' })!;
  cpe.save('installation', { id, statut: 220 });
  const inspectrice = await signIn('direction');
  await inspectrice.sees('Inspections');
  await inspectrice.goTo('/inspections');
  await inspectrice.tap(nom!);
  await inspectrice.sees(nom!);
  await inspectrice.work.getByText('Inspection des lieux').first().click();
  await inspectrice.sees('Envoyer');
  await inspectrice.sees(nom!);
  // Nobody begins another one there.
  await inspectrice.goTo('/inspections');
  await inspectrice.tap('Ajouter');
  await inspectrice.tap('Inspection des lieux');
  await inspectrice.work.getByRole('dialog').getByText('Installation des Érables').waitFor();
  assert.equal(await inspectrice.work.getByRole('dialog').getByText(nom!).count(), 0);
  cpe.save('installation', { id, statut: 208 });
});

test('a visit is planned for a home daycare, and stands on the calendar with the telephone of who runs it now', async () => {
  const before = { nom: 'Zola', telephone1: '4185550999', personne_type_id: 2, statut: 209 };
  const { id } = bureau.save('personne', { ...before, mf_id: milieu!.id });
  const agente = await signIn('bureau');
  await agente.goTo('/visite');
  await agente.sees('Agenda');
  await agente.isAccessible();
  await agente.tap('Ajouter');
  await agente.work.getByLabel('RSG', { exact: true }).selectOption(milieu!.nom!);
  await agente.fill('Note', 'Apporter le guide');
  await agente.tap('Toute la journée');
  await agente.fill('Début *', '9:00');
  await agente.fill('Fin', '8:00');
  await agente.sees('La fin doit suivre le début.');
  await agente.fill('Fin', '10:30');
  await agente.tap('OK');
  await agente.sees('Apporter le guide', rsg.telephone1!.slice(-4));
  bureau.remove('personne', { id });
  const { mf_id, debut, fin } = bureau.one('visitemf', { note: 'Apporter le guide' })!;
  assert.deepEqual([mf_id, debut!.slice(11), fin!.slice(11)], [milieu!.id, '09:00:00', '10:30:00']);
});

test('a provider who has ended her activity keeps her reports and her file, and nobody begins another visit', async () => {
  const closed = bureau.all('milieu_familial', { statut: 208 }).at(-1)!;
  const her = bureau.one('personne', { mf_id: closed.id, personne_type_id: 2 })!;
  bureau.save('milieu_familial', { id: closed.id, statut: 209 });
  bureau.save('personne', { id: her.id, statut: 209 });
  const author = { nom: 'Laberge', prenom: 'Agathe', personne_type_id: 3, statut: -1 };
  const { id: personne_id } = bureau.save('personne', author);
  const signed = { signature: '{NO_SIGNATURE}', archived: 0 };
  bureau.save('rapport_visite_resultat', { id: 'ancien', mf_id: closed.id, personne_id, ...signed });
  const agente = await signIn('bureau');
  await agente.goTo('/rapport_visite');
  // Its author can't come back to a connection any more.
  await agente.sees(/Le rapport PDF n'a pas été généré pour 1 rapport/);
  await agente.tap('Oui');
  const pdf = () => bureau.one('rapport_visite_resultat', { id: 'ancien' })!.document_id;
  await until(() => !!pdf());
  assert.ok(pdf());
  await agente.sees('Rapports');
  await agente.tap('Ajouter');
  await agente.tap('Visite de conformité');
  await agente.sees(milieu!.nom!);
  assert.equal(await agente.work.getByRole('dialog').getByText(closed.nom!).count(), 0);
  await agente.tap('Annuler');
  await agente.tap(closed.nom!);
  await agente.sees('Archives');
  // Her account was deleted; what she wrote is still hers.
  await agente.sees('Laberge Agathe');
  await agente.tap(closed.nom!);
  await agente.sees('Inactif');
  await agente.sees(closed.adresse!);
});
