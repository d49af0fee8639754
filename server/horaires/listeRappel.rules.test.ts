/*
 * Exercises the recall list end to end: a signed-in session asks for candidates or accepts a shift
 * over HTTP, and the assertions read the resulting rows straight from the database. All tests
 * share that database and one planned week, and the later ones reuse people hired in the first, so
 * they depend on running in order. Helpers plan single shifts, hire people onto the list and give
 * them weekly models.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { backend, signIn } from '../testing.ts';
import { at, day, timeIn } from '../time.ts';

const direction = await signIn('direction');
const db = backend.databases.cpe;

// Weeks of pay begin on Sunday here.
const lundi = '2031-09-08T00:00:00';
const samedi = day(5, lundi);
const [travail, conge] = ['TR', 'VA'].map((code) => db.one('horairecode', { code, type: [0, 1] })!.id);
/**
 * The date is arbitrary: the list's rules read just the time of day from these two fields.
 */
const hours = (debut: string, fin: string) => ({
  debut: at('2000-01-01', debut),
  fin: at('2000-01-01', fin),
});
const periode = db.save('horaire_periode', {
  type: 0,
  date_debut: day(-30, lundi),
  date_fin_periode: day(30, lundi),
});
// Anchors the pay week on Sunday the 7th, so the hours added up for a shift on lundi run through
// samedi, the 13th.
db.save('liste_rappel_param', {
  id: db.all('liste_rappel_param')[0]!.id,
  date_debut_cycle_paie: day(-1, lundi),
});
const plan = (personne_id: string | null, start_time: string, debut: string, fin: string) =>
  db.save('horaire', { personne_id, type: 0, start_time, horairecode_id: travail, ...hours(debut, fin) }).id!;

function hire(id: string): void {
  const semaine = Object.fromEntries(['lundi', 'mardi'].map((jour) => [jour, 1]));
  db.save('personne', { id, nom: id, personne_type_id: 2, statut: 208 });
  db.save('educatrice', { personne_id: id, liste_rappel: 1, ...semaine });
}
/** Eight hours on each of these weekdays, and a day off on the others. */
function follow(
  personne_generate_id: string,
  jours: readonly number[],
  dates: Partial<Row<'horaire_base'>> = {},
) {
  // A seven-day cycle makes the weekly total the plain sum of the model's days: five of eight
  // hours give 40, above the 32 (1664 / 52) that count as full time; three give 24, part time.
  const modele = { horaire_periode_id: periode.id, personne_generate_id, cycle_horaire: 7, ...dates };
  const { id: horaire_base_id } = db.save('horaire_base', modele);
  for (const jour of [1, 2, 3, 4, 5]) {
    const horairecode_id = jours.includes(jour) ? travail : conge;
    const shift = { horaire_base_id, semaine: 1, jour, horairecode_id, ...hours('08:00', '16:00') };
    db.save('horaire_base_modele', shift);
  }
}

/**
 * With every switch on, nobody is dropped for a constraint, so the remarks against her can be
 * read.
 */
const everybody = 'non_dispo contrainte_horaire autre_installation travaille_deja heure_semaine_max'
  .split(' ')
  .map((name) => `${name}=true`)
  .join('&');
/**
 * The request rebuilds the list tables, so it must come before the reads. Someone left off the
 * list has no row, and the destructuring then rejects.
 */
async function remarksOn(horaireId: number, personne_id: string) {
  await direction.get(`/breeze/Breeze/liste_rappel?horaireId=${horaireId}&${everybody}`);
  const { id, statut_emploi_id } = db.one('liste_rappel', { personne_id })!;
  const details = db.all('liste_rappel_detail', { liste_rappel_id: id }).map((one) => one.description);
  return [db.one('statut_emploi', { id: statut_emploi_id })!.description, ...details];
}

test('whoever can take a shift stands on the list by the week that she works now, less what she leaves for it', async () => {
  const quart = plan(null, lundi, '08:00', '16:00');
  hire('temps plein');
  follow('temps plein', [1, 2, 3, 4, 5]);
  hire('partiel');
  // The first model ends the day before the second begins. Counted together they would give 48
  // hours and make her full time.
  follow('partiel', [2, 3, 4], { date_fin_horaire: day(-1, lundi) });
  follow('partiel', [3, 4, 5], { date_debut_horaire: lundi });
  hire('samedi');
  // Four shifts make 32 hours; with the open one she reaches exactly 40, which is still allowed.
  // Without a model she stays on call, whatever her shifts add up to.
  for (const offset of [1, 2, 3, 4]) plan('samedi', day(offset, lundi), '08:00', '16:00');
  // The next week is another one.
  plan('samedi', day(1, samedi), '08:00', '16:00');
  const libre = 'Disponible pour ce remplacement';
  // No remark on weekly hours: her own Monday shift is left out of the sum, or 40 + 8 would exceed
  // the limit.
  assert.deepEqual(await remarksOn(quart, 'temps plein'), [
    'Permanente, temps complet',
    "Déjà à l'horaire de 08:00 à 16:00",
  ]);
  assert.deepEqual(await remarksOn(quart, 'partiel'), ['Permanente, temps partiel', libre]);
  assert.deepEqual(await remarksOn(quart, 'samedi'), ['Occasionnelle', libre]);
  db.save('personne', { id: 'partiel', date_depart: day(-1, lundi) });
  await assert.rejects(remarksOn(quart, 'partiel'));
  // Two more hours on the last day of the pay week: 32 + 2 + 8 = 42.
  plan('samedi', samedi, '09:00', '11:00');
  assert.deepEqual(await remarksOn(quart, 'samedi'), ['Occasionnelle', 'Ferait 42h cette semaine']);
});

test('who takes what is left of an absence keeps her own shift of the hours that others have taken', async () => {
  const mardi = day(1, lundi);
  hire('matinale');
  const matin = plan('matinale', mardi, '07:00', '12:00');
  const absence = plan('temps plein', mardi, '08:00', '16:00');
  const maladie = db.one('horairecode', { type: 1, remplace: 1 })!.id;
  // Saved through the session because the rule that follows absences does nothing without a user.
  await direction.save(['horaire', 'Modified', { id: absence, horairecode_id: maladie }]);
  const part = { type: 0, start_time: mardi, horairecode_id: travail, horaire_id: absence };
  await direction.save([
    'horaire',
    'Added',
    { id: -1, ...part, personne_id: 'partiel', ...hours('08:00', '12:00') },
  ]);
  // With one part taken, the route gives her something only if an open row holds the rest, here
  // 12:00 to 16:00. That merely touches her morning shift, whereas the whole absence would overlap
  // it.
  await direction.get(`/api/liste_rappel/remplace?horaireId=${absence}&personneId=matinale`);
  const hers = db.all('horaire', { personne_id: 'matinale' });
  assert.deepEqual(
    hers.map(({ id, debut }) => [id === matin, timeIn(debut)]),
    [
      [true, '07:00'],
      [false, '12:00'],
    ],
  );
});

test('an acceptance that a browser sends again takes no second part of an absence', async () => {
  const jeudi = day(3, lundi);
  hire('midi');
  const absence = plan('temps plein', jeudi, '08:00', '16:00');
  for (const [debut, fin] of [
    ['08:00', '10:00'],
    ['14:00', '16:00'],
  ] as const)
    db.save('horaire', { id: plan(null, jeudi, debut, fin), horaire_id: absence });
  const accept = (requestId: string) =>
    direction.get(`/api/liste_rappel/remplace?horaireId=${absence}&personneId=midi&requestId=${requestId}`);
  // The repeated requestId must not reach the second open part, which the route would otherwise
  // fill as it does for 'b'.
  assert.deepEqual([await accept('a'), await accept('a')], ['true', 'true']);
  assert.equal(db.all('horaire', { personne_id: 'midi' }).length, 1);
  await accept('b');
  assert.equal(db.all('horaire', { personne_id: 'midi' }).length, 2, 'she is called for the other one too');
});
