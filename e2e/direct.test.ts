/*
 * Keeps screens open on the attendance list while the data under them changes, and checks that
 * they follow without being reloaded. The changes come either from a second signed-in person or
 * straight from db, the database of the same backend that serves the pages. The tests share that
 * database and the two children who are read when the module loads, so a row that one test leaves
 * behind is there for the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { weekdays } from '#domain/rules/cycle';
import { day, now } from '../server/time.ts';
import { backend, signIn, until } from './app.ts';

const db = backend.databases.cpe;
const lea = db.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
/**
 * A second child with the same mf_id as Léa; the find leaves out Léa herself, whom the query
 * returns too.
 */
const noe = db.all('personne', { mf_id: lea.mf_id, personne_type_id: -1 }).find(({ id }) => id !== lea.id)!;

test('two educators who record the same child at once see the same, and her departure once', async () => {
  const both = await Promise.all([signIn('educatrice'), signIn('direction')]);
  await Promise.all(both.map((person) => person.open('Présence')));
  // Holds both saves back until both have tapped. Otherwise the first save could reach the second
  // screen before its tap, which would then be a tap on a child already present.
  const haveTapped = Promise.withResolvers<void>();
  for (const { page } of both)
    await page.route('**/SaveChanges', (save) => haveTapped.promise.then(() => save.continue()));
  for (const person of both) await person.tap('Léa Tremblay');
  haveTapped.resolve();
  const punches = (type: 'presence_debuts' | 'presence_fins') =>
    db.all(type, { personne_id: lea.id, date: day() }).length;
  // Both records are kept, one for each educator; the screens have to make one presence of the two
  // rows.
  await until(() => punches('presence_debuts') === 2);
  // Two stored rows don't prove that each screen has heard of the other's row. Without this pause
  // the next check could pass on what each person had tapped herself.
  await pause(1000);
  for (const person of both) await person.sees('Léa Tremblay', 'Présente');
  await both[0].tap('Léa Tremblay');
  for (const person of both) await person.sees('Léa Tremblay', 'Partie');
  // Two arrivals and one departure: the single tap by the first person ends the presence on both
  // screens, though two rows had begun it.
  assert.deepEqual([punches('presence_debuts'), punches('presence_fins')], [2, 1]);
});

test('an allergy, a new child and a closed house show at once on a screen that stands open', async () => {
  const educatrice = await signIn('educatrice');
  await educatrice.open('Présence');
  await educatrice.sees('Léa Tremblay');
  db.save('allergie_personne', { personne_id: lea.id, note: 'Kiwi', epipen: true });
  await educatrice.sees('Léa Tremblay', 'Kiwi (EpiPen)');
  const { bc_id, sexe, installation_id, mf_id } = lea;
  const zoe = db.save('personne', { prenom: 'Zoé', nom: 'Nouvelle', personne_type_id: -1, bc_id, sexe });
  const contrat = { personne_id: zoe.id, date_debut: day(), periodicite: 1, installation_id, mf_id };
  const { id: contrat_id } = db.save('contrat', contrat);
  // Each weekday gets a 1, so the child is expected on whichever day the test runs.
  const days = Object.fromEntries(weekdays.map((name) => [name, 1]));
  db.save('contrat_detail', { contrat_id, semaine: 1, ...days });
  await educatrice.sees('Zoé Nouvelle', 'Attendue');
  // A closed day takes away the schedule of a child who was expected, and removing it below has to
  // bring the schedule back.
  const { id } = db.save('ferie', { date_ferie: day(), description: 'Tempête' });
  await educatrice.sees('Zofia Martel', 'Sans horaire');
  db.remove('ferie', { id });
  await educatrice.sees('Zofia Martel', 'Attendue');
});

test('a tablet that slept catches up with what happened meanwhile', async () => {
  const tablette = await signIn('educatrice', { width: 820, height: 1180, query: 'device=android' });
  await tablette.open('Présence');
  await tablette.sees(`${noe.prenom} ${noe.nom}`);
  await tablette.connect(false);
  // Waits until the tablet itself notices the cut. What is changed after this can't reach it
  // before it connects again.
  await tablette.sees(/Sans nouvelles des autres appareils depuis/);
  db.remove('presence_debuts', { personne_id: noe.id, date: day() });
  db.remove('presence_fins', { personne_id: noe.id, date: day() });
  db.remove('presence_histo', { personne_id: noe.id });
  const malade = db.one('horairecode', { code: 'M', bc_id: -1 })!;
  const { id: personne_id, bc_id, mf_id, installation_id } = noe;
  const values = { personne_id, bc_id, mf_id, installation_id, horairecode_id: malade.id, start_time: day() };
  const horaire = db.save('horaire', { ...values, end_time: day(1), mod: 1, type: 0 });
  // The horaire row comes first because this one refers to it by its id.
  db.save('presence_histo', { ...values, statut: 2, horaire_id: horaire.id, date_load: now() });
  await tablette.connect(true);
  await tablette.sees(`${noe.prenom} ${noe.nom}`, 'Maladie');
  await tablette.seesNo(/Sans nouvelles des autres appareils/);
});

test('cards that change places under the finger take no tap until their user can have seen it', async () => {
  const salle = await signIn('educatrice');
  await salle.open('Présence');
  await salle.tap('Zofia Martel');
  await salle.sees('Zofia Martel', 'Présente');
  // What lies where her card was, as soon as it has gone from there.
  const below = await salle.work.getByRole('button', { name: 'Maélie Thibault' }).evaluateHandle((card) => {
    const place = () => card.getBoundingClientRect();
    const { x, y } = place();
    const look = async () => {
      // Looks once per animation frame until the card's corner has moved. After 20 seconds it
      // gives up with a text, which makes the final comparison with undefined fail.
      for (const end = Date.now() + 20_000; place().x === x && place().y === y;) {
        if (Date.now() > end) return 'the same card';
        await new Promise(requestAnimationFrame);
      }
      // The point lies 20 pixels inside the old corner. elementFromPoint passes over elements that
      // take no pointer events, so undefined means that no card there would receive a tap.
      return document.elementFromPoint(x + 20, y + 20)?.closest('.carte')?.ariaLabel;
    };
    // The promise is wrapped in an object because evaluateHandle would wait for a bare one. This
    // way the watch is already running in the page when the colleague's change is saved below.
    return { seen: look() };
  });
  // A colleague takes another child along.
  const autre = db.all('personne', { personne_type_id: -1, installation_id: lea.installation_id });
  // The child normally has another mf_id than Léa; the presence_lieu row puts the child with Léa's
  // for today, which makes the cards change places.
  const { id: personne_id, bc_id } = autre.find(({ mf_id }) => mf_id !== lea.mf_id)!;
  db.save('presence_lieu', { personne_id, bc_id, mf_id: lea.mf_id, date: day(), debut: now() });
  assert.equal(await below.evaluate(({ seen }) => seen), undefined);
});
