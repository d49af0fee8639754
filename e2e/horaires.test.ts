/*
 * Plays a manager's work on staff schedules in a browser and checks the outcome in the database:
 * absences, replacements, changes of period, vacations and shared shifts. The tests add their own
 * employees and, where a planned shift is needed, a model that begins on one common workday. They
 * then alternate between steps on the page and reads of the `horaire` table, where a replacement
 * points to the absence through `horaire_id`. All of them share one database and leave their
 * employees in it, so a new test needs names that no earlier one has used.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isWorkday } from '../server/demo/figures/jours.ts';
import { at, day } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const db = backend.databases.cpe;
const { id: installation_id } = db.all('installation')[0]!;
const codeOf = (code: string) => db.one('horairecode', { code, type: [0, 1] })!.id;
/**
 * The running staff period. New models belong to it by default, and the dates of the later periods
 * are counted from its end.
 */
const periode = db.one('horaire_periode', { type: 0 })!;

/** The first workday from tomorrow on: the agenda reaches it. */
const jour = [1, 2, 3, 4, 5].map((offset) => day(offset)).find((date) => isWorkday(db, date))!;
/**
 * The day as the schedule writes it in the names of its cells, a short weekday and two digits. It
 * also goes into regular expressions, where the dot of the abbreviation still matches itself.
 */
const court = new Date(jour).toLocaleDateString('fr-CA', { weekday: 'short', day: '2-digit' });

/**
 * Saves the three rows that make an employee: the person, her link to the installation, and her
 * availability. The weekdays become pairs such as `lundi: 1`, `lundi_debut: 'PT6H'` and
 * `lundi_fin: 'PT18H'`, durations since midnight, so that she is free from 6:00 to 18:00. The
 * shifts in these tests lie within those hours. `onRecall` also puts her on the recall list.
 */
function addEmploye(nom: string, prenom: string, onRecall = false): string {
  const { id } = db.save('personne', {
    nom,
    prenom,
    personne_type_id: 2,
    statut: 208,
    telephone1: '4185550100',
  });
  db.save('educatrice_installation', { personne_id: id, installation_id });
  const days = ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi'].flatMap((name) => [
    [name, 1],
    [`${name}_debut`, 'PT6H'],
    [`${name}_fin`, 'PT18H'],
  ]);
  db.save('educatrice', { personne_id: id, liste_rappel: onRecall ? 1 : 0, ...Object.fromEntries(days) });
  return id!;
}
/** A model that gives her one shift, on that day, or on each workday until another one. */
function addModele(
  personne_generate_id: string,
  debut: string,
  fin: string,
  last = jour,
  horaire_periode_id = periode.id,
): void {
  const { id: horaire_base_id } = db.save('horaire_base', {
    horaire_periode_id,
    bc_id: periode.bc_id,
    personne_generate_id,
    horaire_base_description: 'Horaire de base',
    cycle_horaire: 7,
    date_debut_horaire: jour,
    date_fin_horaire: last,
  });
  // Five equal lines, one for each weekday, because `jour` can fall on any of them. The dates of
  // the model above decide how many of them count: with `last` left at `jour`, it is a single day.
  // The date 2000-01-01 only carries the time.
  for (const weekday of [1, 2, 3, 4, 5]) {
    db.save('horaire_base_modele', {
      horaire_base_id,
      semaine: 1,
      jour: weekday,
      horairecode_id: codeOf('TR'),
      installation_id,
      personne_id: personne_generate_id,
      debut: at('2000-01-01', debut),
      fin: at('2000-01-01', fin),
    });
  }
}
/**
 * What is stored for one person on that day. A shift that comes from her model alone has no row
 * here, so the list stays empty until something is saved for the day.
 */
const rowsOf = (personne_id: string | null) => db.all('horaire', { personne_id, start_time: jour });

test('an absence, three calls, and the accepted replacement on both schedules', async () => {
  const absente = addEmploye('Arsenault', 'Rosalie');
  addModele(absente, '06:45', '14:15');
  // Aline and Berthe are there to be called in vain; only Carmen's id is needed later.
  const [, , remplacante] = ['Aline', 'Berthe', 'Carmen'].map((prenom) =>
    addEmploye('Zacharie', prenom, true),
  );

  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/liste_rappel/99999999');
  await direction.sees("Cet horaire n'existe plus.");
  await direction.goTo(`/horaire/${absente}`);
  await direction.sees('Arsenault Rosalie');
  await direction.isAccessible();
  await direction.tap('06:45 à 14:15');
  await direction.work.getByLabel('Code').selectOption('Maladie');
  await direction.tap('Remplacer');
  await direction.sees('Rosalie Arsenault');
  // The absence keeps the hours of the planned shift and changes its code, so nothing of the plan
  // is lost.
  assert.deepEqual(
    rowsOf(absente).map((row) => [row.horairecode_id, row.debut?.slice(11, 16)]),
    [[codeOf('MA'), '06:45']],
  );

  await direction.tap('Tous');
  await direction.isAccessible();
  await direction.tap('Appeler Zacharie Aline');
  await direction.isAccessible();
  await direction.tap('Non-rejoint');
  await direction.seesNo('Zacharie Aline');
  await direction.tap('Appeler Zacharie Berthe');
  await direction.fill('Note', 'En examen');
  await direction.tap('Refusé');
  await direction.seesNo('Zacharie Berthe');
  await direction.tap('Appeler Zacharie Carmen');
  // Another manager was faster, and takes it back.
  const { id: libre } = db.one('horaire', { horaire_id: rowsOf(absente)[0]!.id })!;
  // The shift to fill is a row of its own, which exists before anybody accepts it. Giving it a
  // `personne_id` behind the page's back makes the page's knowledge of it stale.
  db.save('horaire', { id: libre, personne_id: addEmploye('Zacharie', 'Denise') });
  await direction.tap('Accepté');
  await direction.work
    .getByText(/Le remplacement n'a pas été créé/)
    .first()
    .waitFor();
  // A replacement that fails must not leave a recorded call for Carmen either.
  assert.equal(db.all('appel_remplacement', { personne_id: remplacante }).length, 0);
  // With the row free again, the same button works on the page as it stands, without a new call.
  db.save('horaire', { id: libre, personne_id: null });
  await direction.tap('Accepté');
  await direction.isAt(`/horaire/${remplacante}`);
  await direction.sees('06:45 à 14:15');
  // A phone held sideways shows the shifts of the month too, not their number.
  await direction.page.setViewportSize({ width: 844, height: 390 });
  await direction.tap('Mois');
  await direction.sees('06:45 - 14:15');
  // Whoever comes back to the page later reads what has changed since.
  const [quart] = rowsOf(remplacante!);
  // Written directly to the database, so the open page has no part in the change and still shows
  // 14:15.
  db.save('horaire', { id: quart!.id, fin: at(jour, '15:00') });
  // A browser sends this event when a tab is shown again. Here it is sent by hand, as the page was
  // never hidden.
  await direction.work.locator('body').evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await direction.sees('06:45 - 15:00');
  // The former end is put back, because the schedule is expected to show 14:15 again further down.
  db.save('horaire', { id: quart!.id, fin: quart!.fin });
  await direction.page.setViewportSize({ width: 1440, height: 900 });
  const [absence] = rowsOf(absente);
  assert.deepEqual(
    rowsOf(remplacante!).map((row) => [row.horaire_id, row.horairecode_id]),
    [[absence!.id, codeOf('TR')]],
  );

  // The month in this address counts from zero, as `getMonth` gives it: 9 March ends in `/2/9`.
  // Adding one would open another month.
  await direction.goTo(
    `/listeRappel/${absente}/${new Date(jour).getFullYear()}/${new Date(jour).getMonth()}/${new Date(jour).getDate()}`,
  );
  await direction.sees(`Arsenault Rosalie, ${court}`, 'MA 06:45 à 14:15');
  await direction.tap('Tous les employés');
  await direction.sees(`Zacharie Carmen, ${court}`, 'TR 06:45 à 14:15');

  // As wide as the page of a computer that is enlarged to 150 %.
  await direction.page.setViewportSize({ width: 960, height: 600 });
  await direction.sees('Filtrer');
  // The narrower window must still hold all five columns. It is 1440 by 900 divided by 1.5.
  assert.equal(await direction.work.getByRole('columnheader').count(), 5);
});

test('those to replace today are employees, also where attendance has planned absences of children', async () => {
  const enfant = db.one('personne', { personne_type_id: -1, statut: 208, installation_id })!;
  // What the rows of this test have in common. The absences of children stand in the same table as
  // the shifts of employees, which is why the two could be mixed up.
  const today = { type: 0, start_time: day(), installation_id };
  db.save('horaire', { ...today, personne_id: enfant.id, horairecode_id: 240 });
  // A shift without a `personne_id` belongs to nobody yet, and is listed as a day to assign.
  db.save('horaire', { ...today, debut: at(day(), '06:05'), fin: at(day(), '06:55') });
  const absence = db.save('horaire', {
    ...today,
    personne_id: addEmploye('Partielle', 'Rose'),
    horairecode_id: codeOf('MA'),
    debut: at(day(), '06:15'),
    fin: at(day(), '14:15'),
  });
  // Somebody has taken the morning.
  db.save('horaire', {
    ...absence,
    id: null,
    personne_id: null,
    horaire_id: absence.id,
    debut: at(day(), '12:15'),
  });
  const direction = await signIn('direction');
  await direction.open('Présence');
  // The child is shown to be in attendance first. Otherwise the name missing from the list of
  // replacements would prove nothing.
  await direction.sees(enfant.prenom!);
  await direction.open('Remplacer', 'Employé');
  await direction.sees('Journée à affecter', '06:05 - 06:55');
  await direction.seesNo(`${enfant.nom} ${enfant.prenom}`);
  await direction.tap(/Partielle Rose/);
  // The hours offered are those of the open row, 12:15 to 14:15, and not the whole absence from
  // 06:15.
  await direction.sees(/de Rose Partielle le .* de 12:15 à 14:15/);
});

test('a period that is chosen shows, also one that begins at the end of a week, or lasts five days', async () => {
  const fin = periode.date_fin_periode!;
  // The first Sunday after the period ends. An end on a Saturday gives 7 - 6 = 1 day more; an end
  // on a Sunday gives 7, so the result is never the last day itself.
  const sunday = day(7 - new Date(fin).getDay(), fin);
  const add = (description: string, first: number, last: number) =>
    db.save('horaire_periode', {
      type: 0,
      bc_id: periode.bc_id,
      description,
      date_debut: day(first, sunday),
      date_fin_periode: day(last, sunday),
    });
  // Counted from that Sunday, 1 to 5 is Monday to Friday, a period without a weekend.
  add('Relâche', 1, 5);
  // Day 7 is the next Sunday, the last day of a week that starts on Monday. The first full week of
  // this period therefore starts on day 8, the date expected on the page below.
  const suivant = add('Horaire suivant', 7, 90);
  const employee = addEmploye('Suivant', 'Nora');
  const lundi = day(8, sunday);
  addModele(employee, '06:25', '13:25', lundi, suivant.id);
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo('/listeRappel');
  // The button bears the name of the period on display. Finding it by `now` thus also proves that
  // the choice before has taken effect.
  const choose = async (now: string, next: RegExp) => {
    await direction.work.getByRole('button', { name: now }).click();
    await direction.work.getByRole('menuitem', { name: next }).click();
  };
  await choose('Horaire du personnel', /^Horaire suivant/);
  await direction.sees(day(8, sunday).slice(0, 10));
  await choose('Horaire suivant', /^Relâche/);
  await direction.sees(day(1, sunday).slice(0, 10));
  await choose('Relâche', /^Horaire du personnel/);
  // No further choice follows, so the last one needs a wait of its own.
  await direction.work.getByRole('button', { name: 'Horaire du personnel' }).waitFor();

  // A day that the next period holds belongs to it, and takes the place of what her model gives her there.
  const open = (date: Date) =>
    direction.goTo(`/listeRappel/${employee}/${date.getFullYear()}/${date.getMonth()}/${date.getDate()}`);
  await open(new Date(jour));
  await direction.tap(new RegExp(`^Suivant Nora, ${court}`));
  // The form was opened on a day of the current period, and the new date lies in the next one. The
  // saved row must follow the date, not the schedule from which it was opened.
  await direction.fill('Date *', lundi.slice(0, 10));
  await direction.work.getByLabel('Code').selectOption('Maladie');
  await direction.tap('Enregistrer');
  // The page saves in its own time, so the database is asked until the row is there.
  await until(() => db.all('horaire', { personne_id: employee }).length > 0);
  const [row] = db.all('horaire', { personne_id: employee });
  const { id: modele } = db.one('horaire_base', { personne_generate_id: employee })!;
  assert.deepEqual(
    [row!.start_time, row!.horaire_periode_id, row!.horaire_base_id],
    [lundi, suivant.id, modele],
  );
  await open(new Date(lundi));
  // Her absence is seen first, then the missing hours of the model: on a page still loading, those
  // would be missing too.
  await direction.sees('Suivant Nora, lun.', 'MA 08:00 à 17:00');
  await direction.seesNo('06:25 à 13:25');
});

test('a vacation over several dates takes no holiday along', async () => {
  const employee = addEmploye('Abel', 'Noé');
  // The first two workdays after `jour`. With `jour` on a Thursday and no holiday near, these are
  // Friday and Monday. Nine days in a row hold at least five weekdays, which leaves room for
  // holidays. They are chosen before the new holiday is saved.
  const [ferie, dernier] = Array.from({ length: 9 }, (_, i) => day(i + 1, jour)).filter((date) =>
    isWorkday(db, date),
  );
  addModele(employee, '07:10', '14:40', dernier);
  const conge = db.save('ferie', { description: 'Congé mobile', date_ferie: ferie });
  const date = new Date(jour);
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo(`/listeRappel/${employee}/${date.getFullYear()}/${date.getMonth()}/${date.getDate()}`);
  await direction.tap(new RegExp(`^Abel Noé, ${court}`));
  await direction.tap('Plusieurs dates');
  await direction.fill('Date de fin *', dernier!.slice(0, 10));
  await direction.work.getByLabel('Code').selectOption('Vacances');
  await direction.tap('Enregistrer');
  await until(() => db.all('horaire', { personne_id: employee }).length > 1);
  // The vacation runs from `jour` to `dernier`, yet it gives two rows: the holiday between them,
  // and a weekend if there is one, are left out.
  assert.deepEqual(
    db.all('horaire', { personne_id: employee }).map(({ start_time }) => start_time),
    [jour, dernier],
  );
  // Later tests look for workdays in the same database, and this date must count as one again.
  db.remove('ferie', { id: conge.id });
});

test('the shift of somebody who is away waits for a colleague, to whom the manager drags it', async () => {
  const [absente, collegue] = [addEmploye('Abel', 'Flore'), addEmploye('Abel', 'Iris')];
  addModele(absente, '06:10', '13:40');
  const date = new Date(jour);
  const direction = await signIn('direction');
  await direction.sees('Présence');
  await direction.goTo(`/listeRappel/${absente}/${date.getFullYear()}/${date.getMonth()}/${date.getDate()}`);
  await direction.tap('Tous les employés');
  // Shows the line of shifts that belong to nobody, from which the shift is dragged below.
  await direction.tap('Journées à affecter');
  await direction.tap(new RegExp(`^Abel Flore, ${court}`));
  await direction.work.getByLabel('Code').selectOption('Maladie');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  await until(() => rowsOf(absente).length > 0);
  const [absence] = rowsOf(absente);
  // A cell is a button named after its line and its day, so the same lookup serves for the source
  // and the target.
  const cell = (name: string) => direction.work.getByRole('button', { name: `${name}, ${court}` });
  await cell('Journées à affecter').getByText('06:10 à 13:40').dragTo(cell('Abel Iris'));
  await direction.sees(`Abel Iris, ${court}`, 'TR 06:10 à 13:40');
  // The page can show the shift before the server has stored it, hence a wait for the row as well.
  await until(() => rowsOf(collegue).length > 0);
  assert.deepEqual(
    rowsOf(collegue).map((row) => [row.horaire_id, row.debut?.slice(11, 16)]),
    [[absence!.id, '06:10']],
  );
  await direction.isAccessible();
});

test('a shift changed on several days; then the absent one comes after all, and her replacement stays', async () => {
  const [employee, remplacante] = [addEmploye('Yvon', 'Maude'), addEmploye('Yvon', 'Solène')];
  // Two weeks from `jour` on, which is itself the first entry. The model ends on the last one, so
  // each of these days has a planned shift.
  const jours = Array.from({ length: 14 }, (_, i) => day(i, jour)).filter((date) => isWorkday(db, date));
  addModele(employee, '06:20', '13:20', jours.at(-1));
  // One of these days was planned otherwise before.
  db.save('horaire', {
    personne_id: employee,
    type: 0,
    start_time: jours[2]!,
    debut: at('2000-01-01', '09:00'),
    fin: at('2000-01-01', '13:20'),
    horairecode_id: codeOf('TR'),
    installation_id,
    horaire_periode_id: periode.id,
    horaire_base_id: db.one('horaire_base', { personne_generate_id: employee })!.id,
  });
  // The third day now has a row that starts at 09:00, while the others exist only in the model.
  const direction = await signIn('direction');
  await direction.sees('Présence');
  const open = async (id: string, nom: string) => {
    const date = new Date(jour);
    await direction.goTo(`/listeRappel/${id}/${date.getFullYear()}/${date.getMonth()}/${date.getDate()}`);
    await direction.tap(new RegExp(`^${nom}, ${court}`));
  };
  await open(employee, 'Yvon Maude');
  await direction.fill('Début', '06:40');
  await direction.fill('Pause', '0,5');
  await direction.tap('Plusieurs jours');
  await direction.sees('Journée à modifier');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  // Sorted by date, because the row of the third day was saved before the others and could come
  // first.
  const planned = () =>
    db
      .all('horaire', { personne_id: employee })
      .map((row) => [row.start_time, row.debut?.slice(11, 16), row.fin?.slice(11, 16)])
      .sort();
  // One row existed already, so the change has to add one for each of the other days.
  await until(() => planned().length === jours.length);
  // The new start reaches the days that still followed the model. The third keeps its 09:00, as a
  // change of several days must not overwrite what was planned apart.
  assert.deepEqual(
    planned(),
    jours.map((one, i) => [one, i === 2 ? '09:00' : '06:40', '13:20']),
  );

  // She is away, and a colleague takes her shift.
  const [row] = rowsOf(employee);
  await direction.tap(new RegExp(`^Yvon Maude, ${court}`));
  await direction.work.getByLabel('Code').selectOption('Maladie');
  await direction.tap('Enregistrer');
  // The shift's own row becomes the absence and keeps its id. The row that appears beside it,
  // pointing to that id, is the one to fill.
  await until(() => db.all('horaire', { horaire_id: row!.id }).length > 0);
  await open(remplacante, 'Yvon Solène');
  await direction.work.getByLabel('Remplacement de').selectOption('Yvon Maude');
  await direction.tap('Maladie 06:40 - 13:20');
  await direction.tap('Enregistrer');
  await until(() => rowsOf(remplacante).length > 0);
  // Exactly one row: the open one was given to her colleague, and no second was added.
  assert.deepEqual(
    db.all('horaire', { horaire_id: row!.id }).map(({ personne_id }) => personne_id),
    [remplacante],
  );

  // Turns the absence back into work and accepts the notice that replacements keep their shift.
  // Gives the code and the link of both rows, hers first.
  const comesAfterAll = async () => {
    await open(employee, 'Yvon Maude');
    await direction.work.getByLabel('Code').selectOption('Travail');
    await direction.tap('Enregistrer');
    await direction.sees(/gardent leur quart de remplacement/);
    await direction.tap('OK');
    return [...rowsOf(employee), ...rowsOf(remplacante)].map((one) => [one.horairecode_id, one.horaire_id]);
  };
  // Both end up working, and neither row points to another: the replacement has become a shift in
  // its own right.
  const both = [codeOf('TR'), codeOf('TR')].map((code) => [code, null]);
  assert.deepEqual(await comesAfterAll(), both);

  // Another manager has found her while this schedule stood open.
  await open(employee, 'Yvon Maude');
  await direction.work.getByLabel('Code').selectOption('Maladie');
  await direction.tap('Enregistrer');
  await until(() => db.all('horaire', { horaire_id: row!.id }).length > 0);
  await direction.sees(`Yvon Maude, ${court}`, 'MA 06:40 à 13:20');
  // Her colleague's shift from the first round goes, and the newly opened row is given to her
  // directly. The page is not told, so the server's rows have to decide what is released.
  db.remove('horaire', { personne_id: remplacante });
  db.save('horaire', { id: db.one('horaire', { horaire_id: row!.id })!.id, personne_id: remplacante });
  assert.deepEqual(await comesAfterAll(), both);
});

test('two colleagues take some hours each of whoever is away; she comes for the first ones after all', async () => {
  // The first name is the one who is away; the other two stay in the order of the loop below,
  // which finds them by index.
  const [absente, ...collegues] = ['Ève', 'Ada', 'Béa'].map((prenom) => addEmploye('Éclair', prenom));
  addModele(absente!, '06:35', '14:35');
  const date = new Date(jour);
  const direction = await signIn('direction');
  await direction.sees('Présence');
  const open = async (id: string, prenom: string) => {
    await direction.goTo(`/listeRappel/${id}/${date.getFullYear()}/${date.getMonth()}/${date.getDate()}`);
    await direction.tap(new RegExp(`^Éclair ${prenom}, ${court}`));
  };
  for (const [i, [prenom, debut, fin]] of [
    ['Ada', '08:00', '10:00'],
    ['Béa', '13:00', '14:00'],
  ].entries()) {
    await open(collegues[i]!, prenom!);
    await direction.work.getByLabel('Remplacement de').selectOption('Éclair Ève');
    // Nobody has recorded the absence beforehand. It comes about with the replacement, for the
    // hours of the replacement only.
    await direction.work.getByLabel(/Raison de l'absence/).selectOption('Maladie');
    await direction.fill('Début', debut!);
    await direction.fill('Fin', fin!);
    await direction.tap('Enregistrer');
    // Waits until this one is stored, since the next turn leaves the page.
    await until(() => rowsOf(collegues[i]!).length > 0);
  }
  const away = () =>
    rowsOf(absente!)
      .filter((row) => row.horairecode_id === codeOf('MA'))
      .map((row) => row.debut?.slice(11, 16))
      .sort();
  assert.deepEqual(away(), ['08:00', '13:00']);
  await open(absente!, 'Ève');
  // Counted from zero, so this is the second button. The result below shows that it belongs to the
  // hours from 08:00.
  await direction.work.getByRole('button', { name: "Supprimer l'exception" }).nth(1).click();
  await direction.tap('Enregistrer');
  await direction.sees(/gardent leur quart de remplacement/);
  // Two absences cut 06:35 to 14:35 into five stretches. Five rows are still expected once she
  // comes for the first, but just the one at 13:00 remains an absence.
  assert.deepEqual([away(), rowsOf(absente!).length], [['13:00'], 5]);
});
