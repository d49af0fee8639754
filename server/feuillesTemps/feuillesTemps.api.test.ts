import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import { backend, hire, signIn } from '../testing.ts';
import { day, monday } from '../time.ts';

const direction = await signIn('direction');
const educatrice = await signIn('educatrice');
const db = backend.databases.cpe;

const id = db.one('personne', { usager: 'educatrice@demo.example' })!.id!;
const work = db.one('horairecode', { code: 'TR' })!.id;
/** Far from the demonstration's timesheets; her model ends before. */
const [start, end] = ['2031-01-06', '2031-01-19'];
const period = { paramDateDebut: start, paramDateFin: end, employes: [id] };
const at = (date: string, time = '00:00') => `${date}T${time}:00`;
db.atomic(() => {
  for (const date of ['2031-01-06', '2031-01-07']) {
    db.save('horaire', {
      personne_id: id,
      type: 0,
      start_time: at(date),
      debut: at(date, '08:00'),
      fin: at(date, '16:30'),
      pause: 0.5,
      horairecode_id: work,
      installation_id: 100,
      fonction_id: 1000,
    });
  }
  db.save('presence_histo', {
    personne_id: id,
    installation_id: 100,
    statut: 0,
    start_time: at('2031-01-08', '07:58'),
    end_time: at('2031-01-08', '16:05'),
  });
});

const rows = () =>
  db
    .all('presence_ft', { personne_id: id })
    .filter(({ start_time }) => start_time! >= start)
    .map(
      ({ start_time, type_ft, approuve_cpe }) =>
        `${start_time!.slice(8, 10)}${type_ft ? 'e' : approuve_cpe ? 'A' : 'o'}`,
    )
    .sort()
    .join(' ');
const summary = async (visitor = direction) => {
  const query = `personneId=${id}&paramDateDebut=${start}&paramDateFin=${end}`;
  const [state] = await visitor.get<Record<string, unknown>[]>(`/api/horaires/summary_ft?${query}`);
  return state!;
};
const note = (row: number, visitor = direction) =>
  visitor.save(['presence_ft', 'Modified', { id: row, note_employe: 'Oubli' }, { note_employe: null }]);

test('an employee copies schedule and presences, submits, and can change nothing more until it is given back', async () => {
  const own = { personneId: id, startPeriod: at(start), endPeriod: at(end) };
  await educatrice.post('/api/horaires/copy_horaire', own);
  await educatrice.post('/api/horaires/copy_horaire', own);
  assert.equal(rows(), '06e 07e');
  const planned = {
    hasFtEmpl: true,
    locked: false,
    dureeEmpl: '16h',
    dureeHoraire: '16h',
    dureePuces: '8h07',
    asPlanned: true,
  };
  assert.deepEqual({ ...(await summary()), ...planned }, await summary());
  await educatrice.post('/api/horaires/copy_presence', { ...own, fonctionId: 1000, horaireCodeId: work });
  assert.equal(rows(), '06e 07e 08e');
  assert.equal((await summary())['asPlanned'], false);

  const first = db.one('presence_ft', { personne_id: id, start_time: at(start) })!.id!;
  await note(first);
  await educatrice.post('/api/horaires/lock_ft', period);
  assert.equal(rows(), '06e 06o 07e 07o 08e 08o');
  await assert.rejects(note(first), { status: 403 });
  const status = () => educatrice.get(`/api/horaires/status?date=${start}`);
  const weeks = (...states: number[]) =>
    states.map((state, i) => ({ start_week: at(i ? '2031-01-13' : start), status: state }));
  assert.deepEqual(await status(), weeks(2, 2));

  await direction.post('/api/horaires/approve_all_ft', period);
  assert.equal(rows(), '06A 06e 07A 07e 08A 08e');
  assert.deepEqual(await status(), weeks(3, 2));
  await direction.post('/api/horaires/transfert_all_ft', period);
  await direction.post('/api/horaires/cancel_transfert_ft', period);
  await direction.post('/api/horaires/unlock_ft', period);
  assert.equal(rows(), '06e 07e 08e');
  await note(first);
});

test('who leaves after a vacation has a timesheet until the day on which her file was closed, and none later', async () => {
  const { id } = db.save('personne', { nom: 'Adieu', personne_type_id: 2, statut: 208 });
  for (const offset of [0, 1, 14]) {
    const hours = { debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
    db.save('horaire', {
      personne_id: id,
      type: 0,
      start_time: day(offset),
      horairecode_id: db.one('horairecode', { code: 'VA' })!.id,
      ...hours,
    });
  }
  const planned = async (from: number, to: number) => {
    const days = `paramDateDebut=${day(from).slice(0, 10)}&paramDateFin=${day(to).slice(0, 10)}`;
    const all = await direction.get<{ personneId: string; dureeHoraire: string }[]>(
      `/api/horaires/summary_ft?${days}`,
    );
    return all.find(({ personneId }) => personneId === id)?.dureeHoraire;
  };
  assert.deepEqual([await planned(0, 1), await planned(14, 15)], ['16h', '8h']);
  db.save('personne', { id, statut: 209 });
  assert.deepEqual([await planned(0, 1), await planned(14, 15)], ['8h', undefined]);
  db.save('personne', { id, statut: 208 });
  assert.equal(await planned(0, 1), '16h');
});

test('a pause takes no more than its shift', async () => {
  const date = '2031-02-03';
  const hours = { debut: at(date, '08:00'), fin: at(date, '16:00'), start_time: at(date) };
  const save = (pause_non_remu: number) =>
    educatrice.save([
      'presence_ft',
      'Added',
      { id: -1, personne_id: id, type_ft: 1, statut: 1, ...hours, pause_non_remu },
    ]);
  await assert.rejects(save(30));
  await assert.rejects(save(8));
  await save(7.5);
  db.remove('presence_ft', { personne_id: id, start_time: at(date) });
});

test('what a manager completes is submitted at once', async () => {
  await educatrice.post('/api/horaires/load_default_data_ft', {
    personneId: id,
    autoComplete: true,
    dateDebut: start,
    dateFin: end,
  });
  db.remove('presence_ft', { personne_id: id, start_time: [at('2031-01-07'), at('2031-01-08')] });
  await direction.post('/api/horaires/load_default_data_ft_auto', {
    personneId: id,
    autoComplete: true,
    dateDebut: start,
    dateFin: end,
    horaire: true,
    presence: false,
  });
  assert.equal(rows(), '06e 06o 07e 07o');
  assert.equal((await summary())['locked'], true);
});

test('presences are copied as they come; what was changed, removed or typed in by hand stays so', async () => {
  const days = ['2031-04-07', '2031-04-08', '2031-04-09', '2031-04-10'];
  const stay = (date: string, from: string, to: string) =>
    db.save('presence_histo', {
      personne_id: id,
      statut: 0,
      start_time: at(date, from),
      end_time: at(date, to),
    });
  const own = { personneId: id, startPeriod: at(days[0]!), endPeriod: at(days[3]!) };
  const copied = async () => {
    await educatrice.post('/api/horaires/copy_presence', own);
    return days.map((date) =>
      db
        .all('presence_ft', { personne_id: id, start_time: at(date) })
        .map(({ debut, statut }) => `${statut ? '' : '-'}${debut!.slice(11, 13)}`)
        .join(' '),
    );
  };
  db.save('presence_ft', {
    personne_id: id,
    type_ft: 1,
    statut: 1,
    start_time: at(days[3]!),
    debut: at(days[3]!, '09:00'),
  });
  for (const date of days) stay(date, '07:58', '12:00');
  assert.deepEqual(await copied(), ['07', '07', '07', '09']);
  const [changed, removed] = [1, 2].map((day) =>
    db.one('presence_ft', { personne_id: id, start_time: at(days[day]!) })!,
  );
  db.save('presence_ft', { id: changed!.id, fin: at(days[1]!, '17:00') });
  for (const date of days) stay(date, '13:00', '16:05');
  assert.deepEqual(await copied(), ['07 13', '07', '07 13', '09']);
  // She had come earlier, and not in the afternoon.
  const [first, second] = db.all('presence_histo', {
    personne_id: id,
    start_time: [at(days[0]!, '07:58'), at(days[0]!, '13:00')],
  });
  db.save('presence_histo', { id: first!.id, start_time: at(days[0]!, '06:58') });
  db.remove('presence_histo', { id: second!.id });
  assert.equal((await copied())[0], '06');
  db.save('presence_ft', { id: removed!.id, statut: 0 });
  assert.deepEqual((await copied())[2], '-07 13');
  db.save('presence_ft', {
    id: db.one('presence_ft', { start_time: at(days[2]!), statut: 1 })!.id,
    statut: 0,
  });
  assert.deepEqual((await copied())[2], '-07 -13 07 13');
});

test('a copied day goes with the schedule until its employee changes it', async () => {
  const days = ['2031-05-05', '2031-05-06', '2031-05-07'];
  const leave = db.one('horairecode', { code: 'VA' })!.id;
  const planned = days.map((date) =>
    db.save('horaire', {
      personne_id: id,
      type: 0,
      start_time: at(date),
      horairecode_id: work,
      debut: at(date, '08:00'),
      fin: at(date, '16:30'),
      pause: 0.5,
    }),
  );
  const own = { personneId: id, dateDebut: at(days[0]!), dateFin: at(days[2]!), autoComplete: true };
  const opened = async () => {
    await educatrice.post('/api/horaires/load_default_data_ft', own);
    return codes();
  };
  const codes = () =>
    days.map((date) =>
      db.all('presence_ft', { personne_id: id, start_time: at(date) }).map((row) => row.horairecode_id),
    );
  assert.deepEqual(await opened(), [[work], [work], [work]]);
  // Her schedule says nothing of her function, of which she has one.
  assert.equal(db.one('presence_ft', { personne_id: id, start_time: at(days[0]!) })!.fonction_id, 1000);
  const changed = db.one('presence_ft', { personne_id: id, start_time: at(days[1]!) })!;
  db.save('presence_ft', { id: changed.id, fin: at(days[1]!, '17:00') });
  for (const row of planned.slice(0, 2)) db.save('horaire', { id: row.id, horairecode_id: leave });
  db.remove('horaire', { id: planned[2]!.id });
  assert.deepEqual(codes(), [[leave], [work], []]);
  assert.deepEqual(await opened(), [[leave], [work], []]);
});

for (const [how, change, left] of [
  ['whose last day is written down late', { date_depart: day(-3) }, [-3, -1]],
  ['whose file is closed today', { statut: 209 }, [-3, -2, -1]],
] as const)
  test(`${how} keeps the hours until then, and those that she has noted herself`, async () => {
    const { id: personneId } = db.save('personne', { nom: 'Partie', personne_type_id: 2, statut: 208 });
    const dates = [-3, -2, -1, 1].map((offset) => day(offset));
    for (const start_time of dates) {
      const hours = { debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
      db.save('horaire', { type: 0, personne_id: personneId, start_time, horairecode_id: work, ...hours });
    }
    const asked = { personneId, dateDebut: dates[0], dateFin: dates[3], autoComplete: true };
    await direction.post('/api/horaires/load_default_data_ft', asked);
    const noted = () => db.all('presence_ft', { personne_id: personneId });
    db.save('presence_ft', { id: noted()[2]!.id, note_employe: 'Ménage du local' });
    await direction.save(['personne', 'Modified', { id: personneId, ...change }]);
    assert.deepEqual(
      noted().map(({ start_time }) => start_time),
      left.map((offset) => day(offset)),
    );
  });

test('of a day in two shifts, the one that she has deleted does not come back with the next copy, a new one does', async () => {
  const { id: personneId } = db.save('personne', { nom: 'Scindée', personne_type_id: 2, statut: 208 });
  const plan = (from: string, to: string) =>
    db.save('horaire', {
      personne_id: personneId,
      type: 0,
      start_time: at('2031-10-06'),
      horairecode_id: work,
      debut: at('2000-01-01', from),
      fin: at('2000-01-01', to),
    });
  const noted = () =>
    db.all('presence_ft', { personne_id: personneId }).map(({ debut }) => debut!.slice(11, 13));
  const copied = async () => {
    const days = { startPeriod: at('2031-10-06'), endPeriod: at('2031-10-06') };
    await direction.post('/api/horaires/copy_horaire', { personneId, ...days });
    return noted();
  };
  const { id: first } = plan('06:00', '11:00');
  plan('14:00', '16:00');
  assert.deepEqual(await copied(), ['06', '14']);
  await direction.save(['presence_ft', 'Deleted', db.all('presence_ft', { personne_id: personneId })[1]!]);
  db.save('horaire', { id: first, debut: at('2000-01-01', '07:00') });
  assert.deepEqual(noted(), ['07'], 'nor with a schedule that changes');
  plan('18:00', '19:00');
  assert.deepEqual(await copied(), ['07', '18']);
  db.remove('presence_ft', { personne_id: personneId });
  assert.deepEqual(await copied(), ['07', '14', '18']);
});

test('a shift that somebody else has after all leaves the timesheet, unless its employee has changed that day', async () => {
  const [one, two, three] = [day(-3), day(-2), day(5)];
  const hired = ['Prévue', 'Venue'].map(
    (nom) => db.save('personne', { nom, personne_type_id: 2, statut: 208 }).id!,
  );
  const [personneId, other] = hired;
  const rows = [one, two, three].map((start_time) => {
    const hours = { debut: '2000-01-01T08:00:00', fin: '2000-01-01T16:00:00' };
    return db.save('horaire', {
      type: 0,
      personne_id: personneId,
      start_time,
      horairecode_id: work,
      ...hours,
    });
  });
  const asked = { personneId, dateDebut: one, dateFin: three, autoComplete: true };
  await direction.post('/api/horaires/load_default_data_ft', asked);
  const noted = () => db.all('presence_ft', { personne_id: personneId });
  assert.equal(noted().length, 3);
  db.save('presence_ft', { id: noted()[1]!.id, note_employe: 'Réunion' });
  const dates = async (personne_id = other) => {
    for (const { id } of rows) await direction.save(['horaire', 'Modified', { id, personne_id }]);
    return noted()
      .map(({ start_time }) => start_time)
      .sort();
  };
  assert.deepEqual(await dates(), [two]);
  assert.deepEqual(await dates(personneId), [one, two, three], 'a mistake that is taken back costs no hours');
});

test('a model that is changed leaves the hours of past days on the timesheet, a holiday does not', async () => {
  const { id: personneId } = db.save('personne', { nom: 'Modèle', personne_type_id: 2, statut: 208 });
  const [past, next] = [monday(day(-7)), monday(day(7))];
  db.remove('ferie', { date_ferie: [past, next] });
  const { id: horaire_periode_id } = db.save('horaire_periode', {
    type: 0,
    date_debut: past,
    date_fin_periode: day(6, next),
  });
  const { id: horaire_base_id } = db.save('horaire_base', {
    horaire_periode_id,
    personne_generate_id: personneId,
    cycle_horaire: 7,
    debut_rotation: 1,
  });
  const { id: jour } = db.save('horaire_base_modele', {
    horaire_base_id,
    semaine: 1,
    jour: 1,
    horairecode_id: work,
    personne_id: personneId,
    debut: '2000-01-01T08:00:00',
    fin: '2000-01-01T16:00:00',
  });
  const noted = (start_time: string) => db.one('presence_ft', { personne_id: personneId, start_time });
  const now = () => [past, next].map((date) => noted(date)?.debut?.slice(11, 16));
  const hours = async () => {
    const asked = { personneId, dateDebut: past, dateFin: day(6, next), autoComplete: true };
    await direction.post('/api/horaires/load_default_data_ft', asked);
    return now();
  };
  assert.deepEqual(await hours(), ['08:00', '08:00']);
  db.save('horaire_base_modele', { id: jour, debut: '2000-01-01T09:00:00' });
  assert.deepEqual(now(), ['08:00', '09:00'], 'she may open it again when that day is over');
  assert.deepEqual(await hours(), ['08:00', '09:00']);
  // A holiday that was forgotten, and one that was entered on the wrong day.
  const codes = async () => {
    await hours();
    return db
      .all('presence_ft', { personne_id: personneId, start_time: past })
      .map((row) => row.horairecode_id);
  };
  const ferie = db.save('ferie', { date_ferie: past });
  assert.deepEqual(await codes(), [db.one('horairecode', { description: 'Férié', type: 1 })!.id]);
  db.remove('ferie', { id: ferie.id });
  assert.deepEqual(await codes(), [work]);
  db.remove('horaire_periode', { id: horaire_periode_id });
});

test('a manager also completes a timesheet that was submitted with days missing', async () => {
  const period = { personneId: id, dateDebut: '2031-05-05', dateFin: '2031-05-18' };
  const values = { personne_id: id, type_ft: 1, statut: 1, start_time: at('2031-05-13') };
  db.save('presence_ft', values);
  // The first one began a week earlier.
  for (const [paramDateDebut, paramDateFin] of [
    ['2031-04-28', '2031-05-11'],
    [period.dateDebut, period.dateFin],
  ]) {
    await educatrice.post('/api/horaires/lock_ft', { employes: [id], paramDateDebut, paramDateFin });
  }
  assert.equal(db.all('presence_ft', { ...values, type_ft: 0 }).length, 1);
  db.save('presence_histo', {
    personne_id: id,
    statut: 0,
    start_time: at('2031-05-06', '08:00'),
    end_time: at('2031-05-06', '12:00'),
  });
  await direction.post('/api/horaires/load_default_data_ft_auto', { ...period, presence: true });
  const rows = db.all('presence_ft', { personne_id: id, start_time: at('2031-05-06') });
  assert.deepEqual(
    rows.map(({ type_ft, approuve_employe }) => [type_ft, approuve_employe]),
    [
      [1, true],
      [0, true],
    ],
  );
  const before = db.save('presence_ft', { ...values, start_time: at('2031-05-01') });
  for (const row of [rows[0]!, before]) {
    await assert.rejects(note(row.id!, educatrice), { status: 403 });
  }
});

test('a day that a manager approved hides neither the hours that an employee has yet to submit, nor closes her weeks', async () => {
  const values = {
    personne_id: id,
    statut: 1,
    debut: at(start, '08:00'),
    fin: at(start, '12:00'),
    horairecode_id: work,
    installation_id: 100,
  };
  const [first, second, last] = ['2031-09-01', '2031-09-02', '2031-09-14'];
  const days = { employes: [id], paramDateDebut: first, paramDateFin: last };
  const state = async () => {
    const query = `personneId=${id}&paramDateDebut=${first}&paramDateFin=${last}`;
    const [found] = await direction.get<{ approuve: boolean }[]>(`/api/horaires/summary_ft?${query}`);
    const [week] = await educatrice.get<{ status: number }[]>(`/api/horaires/status?date=${first}`);
    return [found!.approuve, week!.status];
  };
  const whole = { ...values, fonction_id: 1000 };
  db.save('presence_ft', { ...whole, type_ft: 0, approuve_cpe: true, start_time: at(first!) });
  assert.deepEqual(await state(), [true, 1]);
  db.save('presence_ft', { ...values, type_ft: 1, start_time: at(second!) });
  assert.deepEqual(await state(), [false, 1]);
  await educatrice.post('/api/horaires/lock_ft', days);
  assert.deepEqual(await state(), [false, 2]);
  // Without her function, payroll could not tell what the hours are worth.
  await direction.post('/api/horaires/approve_all_ft', days);
  assert.deepEqual(await state(), [false, 2]);
  const official = { personne_id: id, type_ft: 0, start_time: at(second!) };
  db.save('presence_ft', { id: db.one('presence_ft', official)!.id, fonction_id: 1000 });
  await direction.post('/api/horaires/approve_all_ft', days);
  assert.deepEqual(await state(), [true, 3]);
});

test('what an employee adds to a day that payroll has is submitted too, and her manager sees it', async () => {
  const date = '2031-08-04';
  const hours = (from: string, to: string) => ({
    personne_id: id,
    start_time: at(date),
    debut: at(date, from),
    fin: at(date, to),
    horairecode_id: work,
    installation_id: 100,
    fonction_id: 1000,
  });
  db.save('horaire', { ...hours('08:00', '16:00'), type: 0 });
  const paid = { type_ft: 0, statut: 1, approuve_cpe: true, export: 2 };
  db.save('presence_ft', { ...hours('08:00', '16:00'), ...paid });
  db.save('presence_ft', { ...hours('08:00', '16:00'), type_ft: 1, statut: 1 });
  db.save('presence_ft', { ...hours('16:00', '18:00'), type_ft: 1, statut: 1 });
  const days = { employes: [id], paramDateDebut: date, paramDateFin: date };
  await educatrice.post('/api/horaires/lock_ft', days);
  const official = db.all('presence_ft', { personne_id: id, type_ft: 0, start_time: at(date) });
  assert.deepEqual(
    official.map((row) => [row.debut!.slice(11, 16), row.export, row.approuve_cpe]),
    [
      ['08:00', 2, true],
      ['16:00', 0, false],
    ],
  );
  db.remove('presence_ft', { id: official[1]!.id });
  db.save('presence_ft', { id: official[0]!.id, approuve_cpe: false });
  const query = `personneId=${id}&paramDateDebut=${date}&paramDateFin=${date}`;
  const [state] = await direction.get<{ asPlanned: boolean }[]>(`/api/horaires/summary_ft?${query}`);
  assert.equal(state!.asPlanned, false);
});

test('who completes a timesheet adds nothing to a day that a manager has written, but what its employee has said', async () => {
  const { id: personne_id } = db.save('personne', { nom: 'Coupée', personne_type_id: 2, statut: 208 });
  const date = '2031-08-05';
  const hours = (from: string, to: string) => ({
    ...{ personne_id, start_time: at(date), debut: at(date, from), fin: at(date, to), horairecode_id: work },
    ...{ installation_id: 100, fonction_id: 1000 },
  });
  const [morning, afternoon] = [hours('08:00', '12:00'), hours('13:00', '17:00')];
  for (const shift of [morning, afternoon]) db.save('horaire', { ...shift, type: 0 });
  db.save('presence_ft', { ...morning, type_ft: 0, statut: 1, approuve_cpe: true, export: 2 });
  const complete = async () => {
    const period = { personneId: personne_id, dateDebut: date, dateFin: date };
    await direction.post('/api/horaires/load_default_data_ft_auto', { ...period, horaire: true });
    return db.all('presence_ft', { personne_id, type_ft: 0 }).map((row) => row.fin!.slice(11, 13));
  };
  assert.deepEqual(await complete(), ['12']);
  const days = { employes: [personne_id], paramDateDebut: date, paramDateFin: date };
  await direction.post('/api/horaires/unlock_ft', days);
  assert.deepEqual(await complete(), ['12'], 'given back, and not looked at');
  await direction.post('/api/horaires/unlock_ft', days);
  const own = db.one('presence_ft', { personne_id, type_ft: 1, debut: afternoon.debut })!;
  db.save('presence_ft', { id: own.id, fin: at(date, '15:00') });
  assert.deepEqual(await complete(), ['12', '15']);
});

test('who has left shows in the periods that she worked in: payroll owes her the last days', async () => {
  const { id: left } = db.save('personne', { nom: 'Partie', personne_type_id: 2, statut: 220 });
  const day = {
    start_time: at('2031-10-06'),
    debut: at('2031-10-06', '08:00'),
    fin: at('2031-10-06', '12:00'),
  };
  db.save('presence_ft', { ...day, personne_id: left, type_ft: 0, statut: 1, approuve_cpe: true });
  const shows = async (date: string) => {
    const query = `paramDateDebut=${date}&paramDateFin=${date}`;
    const found = await direction.get<{ personneId: string }[]>(`/api/horaires/summary_ft?${query}`);
    return found.some(({ personneId }) => personneId === left);
  };
  assert.deepEqual([await shows('2031-10-06'), await shows('2031-10-07')], [true, false]);
});

test('payroll gets each approved row once, a changed day again, and a removed row never', async () => {
  const date = '2031-07-08';
  const ids = [{}, { export: 2 }, { export: 5 }, { statut: 0 }, { approuve_cpe: false }].map(
    (values) =>
      db.save('presence_ft', {
        personne_id: id,
        type_ft: 0,
        statut: 1,
        approuve_cpe: true,
        start_time: at(date),
        ...values,
      }).id!,
  );
  const states = () => ids.map((row) => db.one('presence_ft', { id: row })!.export ?? 0);
  const days = { employes: [id], paramDateDebut: date, paramDateFin: date };
  await direction.post('/api/horaires/transfert_all_ft', days);
  assert.deepEqual(states(), [1, 2, 1, 0, 0]);
  // Stopped, the export leaves what payroll knows: an hour that it has in another form is no new one.
  await direction.post('/api/horaires/cancel_all_transfert_ft', {});
  assert.deepEqual(states(), [0, 2, 5, 0, 0]);
  await direction.post('/api/horaires/transfert_all_ft', days);
  db.remove('presence_ft', { id: ids.pop() });
  for (const row of [ids[0]!, ids[2]!]) db.save('presence_ft', { id: row, export: 2 });
  const query = `personneId=${id}&paramDateDebut=${date}&paramDateFin=${date}`;
  const [state] = await direction.get<{ transfert: boolean }[]>(`/api/horaires/summary_ft?${query}`);
  assert.equal(state!.transfert, true);
});

test('the report of timesheets is a real document, for managers', async () => {
  const options = { DateDebut: start, DateFin: end, EmployeId: ['all'], IsAfficherSignature: true };
  for (const TypeAffichage of ['Verticale', 'Horizontale']) {
    const address = `/api/horaires/getRapportFt?reportParams=${encodeURIComponent(JSON.stringify({ ...options, TypeAffichage }))}`;
    const { name, content } = await direction.file(address);
    assert.equal(name, 'Feuilles de temps.pdf');
    assert.equal(content.subarray(0, 5).toString(), '%PDF-');
    await assert.rejects(educatrice.file(address), { status: 400 });
  }
});

test('employees manage their own timesheet alone', async () => {
  const [other] = db.all('personne', { personne_type_id: 2 }).filter((person) => person.id !== id);
  await assert.rejects(educatrice.post('/api/horaires/lock_ft', { ...period, employes: [other!.id] }), {
    status: 400,
  });
  await assert.rejects(educatrice.post('/api/horaires/approve_all_ft', period), { status: 400 });
  const official = db.save('presence_ft', { personne_id: id, type_ft: 0, start_time: at('2031-06-02') });
  const foreign = db.save('presence_ft', {
    personne_id: other!.id,
    type_ft: 1,
    start_time: at('2031-06-02'),
  });
  for (const row of [official, foreign]) {
    await assert.rejects(note(row.id!, educatrice), { status: 403 });
    await note(row.id!);
  }
  const added = (type_ft: number) =>
    educatrice.save([
      'presence_ft',
      'Added',
      { id: -1, personne_id: id, statut: 1, type_ft, start_time: at('2031-06-03') },
    ]);
  await added(1);
  await assert.rejects(added(0), { status: 403 });
  const query = `paramDateDebut=${start}&paramDateFin=${end}`;
  const seen = await educatrice.get<{ personneId: string }[]>(`/api/horaires/summary_ft?${query}`);
  assert.deepEqual(
    seen.map(({ personneId }) => personneId),
    [id],
  );
});

test('who works in the office alone keeps a timesheet too', async () => {
  const { id: personne_id, visitor } = await hire([droit.bureau]);
  const row = { id: -1, personne_id, statut: 1, type_ft: 1, start_time: at('2031-06-03') };
  await visitor.save(['presence_ft', 'Added', row]);
  assert.equal(db.all('presence_ft', { personne_id }).length, 1);
});

test('with a period come the older rows that the hour banks still count', async () => {
  const taken = db.one('horairecode', { code: 'RT' })!.id;
  db.atomic(() => {
    const { id: banque_id } = db.save('banque', { description: 'Essai' });
    db.save('banque_calcul', { banque_id, horairecode_id: taken, type: -1 });
    for (const date of ['2032-01-01', '2032-02-01']) {
      db.save('educatrice_banque', { personne_id: 'b', banque_id, date_solde: at(date, '14:05'), solde: 0 });
    }
    for (const [date, type_ft, horairecode_id, statut = 1] of [
      ['2032-01-15', 0, taken],
      ['2032-02-01', 0, taken],
      ['2032-02-11', 1, taken],
      ['2032-02-12', 1, taken],
      ['2032-02-12', 0, work],
      ['2032-02-13', 0, taken, 0],
      ['2032-03-03', 0, work],
    ] as const) {
      db.save('presence_ft', { personne_id: 'b', start_time: at(date), type_ft, horairecode_id, statut });
    }
  });
  const given = async (first: string) => {
    const found = await direction.get<{ start_time: string }[]>(
      `/breeze/Breeze/presence_ft?employeId=b&start=${first}&end=2032-03-14`,
    );
    return found.map(({ start_time }) => start_time.slice(5, 10));
  };
  assert.deepEqual(await given('2032-03-01'), ['02-01', '02-11', '03-03']);
  assert.equal((await given('2032-02-01'))[0], '01-15');
  const all = await direction.get<{ personne_id: string; start_time: string }[]>(
    '/breeze/Breeze/presence_ft?start=2032-03-01&end=2032-03-14',
  );
  const earlier = all.filter(({ personne_id }) => personne_id === 'b')[0]!;
  assert.equal(earlier.start_time.slice(5, 10), '01-15');
});

test('the recall list: who can take the shift, the others with what speaks against them', async () => {
  const monday = '2031-02-03';
  const shift = {
    type: 0,
    start_time: at(monday),
    debut: at(monday, '08:00'),
    fin: at(monday, '16:30'),
    pause: 0.5,
    installation_id: 100,
  };
  const candidate = (
    name: string,
    hours: number,
    { debut = 'PT7H', fin = 'PT18H', lundi = 1, site = 100 } = {},
  ) => {
    db.save('personne', { id: name, nom: name, personne_type_id: 2, statut: 208 });
    db.save('educatrice', {
      personne_id: name,
      liste_rappel: 1,
      lundi,
      lundi_debut: debut,
      lundi_fin: fin,
    });
    db.save('educatrice_anciennete', { personne_id: name, cumul: hours });
    db.save('educatrice_installation', { personne_id: name, installation_id: site });
  };
  const { id: absence } = db.atomic(() => {
    candidate('junior', 100);
    candidate('senior', 9000);
    candidate('tardive', 200, { debut: 'PT10H' });
    candidate('absente', 300, { lundi: 0 });
    candidate('ailleurs', 400, { site: 101 });
    candidate('occupee', 500);
    candidate('future', 50);
    db.save('personne', { id: 'future', date_embauche: at('2031-12-01') });
    db.save('horaire', { ...shift, personne_id: 'occupee', horairecode_id: work });
    return db.save('horaire', { ...shift, personne_id: id });
  });
  type Row = {
    personne: { nom: string };
    liste_rappel_detail: { description: string; remplacement_possible: boolean }[];
  };
  const list = async (switches = '', horaireId = absence) => {
    const found = await direction.get<Row[]>(
      `/breeze/Breeze/liste_rappel?horaireId=${horaireId}&$expand=liste_rappel_detail,personne${switches}`,
    );
    const names = ['junior', 'senior', 'tardive', 'absente', 'ailleurs', 'occupee', 'soir', 'future'];
    return found
      .filter(({ personne }) => names.includes(personne.nom))
      .map(
        ({ personne, liste_rappel_detail: [remark] }) =>
          `${personne.nom}${remark!.remplacement_possible ? '' : ` (${remark!.description})`}`,
      );
  };
  assert.deepEqual(await list(), ['senior', 'junior']);
  assert.deepEqual(await list('&contrainte_horaire=true&non_dispo=true'), [
    'senior',
    'absente (Non disponible ce jour-là)',
    'tardive (Disponible de 10:00 à 18:00 seulement)',
    'junior',
  ]);
  assert.deepEqual(await list('&travaille_deja=true&autre_installation=true'), [
    'senior',
    "occupee (Déjà à l'horaire de 08:00 à 16:30)",
    'ailleurs (Ne travaille pas à cette installation)',
    'junior',
  ]);

  const evening = db.atomic(() => {
    candidate('soir', 600, { debut: 'PT15H', fin: 'PT0S' });
    const fin = at('2031-02-04');
    return db.save('horaire', { ...shift, debut: at(monday, '16:00'), fin }).id;
  });
  assert.deepEqual(await list('', evening), ['soir']);

  const replace = (personne: string, horaireId = absence) =>
    direction.get(`/api/liste_rappel/remplace?horaireId=${horaireId}&personneId=${personne}`);
  assert.deepEqual([await replace('soir', evening), await replace('soir', evening)], ['true', 'true']);
  assert.equal(db.all('horaire', { personne_id: 'soir' }).length, 1);
  assert.equal(await replace('senior'), 'true');
  assert.equal(await replace('junior'), 'false');
  const [replacement] = db.all('horaire', { horaire_id: absence });
  assert.deepEqual([replacement!.personne_id, replacement!.debut], ['senior', shift.debut]);
  assert.ok(!(await list()).includes('senior'));
});

test('of two managers who save one day at once, the second is told', async () => {
  const hours = {
    start_time: at('2031-03-03'),
    debut: at('2031-03-03', '08:00'),
    fin: at('2031-03-03', '16:00'),
  };
  const added = { id: -1, personne_id: id, type_ft: 0, statut: 1, horairecode_id: work, ...hours };
  const add = () => direction.save(['presence_ft', 'Added', added]);
  await add();
  await assert.rejects(add(), { status: 403 });
  const { id: row } = db.one('presence_ft', { personne_id: id, start_time: hours.start_time })!;
  const leavesAt = (time: string) =>
    direction.save(['presence_ft', 'Modified', { id: row, fin: at('2031-03-03', time) }, { fin: hours.fin }]);
  await leavesAt('15:00');
  await leavesAt('15:00');
  await assert.rejects(leavesAt('17:00'), { status: 403 });
  assert.equal(db.one('presence_ft', { id: row })!.fin, at('2031-03-03', '15:00'));

  const { id: solde } = db.save('educatrice_banque', { personne_id: id, solde: 60 });
  const corrects = (minutes: number) =>
    direction.save(['educatrice_banque', 'Modified', { id: solde, solde: minutes }, { solde: 60 }]);
  await corrects(90);
  await assert.rejects(corrects(120), { status: 403 });
});
