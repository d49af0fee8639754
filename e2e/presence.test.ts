import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { day, now } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';
import { beginMorning } from './morning.ts';

test('an arrival recorded on one device shows on the other, and so does the departure', async () => {
  const [salle, bureau] = await Promise.all([signIn('educatrice'), signIn('direction')]);
  await Promise.all([salle.open('Présence'), bureau.open('Présence')]);
  await bureau.sees('Léa Tremblay', 'Attendue');
  await salle.tap('Léa Tremblay');
  await salle.sees('Léa Tremblay', 'Présente');
  await bureau.sees('Léa Tremblay', 'Présente');
  // Times are kept to the second, and nobody leaves in the second of the arrival.
  await pause(1000);
  await bureau.tap('Léa Tremblay');
  await salle.sees('Léa Tremblay', 'Partie');
  await salle.isAccessible();
});

test('attendance is as wide as the phone, also after this was held sideways', async () => {
  const direction = await signIn('direction', { width: 390, height: 844 });
  await direction.open('Présence');
  await direction.sees('Les Écureuils');
  const main = direction.work.locator('main').first();
  for (const [width, height] of [
    [390, 844],
    [844, 390],
    [390, 844],
  ] as const) {
    await direction.page.setViewportSize({ width, height });
    await direction.page.waitForTimeout(300);
    assert.equal(await main.evaluate((one) => one.scrollWidth - one.clientWidth), 0);
  }
});

test('an educator finds her group again, on any device', async () => {
  const salle = await signIn('educatrice');
  await salle.open('Présence');
  await salle.tap('Tous');
  await salle.tap('Les Poussins');
  await salle.seesNo('Les Oursons');
  const telephone = await signIn('educatrice', { width: 390, height: 844 });
  await telephone.sees('Léa Tremblay');
  await telephone.seesNo('Les Oursons');
  await telephone.tap('Les Poussins');
  await telephone.tap('Tous');
  await telephone.sees('Les Oursons');
});

test('an educator who is new chooses her group once', async () => {
  const { cpe } = backend.databases;
  const options = cpe.one('user_option', {
    id: cpe.one('personne', { usager: 'educatrice@demo.example' })!.id,
  })!;
  cpe.remove('user_option', { id: options.id });
  const salle = await signIn('educatrice');
  await salle.sees('Quel groupe voulez-vous voir?');
  await salle.tap('Les Poussins');
  await salle.sees('Tremblay Léa');
  await until(() => !!cpe.one('user_option', { id: options.id }));
  const telephone = await signIn('educatrice', { width: 390, height: 844 });
  await telephone.sees('Tremblay Léa');
  await telephone.seesNo('Les Oursons');
  cpe.save('user_option', options);
});

test('employees have their own cards', async () => {
  const direction = await signIn('direction');
  await direction.open('Présence');
  await direction.tap('Employés');
  await direction.sees('Isabelle Tremblay');
  await direction.seesNo('Léa Tremblay');
  await direction.tap('Enfants');
  await direction.sees('Léa Tremblay');
});

test('a school searches its children by letter and by name', async () => {
  const ecole = await signIn('ecole');
  await ecole.open('Présence');
  await ecole.tap('Recherche alphabétique');
  await ecole.sees('Amira Wang-Khelifi');
  const db = backend.databases.ecole;
  const { id: personne_id } = db.one('personne', { prenom: 'Lucía', nom: 'Hernández' })!;
  const isThere = { presence_arrivee_depart_action_id: 2, presence_arrivee_depart_status_id: 1 };
  db.save('presence_arrivee_depart', { ...isThere, personne_id, date: now() });
  await pause(1000);
  await ecole.tap('L');
  // What waits under this letter.
  await ecole.sees('Notifications');
  await ecole.tap('Effacer');
  await ecole.seesNo('Amira Wang-Khelifi');
  await ecole.fill('Rechercher', 'hernandez lucia');
  await ecole.sees('Lucía Hernández');
  await ecole.tap('Retour aux groupes');
  await ecole.seesNo('Retour aux groupes');
  await ecole.tap(/^(Matin|Midi|Après-midi)$/);
  await ecole.tap(/Midi 11:35/);
  await ecole.tap('Midi');
});

test('an answer to the pick-up app whose call gets lost goes again: a parent is waiting', async () => {
  const { cpe } = backend.databases;
  const direction = await signIn('direction');
  await direction.open('Présence');
  await direction.sees('Total');
  await direction.intercept('**/checkouthophop*', (route) => route.abort(), 1);
  const { id: personne_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const onHerWay = { presence_arrivee_depart_action_id: 100, presence_arrivee_depart_status_id: 1 };
  cpe.save('presence_arrivee_depart', { ...onHerWay, personne_id, date: now() });
  await direction.tap('Appeler');
  await direction.sees('En préparation');
});

test("a school is asked for its period first, and parents' notices come after", async () => {
  const db = backend.databases.ecole;
  const chosen = { presence_ask_service: 1, presence_groupe_id: 'All' };
  for (const option of db.all('user_option')) db.save('user_option', { ...option, ...chosen });
  const enfants = db.all('personne', { personne_type_id: -1, statut: 208 });
  const announce = ({ id: personne_id, bc_id }: (typeof enfants)[number]) =>
    db.save('presence_arrivee_depart', {
      personne_id,
      bc_id,
      presence_arrivee_depart_status_id: 1,
      presence_arrivee_depart_action_id: 2,
      date: now(),
      date_status: now(),
    });
  announce(enfants[0]!);
  const ecole = await signIn('ecole');
  await ecole.open('Présence');
  await ecole.sees('Périodes');
  announce(enfants[1]!);
  await pause(1000);
  await ecole.tap(/Midi 11:35/);
  await ecole.sees('Notifications');
  await ecole.tap('Fermer');
  await ecole.sees('Midi');
});

test('the provider of a home daycare keeps the attendance that her office has given her: an absence, and an arrival after all', async () => {
  const { bureau } = backend.databases;
  beginMorning(bureau);
  const { id, mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  bureau.save('role_personne', { role_id: 7, personne_id: id });
  bureau.save('user_option', { id, presence_click_simple: 0, presence_affichage_nom: 'PRENOM_NOM' });
  const children = bureau.all('personne', { personne_type_id: -1, mf_id });
  const hasCome = (enfant: (typeof children)[number]) =>
    !!bureau.one('presence_debuts', { personne_id: enfant.id, date: day() });
  const enfant = children.find((one) => !hasCome(one))!;
  const name = `${enfant.prenom} ${enfant.nom}`;
  const isPlanned = () => !!bureau.one('horaire', { personne_id: enfant.id, start_time: day() });

  const rsg = await signIn('rsg');
  await rsg.open('Présence');
  await rsg.sees(name, /Attendue?/);
  const note = async (choix: string, etat: string | RegExp) => {
    await rsg.tap(name);
    await rsg.tap(choix);
    await rsg.sees(name, etat);
    // Sooner, the next one would be a double tap.
    await pause(1000);
  };
  await note('Absent', 'Absence');
  await until(isPlanned);
  // It was another child.
  await note('En attente', /Attendue?/);
  await until(() => !isPlanned());
  assert.ok(!isPlanned());
  await note('Absent', 'Absence');
  await until(isPlanned);
  assert.ok(isPlanned());
  await note('Présent', /Présente?/);
  await until(() => hasCome(enfant) && !isPlanned());
  assert.deepEqual([hasCome(enfant), isPlanned()], [true, false]);
});
