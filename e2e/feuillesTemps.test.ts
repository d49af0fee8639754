import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { plusDays } from '#domain/rules/cycle';
import { periodePaie } from '#domain/rules/periodePaie';
import { submit } from '../server/feuillesTemps/remise.ts';
import { at, day } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const db = backend.databases.cpe;
const { id: personne_id } = db.one('personne', { usager: 'educatrice@demo.example' })!;
const periode = (after: number) => periodePaie(db.one('liste_rappel_param', {}), plusDays(new Date(), after));
const rowsOf = ({ start, end }: { start: Date; end: Date }, type_ft: number) =>
  db
    .all('presence_ft', { personne_id, type_ft })
    .filter(({ start_time }) => start_time! >= day(0, start) && start_time! <= day(0, end));

test('whoever submits hours without ticking them is told that none has left', async () => {
  const { start, end } = periode(42);
  const date = day(0, start);
  const { id: _, ...known } = db.all('presence_ft', { personne_id, type_ft: 1 })[0]!;
  const hours = { start_time: date, debut: at(date, '08:00'), fin: at(date, '12:00') };
  db.save('presence_ft', { ...known, ...hours, statut: 1, approuve_employe: false, export: null });
  const educatrice = await signIn('educatrice', { width: 390, height: 844 });
  await educatrice.sees('Présence');
  await educatrice.goTo('/gestiontemps');
  for (let i = 0; i < 3; i++) await educatrice.tap('Période suivante');
  await educatrice.tap('Soumettre');
  await educatrice.sees(/^Total de la période/);
  await educatrice.tap('Soumettre');
  await educatrice.sees(/Rien de nouveau n'est coché/);
  await educatrice.tap('OK');
  await educatrice.tap('Tous');
  await educatrice.tap('Soumettre');
  const isSubmitted = () => rowsOf({ start, end }, 1).every((row) => row.approuve_employe);
  await until(isSubmitted);
  assert.ok(isSubmitted());
});

test('one pay period, from the copied schedule to payroll; a bank that is too full holds it up', async () => {
  const { start, end } = periode(14);
  const travail = db.one('horairecode', { code: 'TR' })!.id;
  const { id: banque_id } = db.save('banque', { description: 'Heures de projet', minimum: 0, maximum: 10 });
  db.save('banque_calcul', { banque_id, horairecode_id: travail, type: 1 });
  db.save('educatrice_banque', { banque_id, personne_id, date_solde: day(0, start), solde: 0 });

  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.goTo(`/ft/${day(0, start).slice(0, 10)}`);
  await educatrice.tap("Copier l'horaire");
  await educatrice.tap('OK');
  await educatrice.sees('En cours');
  await educatrice.isAccessible();
  const copied = rowsOf({ start, end }, 1).length;
  assert.ok(copied > 0);

  await educatrice.tap('Valider');
  await educatrice.tap('Soumettre');
  await educatrice.sees(/Le solde de la banque suivante est invalide: Heures de projet/);
  await educatrice.tap('OK');

  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/gestiontemps');
  await direction.tap('Période suivante');
  await direction.tap('Feuilles de temps');
  await direction.tap('Banques');
  await direction.tap('Heures de projet');
  await direction.isAccessible();
  await direction.tap('Modifier la banque');
  await direction.fill('Maximum *', '200');
  await direction.tap('Enregistrer');
  await direction.sees('200 h');

  await educatrice.page.reload();
  await educatrice.tap('Valider');
  await educatrice.tap('Soumettre');
  await educatrice.sees('Attention: La feuille de temps porte sur des jours futurs.');
  // What she has not seen is not submitted: she could change nothing of it any more.
  db.save('presence_ft', { id: rowsOf({ start, end }, 1)[0]!.id, pause_non_remu: 1 });
  await educatrice.tap('Soumettre');
  await educatrice.sees(/puis soumettez de nouveau/);
  await educatrice.tap('OK');
  await educatrice.tap('Soumettre');
  await educatrice.sees('Attention: La feuille de temps porte sur des jours futurs.');
  await educatrice.tap('Soumettre');
  await educatrice.sees('Soumise');

  await direction.tap('Banques');
  await direction.tap('Feuilles de temps');
  await direction.tap(/^Heures de Lavoie Audrey/);
  await direction.tap('Approuver tout');
  await direction.tap('Enregistrer');
  await direction.sees('Lavoie Audrey', 'Approuvée');
  assert.deepEqual([rowsOf({ start, end }, 0).length, rowsOf({ start, end }, 1).length], [copied, copied]);

  await direction.tap(/^Approuvées/);
  await direction.tap('Exportation');
  await direction.tap('Exporter');
  await until(() => rowsOf({ start, end }, 0).every((row) => row.export === 2));
  assert.ok(rowsOf({ start, end }, 0).every((row) => row.export === 2));
  await direction.sees('Traitement effectué.');
  await direction.tap('OK');
  await direction.tap('Feuilles de temps exportées');
  await direction.sees('Lavoie Audrey', 'Approuvée (Exportée)');
});

test('a balance that was entered for the wrong employee is deleted with its dialog', async () => {
  const soldes = () => db.all('educatrice_banque', { personne_id }).length;
  const before = soldes();
  const { id: banque_id } = db.save('banque', { description: 'Heures de trop', minimum: 0, maximum: 10 });
  db.save('educatrice_banque', { banque_id, personne_id, date_solde: day(), solde: 60 });
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/gestiontemps');
  await direction.tap('Feuilles de temps');
  await direction.tap('Banques');
  await direction.tap('Heures de trop');
  await direction.tap(/^Modifier le solde/);
  await direction.tap('Supprimer');
  await direction.sees(/Voulez-vous vraiment supprimer le solde du .* \(Heures de trop\)/);
  await direction.tap('Supprimer');
  await until(() => soldes() === before);
  assert.equal(soldes(), before);
});

test('a submitted timesheet refuses changes, also those that were begun before', async () => {
  const { start, end } = periode(28);
  const educatrice = await signIn('educatrice');
  await educatrice.sees('Présence');
  await educatrice.goTo('/gestiontemps');
  await educatrice.tap('Période suivante');
  await educatrice.tap('Période suivante');
  await educatrice.sees(`${day(0, start).slice(0, 10)} au ${day(0, end).slice(0, 10)}`);
  await until(() => rowsOf({ start, end }, 1).length > 0);
  const [first] = rowsOf({ start, end }, 1);
  const date = new Date(first!.start_time!);
  const written = date.toLocaleDateString('fr-CA', { weekday: 'short', day: '2-digit' });
  await educatrice.tap(new RegExp(`^Feuille de temps, ${written}`));
  await educatrice.fill('Notes', 'Réunion');
  // Meanwhile the manager has it submitted.
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/gestiontemps');
  await direction.tap('Période suivante');
  await direction.tap('Période suivante');
  await direction.tap(/^Heures de Lavoie Audrey/);
  await direction.tap("Copier la feuille de temps de l'employé");
  await direction.tap('Fermer');
  await direction.sees('Lavoie Audrey', 'À approuver');
  await direction.isAccessible();
  await educatrice.isAccessible();

  await educatrice.tap('Enregistrer');
  await educatrice.sees('Modifié entre-temps');
  await educatrice.tap(/^Garder ma version/);
  await educatrice.tap('Enregistrer');
  await educatrice.sees(/a modifié cette feuille de temps/);
  await educatrice.tap('OK');
  await educatrice.tap('Enregistrer');
  await educatrice.sees(/La feuille de temps a été soumise/);
  assert.ok(rowsOf({ start, end }, 1).every((row) => row.note_employe !== 'Réunion'));
});

test('two managers write a note at the same hours of a timesheet: the second sees that of the first, and both stay', async () => {
  const { start, end } = periode(-14);
  submit(db, { personneId: personne_id!, start: day(0, start), end: day(0, end) });
  const [one, two] = [await signIn('direction'), await signIn('direction')];
  for (const manager of [one, two]) {
    await manager.sees('Présence');
    await manager.goTo('/gestiontemps');
    await manager.tap('Période précédente');
    await manager.tap(/^Heures de Lavoie Audrey/);
    await manager.tap('Désapprouver tout');
  }
  await one.isAccessible();
  const before = rowsOf({ start, end }, 0);
  const noteOf = () =>
    rowsOf({ start, end }, 0)
      .map(({ note_cpe }) => note_cpe)
      .filter(Boolean);
  const note = async (manager: typeof one, text: string) => {
    await manager.tap('Notes');
    await manager.fill('Notes', text);
    await manager.tap('Enregistrer');
    await manager.tap('Enregistrer');
  };
  await note(one, 'Vérifié');
  await until(() => noteOf().length > 0);
  await note(two, 'À revoir');
  await two.sees('Modifié entre-temps');
  assert.deepEqual(noteOf(), ['Vérifié']);
  await two.tap('Enregistrer');
  await until(() => noteOf().some((text) => text !== 'Vérifié'));
  assert.deepEqual([rowsOf({ start, end }, 0).length, noteOf()], [before.length, ['Vérifié\nÀ revoir']]);
});

test('a report names those whom the filter has left; one that could not be made is not taken for one that is there', async () => {
  const direction = await signIn('direction');
  await direction.sees('Accueil');
  const asked: string[] = [];
  await direction.page.route(/rapport.*DateDebut/i, (route) => {
    asked.push(decodeURIComponent(route.request().url()));
    return route.fulfill({ status: 500, json: 'Panne' });
  });
  await direction.goTo('/gestiontemps');
  await direction.tap('Période précédente');
  await direction.tap(/^Approuvées/);
  await direction.work.getByRole('checkbox').first().check();
  await direction.tap('Imprimer');
  await direction.tap('Télécharger');
  await direction.sees("Le rapport n'a pas pu être téléchargé.");
  assert.match(asked[0]!, /"EmployeId":\["(?!all)/);
});

test('an employee notes the hours of a day from far away, and moves them to another code', async () => {
  const { start, end } = periode(56);
  // Lines belong to no period: earlier journeys leave theirs.
  db.remove('presence_ft_ligne', { personne_id });
  const list = { personne_id, role_id: droit.employes };
  db.save('role_personne', list);
  const phone = { width: 390, height: 844, timezoneId: 'Asia/Shanghai' };
  const educatrice = await signIn('educatrice', phone);
  await educatrice.sees(/Le fuseau horaire de votre appareil ne correspond pas/);
  await educatrice.tap('OK');
  // She comes from a list of all installations, where nobody works.
  await educatrice.goTo('/employes');
  await educatrice.tap(/^Changer/);
  await educatrice.tap('Toutes les installations');
  db.remove('role_personne', list);
  await educatrice.goTo(`/ft/${day(0, start).slice(0, 10)}`);
  // Her first line is there, with the code of most days.
  await educatrice.tap(/^mar\. .* : 0h00/);
  await educatrice.tap('Autre');
  await educatrice.fill('Fin', '8:00');
  await educatrice.fill('Début', '12:00');
  await educatrice.tap('Enregistrer');
  await educatrice.sees('Une ou plusieurs erreurs sont présentes.');
  await educatrice.tap('OK');
  await educatrice.fill('Fin', '15:30');
  await educatrice.isAccessible();
  await educatrice.tap('Enregistrer');
  await educatrice.sees('Travail', '3h30');

  await educatrice.tap('Transférer');
  await educatrice.work.getByLabel('Code', { exact: true }).selectOption('Maladie');
  await educatrice.tap('Transférer');
  await educatrice.tap('Oui');
  await educatrice.sees('Maladie', '3h30');
  const rows = () =>
    rowsOf({ start, end }, 1).map(({ horairecode_id, debut, fin }) => [
      db.one('horairecode', { id: horairecode_id })!.code,
      debut!.slice(11, 16),
      fin!.slice(11, 16),
    ]);
  await until(() => rows()[0]?.[0] === 'MA');
  assert.deepEqual(rows(), [['MA', '12:00', '15:30']]);
  await educatrice.tap(/^mar\. .* : 3h30/);
  await educatrice.tap('Supprimer les heures');
  await educatrice.tap('Enregistrer');
  await until(() => !rows().length);
  assert.deepEqual(rows(), []);

  // A new line is for the place where she works, not for the first one of the alphabet.
  await educatrice.tap(/Actions/);
  await educatrice.tap('Ajouter une ligne');
  await educatrice.tap('Formation');
  const { id: horairecode_id } = db.one('horairecode', { code: 'FO' })!;
  const added = () => db.one('presence_ft_ligne', { personne_id, horairecode_id });
  await until(() => !!added());
  assert.equal(added()?.installation_id, db.one('personne', { id: personne_id })!.installation_id);
});

test('the same day on two devices: the second one shows what the first has noted before it adds to it', async () => {
  const { start, end } = periode(84);
  db.remove('presence_ft_ligne', { personne_id });
  const code = db.one('horairecode', { code: 'TR' })!;
  const { fonction_id } = db.one('educatrice_fonction', { personne_id })!;
  const place = { installation_id: db.all('installation')[0]!.id, fonction_id, horairecode_id: code.id };
  db.save('presence_ft_ligne', { ...place, personne_id, bc_id: code.bc_id, line_order: 0 });
  const [phone, tablet] = [
    await signIn('educatrice', { width: 390, height: 844 }),
    await signIn('educatrice', { width: 820, height: 1180 }),
  ];
  for (const device of [phone, tablet]) {
    await device.sees('Présence');
    await device.goTo(`/ft/${day(0, start).slice(0, 10)}`);
    await device.tap(/^mar\. .* : 0h00/);
    await device.tap('Autre');
  }
  await phone.tap('Enregistrer');
  await until(() => rowsOf({ start, end }, 1).length > 0);
  await tablet.tap('Enregistrer');
  await tablet.sees(/Quelqu'un d'autre a modifié cette feuille de temps/);
  await tablet.tap('OK');
  await tablet.tap('Supprimer les heures');
  await tablet.tap('Enregistrer');
  await tablet.sees('Sommaire de la feuille de temps');
  assert.equal(rowsOf({ start, end }, 1).length, 1);
});

test('a manager approves those whom her search has found, and no others', async () => {
  const { start, end } = periode(112);
  const code = db.one('horairecode', { code: 'TR' })!;
  const [one, other] = ['Zita', 'Zoé'].map((prenom) => {
    const { id } = db.save('personne', { nom: 'Zimmermann', prenom, personne_type_id: 2, statut: 208 });
    const at = (time: string) => `${day(0, start).slice(0, 10)}T${time}:00`;
    const place = { installation_id: 100, fonction_id: 1000, horairecode_id: code.id };
    const hours = { start_time: day(0, start), debut: at('08:00'), fin: at('16:00') };
    const row = { personne_id: id, type_ft: 0, statut: 1, export: 0, ...place, ...hours };
    for (const debut of [row.debut, at('15:00')]) db.save('presence_ft', { ...row, debut });
    return id!;
  });
  const states = () =>
    [one!, other!].map((id) => {
      const [row] = db
        .all('presence_ft', { personne_id: id })
        .filter(({ start_time }) => start_time! <= day(0, end));
      return [!!row!.approuve_cpe, row!.export];
    });
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/gestiontemps');
  for (let i = 0; i < 8; i++) await direction.tap('Période suivante');
  await direction.fill('Rechercher dans la liste', 'Zita');
  await direction.seesNo('Zimmermann Zoé');
  await direction.tap('Approuver Tout');
  await direction.sees(/seront approuvées. Feuilles de temps concernées\s: 1\./);
  await direction.tap('Approuver');
  await direction.sees(/Feuilles de temps approuvées\s: 1\./);
  await direction.sees(/Zimmermann Zita\s: Des heures se chevauchent et seront comptées deux fois/);
  await direction.tap('OK');
  assert.deepEqual(states(), [
    [true, 0],
    [false, 0],
  ]);
  // Nothing is left to approve.
  await direction.work.getByRole('button', { name: 'Approuver Tout', disabled: true }).waitFor();

  await direction.fill('Rechercher dans la liste', 'Zoé');
  await direction.tap(/^Heures de Zimmermann Zoé/);
  // The screen behind the dialog has a button of nearly this name.
  await direction.work.getByRole('dialog').waitFor();
  await direction.tap('Approuver tout');
  await direction.tap('Enregistrer');
  await direction.sees(/se chevauchent et seront comptées deux fois/);
  await direction.tap('Enregistrer');
  await direction.sees('Zimmermann Zoé', 'Approuvée');
});

test('a manager who fills a timesheet with the presences learns of the day that has no departure', async () => {
  const { start } = periode(-14);
  const { installation_id, bc_id } = db.one('personne', { id: personne_id })!;
  const { id } = db.save('personne', {
    nom: 'Zélie',
    prenom: 'Ada',
    personne_type_id: 2,
    statut: 208,
    bc_id,
  });
  db.save('educatrice', { personne_id: id });
  db.save('educatrice_installation', { personne_id: id, installation_id });
  const [lundi, mardi] = [1, 2].map((offset) => day(offset, start));
  const stay = { personne_id: id, installation_id, bc_id, statut: 0 };
  db.save('presence_histo', { ...stay, start_time: at(lundi!, '08:00'), end_time: at(lundi!, '16:00') });
  db.save('presence_histo', { ...stay, start_time: at(mardi!, '08:00') });

  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/gestiontemps');
  await direction.tap('Période précédente');
  await direction.fill('Rechercher dans la liste', 'Zélie');
  await direction.tap(/^Heures de Zélie Ada/);
  await direction.tap('Présences');
  await direction.sees(new RegExp(`Inscrivez les heures de ces journées\\s: ${mardi!.slice(0, 10)}\\.`));
});
