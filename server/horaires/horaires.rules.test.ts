/*
 * Checks the rules for planned shifts through the server's own requests: who sees which rows,
 * which changes are refused, and what happens to other shifts when somebody falls ill, replaces a
 * colleague or leaves. The tests share one database and one signed-in session, direction. They
 * mostly set the scene with db.save, which skips the checks under test, make the change with
 * direction.save or a GET, and then read the database again. Order matters: people saved by one
 * test, such as autre, eva or ada, are used by later ones. The tests on absences keep to different
 * days, so that their shifts do not mix.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { sql } from '../sql.ts';
import { backend, signIn } from '../testing.ts';
import { at, day, timeIn } from '../time.ts';

const direction = await signIn('direction');

const db = backend.databases.cpe;
db.atomic(() => {
  db.save('personne', { id: 'enfant', personne_type_id: -1, statut: 208, mf_id: 'essai' });
  // Her agreement names the group before her file does.
  db.save('personne', { id: 'nouvelle', personne_type_id: -1, statut: 208, mf_id: 'autre' });
  // The contract begins on 2031-03-03, a Monday, and its detail names Monday, so it covers the
  // first of the two days saved below.
  const { id: contrat_id } = db.save('contrat', {
    personne_id: 'nouvelle',
    date_debut: '2031-03-03T00:00:00',
    mf_id: 'essai',
  });
  db.save('contrat_detail', { contrat_id, semaine: 1, lundi: 1 });
  db.save('personne', { id: 'employe', personne_type_id: 2 });
  for (const personne_id of ['enfant', 'nouvelle', 'employe', null]) {
    // Four owners, null among them, get a row on each of two days. The description tells them
    // apart in the answers: "null 1" is the unstaffed shift of 4 March.
    for (const [i, start_time] of ['2031-03-03T00:00:00', '2031-03-04T00:00:00'].entries()) {
      db.save('horaire', { personne_id, start_time, description: `${personne_id} ${i}` });
    }
  }
});

// Each case holds a title, a query and the descriptions expected, in sorted order. In the last
// one, 05:00 UTC is midnight at five hours behind UTC; both bounds stand for whole days, so the
// shift of 4 March is found too.
for (const [who, parameters, found] of [
  ['everyone at work, unstaffed shifts included', 'paramDate=2031-03-04', ['employe 1', 'null 1']],
  [
    'the children of a group',
    'personneId=enfants&mfId=essai&paramDate=2031-03-03',
    ['enfant 0', 'nouvelle 0'],
  ],
  [
    'one person from a day given in UTC to another',
    'personneId=employe&paramDate=2031-03-03T05:00:00.000Z&paramDateFin=2031-03-04T05:00:00.000Z',
    ['employe 0', 'employe 1'],
  ],
] as const) {
  test(`schedules of ${who}`, async () => {
    const rows = await direction.get<{ description: string }[]>(`/breeze/Breeze/horaire?${parameters}`);
    assert.deepEqual(rows.map(({ description }) => description).sort(), found);
  });
}

test("two managers who change the same shift of a model don't have her work twice", async () => {
  const row = {
    personne_id: 'employe',
    type: 0,
    start_time: '2031-03-05T00:00:00',
    horaire_base_id: db.all('horaire_base')[0]!.id,
  };
  // Sends a new row under the id -1, as a device does before the server has given one. The hours
  // carry a fixed date of 2000; the day of the shift is in start_time.
  const change = (id: number, debut: string, fin: string) =>
    direction.save([
      'horaire',
      'Added',
      { ...row, id, debut: `2000-01-01T${debut}:00`, fin: `2000-01-01T${fin}:00` },
    ]);
  await change(-1, '08:00', '12:00');
  // 08:00 to 16:00 overlaps the stored 08:00 to 12:00 and is refused. 12:00 to 16:00 only touches
  // it at noon, so the same model may have both on one day.
  await assert.rejects(change(-1, '08:00', '16:00'));
  await change(-1, '12:00', '16:00');
  assert.equal(db.all('horaire', { start_time: row.start_time, personne_id: 'employe' }).length, 2);
});

test('a shift that waited for somebody is given once', async () => {
  db.save('personne', { id: 'autre', personne_type_id: 2 });
  const { id } = db.save('horaire', { type: 0, start_time: '2031-03-06T00:00:00' });
  // The last object tells what the device believed to be stored before its change: nobody had the
  // shift.
  const give = (personne_id: string) =>
    direction.save(['horaire', 'Modified', { id, personne_id }, { personne_id: null }]);
  await give('employe');
  // The second device still claims that nobody has the shift, which is no longer so; its change
  // must fail and not overwrite the first.
  await assert.rejects(give('autre'));
  assert.equal(db.one('horaire', { id })!.personne_id, 'employe');
});

test('breaks, factors, models and availabilities stay within their bounds; what stood there before does not hold up another change', async () => {
  // The end bears the same date as the start but an earlier time, and is read as the next morning:
  // eight hours. A break of 8 would fill them all and is refused, 0.5 is accepted.
  const nuit = { debut: '2031-05-05T22:00:00', fin: '2031-05-05T06:00:00' };
  // Each case holds a type, the values common to both tries, one addition to be refused and one to
  // be accepted. The bounds differ by type: presence_ft accepts -1 where a shift refuses -5, and a
  // dispo from 18:00 to 08:00 of the same date is refused, though a shift may run so through the
  // night.
  for (const [type, entity, wrong, right] of [
    ['horaire', { type: 0 }, { pause: -5 }, { pause: 0.5 }],
    ['horaire', { type: 0, ...nuit }, { pause: 8 }, { pause: 0.5 }],
    ['horaire_base_modele', {}, { pause_non_remu: 100 }, { pause_non_remu: 99 }],
    ['horaire_base_modele', nuit, { pause_non_remu: 30 }, { pause_non_remu: 0.5 }],
    ['presence_ft', { type_ft: 0 }, { pause_non_remu: -99.5 }, { pause_non_remu: -1 }],
    ['banque_calcul', {}, { multiple: -2 }, { multiple: 0 }],
    [
      'horaire_base',
      { date_debut_horaire: '2031-05-05T00:00:00' },
      { date_fin_horaire: '2031-05-04T00:00:00' },
      { date_fin_horaire: '2031-05-05T00:00:00' },
    ],
    ['educatrice', { personne_id: 'employe', lundi: 1, lundi_debut: 'PT18H' }, { lundi_fin: 'PT8H' }, {}],
    [
      'dispo',
      { debut: '2031-05-05T18:00:00' },
      { fin: '2031-05-05T08:00:00' },
      { fin: '2031-05-06T00:00:00' },
    ],
  ] as const) {
    await assert.rejects(
      direction.save([type, 'Added', { id: -1, ...entity, ...wrong }]),
      { status: 403 },
      type,
    );
    await direction.save([type, 'Added', { id: -1, ...entity, ...right }]);
  }
  // Saved past the checks with a break that would be refused today. The change names only the
  // description, so the old break must not stand in its way.
  const { id } = db.save('horaire', { type: 0, pause: -5 });
  await direction.save(['horaire', 'Modified', { id, description: 'Réunion' }]);
});

test('an absence leaves one shift to fill, wherever it was entered and however many devices tell of it', async () => {
  // The first code is an absence that asks for a replacement, the second is ordinary work.
  const [away, work] = [{ type: 1, remplace: 1 }, { type: 0 }].map((code) => db.save('horairecode', code).id);
  const start_time = '2031-05-05T00:00:00';
  const hours = { debut: '2031-05-05T08:00:00', fin: '2031-05-05T16:00:00', pause: 0.5 };
  const { id } = db.save('horaire', {
    personne_id: 'employe',
    type: 0,
    start_time,
    horairecode_id: work,
    fonction_id: 7,
    ...hours,
  });
  // The shifts that point to hers through horaire_id, which is how a replacement is tied to an
  // absence.
  const left = () =>
    db.all('horaire', { horaire_id: id }).map((row) => [row.personne_id, row.pause, row.fonction_id]);

  // The absence alone creates the open shift, which takes over the break and the function of hers.
  await direction.save(['horaire', 'Modified', { id, horairecode_id: away }]);
  assert.deepEqual(left(), [[null, 0.5, 7]]);
  await direction.save(['horaire', 'Modified', { id, description: 'Grippe' }]);
  // What a device adds that makes the open shift by itself. It names no function; the 7 expected
  // below shows that the server's row is the one that counts.
  const second = { id: -1, type: 0, start_time, horaire_id: id, ...hours };
  await direction.save(['horaire', 'Added', second]);
  assert.deepEqual(left(), [[null, 0.5, 7]]);
  // She can not fill her own absence.
  await assert.rejects(direction.save(['horaire', 'Added', { ...second, personne_id: 'employe' }]), {
    status: 403,
  });
  await direction.save(['horaire', 'Modified', { id, horairecode_id: work }]);
  assert.deepEqual(left(), [], 'she comes after all');
  // Here the absence and the device's open shift arrive in one save, so the server must not add
  // its own beside it.
  await direction.save(['horaire', 'Modified', { id, horairecode_id: away }], ['horaire', 'Added', second]);
  assert.equal(left().length, 1, 'the device has made it already');
  const fin = '2031-05-05T12:00:00';
  // A shorter absence shortens the open shift with it, instead of leaving the afternoon to fill.
  await direction.save(['horaire', 'Modified', { id, fin }]);
  const waiting = db.all('horaire', { horaire_id: id });
  assert.deepEqual(
    waiting.map((row) => row.fin),
    [fin],
    'she comes back at noon',
  );
});

test('a night that nobody works waits once, until somebody takes it', async () => {
  const [away, work] = [{ type: 1, remplace: 1 }, { type: 0 }].map((code) => db.save('horairecode', code).id);
  const start_time = '2031-05-06T00:00:00';
  // Unlike the night in the test of bounds, this one carries the date of the next day at its end.
  // Both ways of writing a night occur.
  const night = { type: 0, start_time, debut: at(start_time, '22:00'), fin: at(day(1, start_time), '06:00') };
  const { id } = db.save('horaire', { ...night, personne_id: 'employe', horairecode_id: work });
  await direction.save(['horaire', 'Modified', { id, horairecode_id: away }]);
  // Looks for open shifts by the day and not by horaire_id, so that one without a link to the
  // absence would be counted as well.
  const waiting = () => db.all('horaire', { start_time, personne_id: null });
  assert.equal(waiting().length, 1);
  await direction.save(['horaire', 'Modified', { id: waiting()[0]!.id, personne_id: 'autre' }]);
  assert.equal(waiting().length, 0);
});

test('whoever replaces somebody may fail too: one shift waits then, and whoever comes after all is told of', async () => {
  const [away, work] = [{ type: 1, remplace: 1 }, { type: 0 }].map((code) => db.save('horairecode', code).id);
  for (const id of ['eva', 'ada', 'bea'])
    db.save('personne', { id, prenom: id, personne_type_id: 2, statut: 208 });
  const start_time = '2031-06-02T00:00:00';
  const planned = { type: 0, start_time, horairecode_id: work };
  const hours = (debut: string, fin: string) => ({ debut: at(start_time, debut), fin: at(start_time, fin) });
  const whole = { ...planned, ...hours('07:00', '15:00') };
  const absence = db.save('horaire', { ...whole, personne_id: 'eva' }).id!;
  const change = (id: number, values: object) => direction.save(['horaire', 'Modified', { id, ...values }]);
  // The day without the first absence: who, from when, and whether away herself, in order of the
  // start.
  const others = () =>
    db
      .all('horaire', sql`start_time = ${start_time} AND id <> ${absence} ORDER BY debut`)
      .map((row) => [row.personne_id, timeIn(row.debut), row.horairecode_id === away ? 'away' : '']);
  // Looked up anew at each call, since the same row passes from hand to hand in this test and its
  // person changes.
  const rowOf = (personne_id: string | null) => db.one('horaire', { start_time, personne_id })!.id!;

  // Opens a shift for the whole 07:00 to 15:00. Once ada has the hours up to 12:00, the open one
  // begins at 12:00.
  await change(absence, { horairecode_id: away });
  // For the morning alone: the afternoon waits further.
  const morning = { ...planned, ...hours('07:00', '12:00'), personne_id: 'ada', horaire_id: absence };
  await direction.save(['horaire', 'Added', { id: -1, ...morning }]);
  assert.deepEqual(others(), [
    ['ada', '07:00', ''],
    [null, '12:00', ''],
  ]);
  // The whole day would overlap the morning that ada already fills, so it is refused.
  const second = { ...whole, personne_id: 'bea', horaire_id: absence };
  await assert.rejects(direction.save(['horaire', 'Added', { id: -1, ...second }]), { status: 403 });
  // Deleting a replacement opens its hours again, as a second open shift: the one from 12:00 stays
  // by itself and the two are not joined.
  await direction.save(['horaire', 'Deleted', { id: rowOf('ada') }]);
  assert.deepEqual(
    others(),
    [
      [null, '07:00', ''],
      [null, '12:00', ''],
    ],
    'a wrong one was taken back',
  );
  // Who takes over half an hour early has no part in the morning of whoever is ill.
  const [first, rest] = db
    .all('horaire', { start_time, personne_id: null })
    .sort((a, b) => (a.debut! < b.debut! ? -1 : 1));
  await change(first!.id!, { personne_id: 'ada' });
  await change(rest!.id!, { personne_id: 'bea' });
  // Her shift now overlaps ada's morning from 11:30 to 12:00. That half hour must not count as a
  // replacement for ada, so the next change still opens a shift from 07:00.
  await change(rest!.id!, { debut: at(start_time, '11:30') });
  await change(first!.id!, { horairecode_id: away });
  assert.deepEqual(others()[1], [null, '07:00', '']);
  // The first one comes, and the absence ends before the hours of the second: nobody is sought for these.
  await change(rest!.id!, { debut: morning.fin });
  await change(first!.id!, { horairecode_id: work });
  await change(absence, { fin: morning.fin });
  await direction.save(['horaire', 'Deleted', { id: rest!.id }]);
  assert.deepEqual(others(), [['ada', '07:00', '']]);
  await change(absence, { fin: whole.fin });
  // Both removals go straight to the database, so no rule opens the hours again. Afterwards only
  // the morning, added and taken back by request, is open.
  db.remove('horaire', { start_time, personne_id: 'ada' });
  db.remove('horaire', { start_time, personne_id: null });
  await direction.save(['horaire', 'Added', { id: -1, ...morning }]);
  await direction.save(['horaire', 'Deleted', { id: rowOf('ada') }]);
  assert.deepEqual(others(), [[null, '07:00', '']]);

  // The afternoon was deleted by hand: it waits again once somebody says so.
  await change(rowOf(null), { fin: whole.fin });
  // This makes a chain: ada replaces eva for the whole day, then falls ill herself, and the open
  // shift is now the one behind ada.
  await change(rowOf(null), { personne_id: 'ada' });
  await change(rowOf('ada'), { horairecode_id: away });
  // Whoever asks for the first absence fills what the second one has left.
  await direction.get(`/api/liste_rappel/remplace?horaireId=${absence}&personneId=bea`);
  assert.deepEqual(others(), [
    ['ada', '07:00', 'away'],
    ['bea', '07:00', ''],
  ]);

  // A device that knows nothing of her has one more sought, whichever absence she fills.
  const ada = rowOf('ada');
  // The row of bea is tied to eva's absence first, then to ada's. Either way the hours are taken,
  // and the open shift that the device adds must not remain as a third row.
  for (const horaire_id of [absence, ada]) {
    await change(rowOf('bea'), { horaire_id });
    const free = { ...whole, id: -1, personne_id: null, horaire_id: ada };
    await direction.save(['horaire', 'Added', free]);
    assert.equal(others().length, 2);
  }

  // Her last day is the day before, so her shift is open again. With the date taken back she has
  // it again, which the lookups of her row below rely on.
  await direction.save(['personne', 'Modified', { id: 'bea', date_depart: day(-1, start_time) }]);
  assert.deepEqual(others(), [
    ['ada', '07:00', 'away'],
    [null, '07:00', ''],
  ]);
  await direction.save(['personne', 'Modified', { id: 'bea', date_depart: null }]);
  db.notices.clear();
  // Her row was tied to ada's absence. With that gone it moves on to eva's, and since her hours do
  // not change, no notice is written.
  await direction.save(['horaire', 'Deleted', { id: rowOf('ada') }]);
  assert.equal(db.one('horaire', { id: rowOf('bea') })!.horaire_id, absence, 'nobody else is sought');
  assert.equal(db.notices.size, 0);

  // Whoever was ill from noon on is taken off the whole day at once: the morning waits too.
  await change(rowOf('bea'), { fin: at(start_time, '12:00') });
  const ill = { ...planned, ...hours('12:00', '15:00'), personne_id: 'bea', horairecode_id: away };
  await direction.save(['horaire', 'Added', { id: -1, ...ill, horaire_id: absence }]);
  const both = db.all('horaire', { start_time, personne_id: 'bea' });
  // Both halves go in one save, the shift she worked until 12:00 and her absence after it. Each
  // must be open once, with none missing and none double.
  await direction.save(...both.map((row) => ['horaire', 'Deleted', row] as const));
  assert.deepEqual(others(), [
    [null, '07:00', ''],
    [null, '12:00', ''],
  ]);
  await change(rowOf(null), { personne_id: 'bea' });

  // The first absence ends, so nobody is needed for it. The shift stays with bea but loses its
  // link, and a notice names its hours.
  await change(absence, { horairecode_id: work });
  assert.equal([...db.notices].at(-1), 'bea, 2031-06-02, 12:00 à 15:00');
  assert.equal(db.one('horaire', { id: rowOf('bea') })!.horaire_id, null);
});

test('who replaces somebody leaves her own shift of these hours to others, and keeps one that is longer', async () => {
  const start_time = '2031-06-03T00:00:00';
  // This code does not ask for a replacement, so the open shift is planned by hand below.
  const maladie = db.save('horairecode', { type: 1 }).id;
  const plan = (personne_id: string | null, debut: string, fin: string, more: object = {}) => {
    const hours = { debut: at(start_time, debut), fin: at(start_time, fin) };
    return db.save('horaire', { type: 0, start_time, personne_id, ...hours, ...more }).id!;
  };
  const horaire_id = plan('eva', '07:00', '12:00', { horairecode_id: maladie });
  const libre = plan(null, '07:00', '12:00', { horaire_id });
  const [own, longer] = [plan('ada', '08:00', '11:00'), plan('ada', '11:30', '16:00')];
  const fin = at(start_time, '11:45');
  // She takes 07:00 to 11:45 of the open 07:00 to 12:00, and the last quarter of an hour stays
  // open. Her own 08:00 to 11:00 lies wholly within and is given up; 11:30 to 16:00 overlaps too
  // but reaches beyond, so she keeps it.
  await direction.save(['horaire', 'Modified', { id: libre, personne_id: 'ada', fin }]);
  assert.equal(db.one('horaire', { horaire_id, personne_id: null })!.debut, fin, 'the rest waits further');
  assert.deepEqual(
    [own, longer, libre].map((id) => db.one('horaire', { id })!.personne_id),
    [null, 'ada', 'ada'],
  );
  assert.equal([...db.notices].at(-1), 'ada, 2031-06-03, 08:00 à 11:00');
});

test('no other shift changes but those that she can not work any more, and these are named', async () => {
  const start_time = '2031-06-09T00:00:00';
  for (const id of ['ida', 'ines']) db.save('personne', { id, prenom: id, personne_type_id: 2, statut: 208 });
  const plan = (personne_id: string | null, debut: string, fin: string, more: object = {}) => {
    const hours = { debut: at(start_time, debut), fin: at(start_time, fin) };
    return db.save('horaire', { type: 0, start_time, personne_id, ...hours, ...more }).id!;
  };
  // A model that belongs to the given person. Whose model a shift comes from decides below whether
  // it counts as her own.
  const modele = (personne_generate_id: string) => db.save('horaire_base', { personne_generate_id }).id;
  const who = (...ids: readonly number[]) => ids.map((id) => db.one('horaire', { id })!.personne_id);

  const [own, soir] = [
    plan('ida', '08:00', '16:00', { horaire_base_id: modele('ida') }),
    plan(null, '15:30', '18:00'),
  ];
  // The two shifts overlap from 15:30 to 16:00, but her day reaches beyond the evening shift and
  // is therefore not taken from her.
  await direction.get(`/api/liste_rappel/remplace?horaireId=${soir}&personneId=ida`);
  assert.deepEqual(who(own, soir), ['ida', 'ida'], 'called for the evening, she keeps her day');

  const reunion = plan('ida', '09:00', '10:00');
  // Her model's shift is taken from her while a meeting stands within its hours. Deleting the
  // meeting must not hand it back.
  await direction.save(['horaire', 'Modified', { id: own, personne_id: null }]);
  await direction.save(['horaire', 'Deleted', { id: reunion }]);
  assert.deepEqual(who(own), [null], 'what was taken from her is not hers again by another change');

  // One of her own shifts fills the absence of a colleague.
  const horaire_id = plan('ines', '18:00', '20:00', {
    horairecode_id: db.save('horairecode', { type: 1 }).id,
  });
  const sien = plan('ida', '18:00', '20:00', { horaire_base_id: modele('ida'), horaire_id });
  // A shift from the model of ines that ida works: it too has to be open once ida has left.
  const pris = plan('ida', '06:00', '08:00', { horaire_base_id: modele('ines') });
  db.notices.clear();
  await direction.save(['personne', 'Modified', { id: 'ida', date_depart: day(-1, start_time) }]);
  assert.deepEqual(who(soir, sien, pris), [null, null, null], 'she has left the house');
  // The first notice is left out of the comparison; the others name each shift that was taken from
  // her, with its hours.
  assert.deepEqual([...db.notices].slice(1), [
    'ida, 2031-06-09, 15:30 à 18:00',
    'ida, 2031-06-09, 18:00 à 20:00',
    'ida, 2031-06-09, 06:00 à 08:00',
  ]);
  await direction.save(['horaire', 'Modified', { id: pris, personne_id: 'ines' }]);
  // What was opened by her leaving goes back to her, unless somebody has it by now: ines keeps the
  // early shift.
  await direction.save(['personne', 'Modified', { id: 'ida', date_depart: null }]);
  assert.deepEqual(who(soir, sien, pris), ['ida', 'ida', 'ines'], 'her last day was a slip');
});

test('whose absence of some hours is deleted has the whole shift of her model again, on several days too', async () => {
  const maladie = db.save('horairecode', { type: 1 }).id;
  const horaire_base_id = db.save('horaire_base', { personne_generate_id: 'eva' }).id;
  const { id: batch_id } = db.save('batch', {});
  // Each day has early hours of 07:00 to 09:00, with the code given here, and an absence of 09:00
  // to 12:00. Only the absence is in the batch.
  for (const [start_time, code] of [
    ['2031-06-04T00:00:00', null],
    ['2031-06-05T00:00:00', null],
    // She is away in the early morning too.
    ['2031-06-06T00:00:00', maladie],
  ] as const) {
    const row = { type: 0, start_time, personne_id: 'eva', horaire_base_id };
    const matin = { debut: at(start_time, '07:00'), fin: at(start_time, '09:00') };
    db.save('horaire', { ...row, ...matin, horairecode_id: code });
    const absence = { horairecode_id: maladie, debut: at(start_time, '09:00'), fin: at(start_time, '12:00') };
    db.save('batch_detail', { batch_id, int_value: db.save('horaire', { ...row, ...absence }).id });
  }
  await direction.get(`/api/horaires/update_batch?batchId=${batch_id}&delete=true`);
  const left = db.all('horaire', { horaire_base_id });
  // Nothing is written any more on the 4th and 5th, not even the early hours, so the model alone
  // counts. On the 6th she is still away until 09:00, so the rest of her shift has to stand as a
  // row of its own.
  assert.deepEqual(
    left.map((row) => [row.start_time!.slice(8, 10), row.horairecode_id === maladie, timeIn(row.debut)]),
    [
      ['06', true, '07:00'],
      ['06', false, '09:00'],
    ],
  );
});

test('a holiday awaits nobody who has her hours; what was written for it goes with it to its new day', async () => {
  const [before, after] = [day(35), day(36)];
  // The days are counted from today, so a holiday may already lie on one of them and has to go
  // first.
  db.remove('ferie', { date_ferie: [before, after] });
  const closing = db.save('ferie', { date_ferie: before });
  const horaire_periode_id = db.save('horaire_periode', {
    type: 0,
    date_debut: before,
    date_fin_periode: after,
  }).id;
  const { id: personne_id } = db.save('personne', { personne_type_id: 2, statut: 208 });
  const modele = { horaire_periode_id, personne_generate_id: personne_id, cycle_horaire: 7 };
  const { id: horaire_base_id } = db.save('horaire_base', modele);
  // The model has a shift on the weekday of each date, so without a holiday she would be expected
  // on both.
  for (const date of [before, after])
    db.save('horaire_base_modele', { horaire_base_id, semaine: 1, jour: new Date(date).getDay() });
  // Counts her entries in the answer for the first day.
  const asked = async (more: string) =>
    (
      await direction.get<{ personne_id: string }[]>(`/breeze/Breeze/horaire?paramDate=${before}${more}`)
    ).filter((row) => row.personne_id === personne_id).length;
  // Asked with type=ft for her alone, the holiday gives one entry; in the list of everyone she is
  // not awaited.
  assert.deepEqual([await asked(`&type=ft&personneId=${personne_id}`), await asked('')], [1, 0]);

  const { id: ferie } = db.one('horairecode', { description: 'Férié', type: 1 })!;
  const written = { type: 0, start_time: before, horairecode_id: ferie };
  // One holiday stands in the place of a shift of her model, the other belongs to no model. The
  // child's row of the same day bears another code and must stay where it is.
  const sien = db.save('horaire', { ...written, personne_id, horaire_base_id }).id;
  const enPlus = db.save('horaire', { ...written, personne_id: 'employe' }).id;
  db.save('horaire', { ...written, personne_id: 'enfant', horairecode_id: 242 });
  await direction.save(['ferie', 'Modified', { ...closing, date_ferie: after }, { date_ferie: before }]);
  // The first day is open again, so her model's shift is back in the list.
  assert.equal(await asked(''), 1);
  assert.equal(db.all('horaire', { start_time: before, personne_id: 'enfant' }).length, 1);
  assert.equal(db.all('horaire', { start_time: after, id: [sien, enPlus] }).length, 2);
  // On a day off there is no holiday in the place of a shift.
  const libre = day(40);
  // This day lies outside the model's period of two days. The row tied to the model is therefore
  // deleted, while the one without a model moves along.
  await direction.save(['ferie', 'Modified', { ...closing, date_ferie: libre }, { date_ferie: after }]);
  assert.deepEqual(
    db.all('horaire', { id: [sien, enPlus] }).map(({ id, start_time }) => [id, start_time]),
    [[enPlus, libre]],
  );
  await direction.save(['ferie', 'Deleted', { ...closing, date_ferie: libre }]);
  assert.equal(db.one('horaire', { id: enPlus }), undefined);
  // Nor is there where other hours are written in its place already: both would be paid.
  const { id } = db.save('ferie', { date_ferie: before });
  // Rows for her model stand on both days. Moving the first to the second would give her two
  // there, so just one may remain.
  for (const start_time of [before, after])
    db.save('horaire', { ...written, start_time, personne_id, horaire_base_id });
  await direction.save(['ferie', 'Modified', { id, date_ferie: after }, { date_ferie: before }]);
  assert.equal(db.all('horaire', { horaire_base_id }).length, 1);
  db.remove('horaire_periode', { id: horaire_periode_id });
});

test('on the last day of a long month, an employee still sees the whole month before it', async () => {
  const start_time = '2031-03-01T00:00:00';
  db.save('horaire', { personne_id: 'employe', type: 0, start_time });
  // Counting one month back from 31 March gives 31 February, which JavaScript turns into 3 March;
  // a range starting there would miss the shift of the 1st. Only Date is mocked, so real timers
  // still run during the request.
  mock.timers.enable({ apis: ['Date'], now: new Date('2031-03-31T10:00') });
  const visitor = await signIn('direction');
  const rows = await visitor.get<{ start_time: string }[]>('/breeze/Breeze/horaire?personneId=employe');
  // Restored before the assertion, so that a failing one does not leave the clock in 2031.
  mock.timers.reset();
  assert.ok(rows.some((row) => row.start_time === start_time));
});
