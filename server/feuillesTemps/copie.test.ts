import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Row } from '#domain/entities/index';
import { backend, inAnyOrder, signIn } from '../testing.ts';
import { at, day, timeIn } from '../time.ts';
import { planned } from './feuillesTemps.ts';

const db = backend.databases.cpe;
const direction = await signIn('direction');
const work = db.one('horairecode', { code: 'TR' })!.id;

const dates = [-3, -2, -1, 0, 1, 2].map((offset) => day(offset));
db.remove('ferie', { date_ferie: dates });
const periode = { type: 0, date_debut: dates[0]!, date_fin_periode: dates.at(-1)! };
const horaire_periode_id = db.save('horaire_periode', periode).id;
const hours = (debut: string, fin: string) => ({
  horairecode_id: work,
  debut: `2000-01-01T${debut}:00`,
  fin: `2000-01-01T${fin}:00`,
});

/** Somebody who works by a model every day, and has opened her timesheet; `isLate`: once before she had the model, too. */
async function employee({ isLate = false } = {}) {
  const personneId = db.save('personne', { nom: 'Copiée', personne_type_id: 2, statut: 208 }).id!;
  const follow = (debut: string, fin: string) => {
    const modele = { horaire_periode_id, personne_generate_id: personneId, cycle_horaire: 7 };
    const base = db.save('horaire_base', modele);
    const jours = [0, 1, 2, 3, 4, 5, 6].map((jour) =>
      db.save('horaire_base_modele', { horaire_base_id: base.id, semaine: 1, jour, ...hours(debut, fin) }),
    );
    return { base, jours };
  };
  const open = () =>
    direction.post('/api/horaires/load_default_data_ft', {
      personneId,
      dateDebut: dates[0],
      dateFin: dates.at(-1),
      autoComplete: true,
    });
  const noted = () =>
    dates.map((start_time) =>
      db
        .all('presence_ft', { personne_id: personneId, type_ft: 1, start_time })
        .map(({ debut }) => timeIn(debut))
        .join(' '),
    );
  const change = (values: Partial<Row<'personne'>>) =>
    direction.save(['personne', 'Modified', { id: personneId, ...values }]);
  if (isLate) await open();
  const modele = follow('08:00', '16:00');
  await open();
  return { personneId, ...modele, follow, open, noted, change };
}
type Employee = Awaited<ReturnType<typeof employee>>;

for (const [how, change, later] of [
  [
    'changed',
    ({ jours }) =>
      direction.save(
        ...jours.map(
          ({ id }) => ['horaire_base_modele', 'Modified', { id, ...hours('09:00', '16:00') }] as const,
        ),
      ),
    '09:00',
  ],
  [
    'deleted, with another one in its place',
    async ({ base, jours, follow }) => {
      const days = jours.map((row) => ['horaire_base_modele', 'Deleted', row] as const);
      await direction.save(...days, ['horaire_base', 'Deleted', base]);
      follow('10:00', '16:00');
    },
    '10:00',
  ],
  [
    'taken from her',
    ({ base }) => direction.save(['horaire_base', 'Modified', { id: base.id, personne_generate_id: null }]),
    '',
  ],
] as const satisfies [string, (employee: Employee) => Promise<unknown>, string][])
  test(`a model that is ${how} says nothing of hours that were worked by it, whatever is corrected afterwards`, async () => {
    const employe = await employee();
    const { personneId, open, noted, change: corriger } = employe;
    await change(employe);
    const expected = ['08:00', '08:00', '08:00', later, later, later];
    assert.deepEqual(noted(), expected);
    const days = `paramDateDebut=${dates[0]}&paramDateFin=${dates.at(-1)}`;
    const summary = `/api/horaires/summary_ft?personneId=${personneId}&${days}`;
    assert.ok((await direction.get<{ asPlanned: boolean }[]>(summary))[0]!.asPlanned);
    await corriger({ date_depart: day(-300) });
    assert.deepEqual(noted(), ['', '', '', '', '', '']);
    await corriger({ date_depart: null });
    assert.deepEqual(noted(), expected, 'a slip');
    const reunion = {
      id: -1,
      type: 0,
      personne_id: personneId,
      start_time: dates[1]!,
      ...hours('17:00', '18:00'),
    };
    await direction.save(['horaire', 'Added', reunion]);
    await open();
    assert.deepEqual(noted(), expected.with(1, '08:00 17:00'));
  });

test('a past day that is planned anew, by a model that has taken the place of another, is paid once', async () => {
  const { personneId, base, follow, noted } = await employee();
  await direction.save(['horaire_base', 'Deleted', base]);
  const { base: other } = follow('09:00', '16:00');
  const correction = { type: 0, personne_id: personneId, start_time: dates[1]!, horaire_base_id: other.id };
  await direction.save(['horaire', 'Added', { id: -1, ...correction, ...hours('10:00', '12:00') }]);
  assert.deepEqual(noted().slice(0, 3), ['08:00', '10:00', '08:00']);
});

test('a model that comes late fills the days that are over, once the timesheet is opened again', async () => {
  const { noted } = await employee({ isLate: true });
  assert.deepEqual(
    noted(),
    dates.map(() => '08:00'),
  );
});

test('a submitted day is closed to the schedule; given back, it follows again unless she has changed it', async () => {
  const { personneId, noted } = await employee();
  const period = { employes: [personneId], paramDateDebut: dates[0], paramDateFin: dates.at(-1) };
  const meet = (start_time: string) => {
    const reunion = { type: 0, personne_id: personneId, ...hours('17:00', '18:00') };
    return direction.save(['horaire', 'Added', { id: -1, ...reunion, start_time }]);
  };
  const [first, second, third, ...others] = noted();
  await direction.post('/api/horaires/lock_ft', period);
  await meet(dates[0]!);
  assert.deepEqual(noted(), [first, second, third, ...others]);
  assert.match(
    [...db.notices].join(),
    new RegExp(`^[^,]*Copiée est déjà soumise pour le ${dates[0]!.slice(0, 10)} [^,]*$`),
  );
  await direction.post('/api/horaires/unlock_ft', period);
  const changed = db.one('presence_ft', { personne_id: personneId, start_time: dates[1]! })!.id!;
  await direction.save(['presence_ft', 'Modified', { id: changed, note_employe: 'Sortie' }]);
  await meet(dates[1]!);
  await meet(dates[2]!);
  assert.equal(db.notices.size, 0);
  assert.deepEqual(noted(), [first, second, '08:00 17:00', ...others]);
});

test('who copies a period of which a day is submitted already fills the others', async () => {
  const { personneId, open, noted } = await employee();
  db.remove('presence_ft', { personne_id: personneId });
  const submitted = { employes: [personneId], paramDateDebut: dates[0], paramDateFin: dates[0] };
  await direction.post('/api/horaires/lock_ft', submitted);
  const copied = { personneId, startPeriod: dates[0], endPeriod: dates.at(-1) };
  await direction.post('/api/horaires/copy_horaire', copied);
  await open();
  assert.deepEqual(noted(), ['', ...dates.slice(1).map(() => '08:00')]);
});

for (const [how, change] of [
  [
    'of an earlier version',
    ({ personneId }) => db.prepare('DELETE FROM _jour_copie WHERE personne_id = ?').run(personneId),
  ],
  [
    'made anew in the dialog of her day',
    ({ personneId }) => {
      const copie = db.one('presence_ft', { personne_id: personneId, start_time: dates[4]! })!;
      return direction.save(
        ['presence_ft', 'Deleted', copie],
        ['presence_ft', 'Added', { ...copie, id: -1 }],
      );
    },
  ],
] as const satisfies [string, (employee: Employee) => unknown][])
  test(`copies ${how} are known by what they say`, async () => {
    const employe = await employee();
    const { personneId, base, open, noted } = employe;
    const before = noted();
    await change(employe);
    await open();
    assert.deepEqual(noted(), before);
    const conge = db.save('horairecode', { type: 1 }).id;
    const absence = { type: 0, personne_id: personneId, start_time: dates[4]!, horaire_base_id: base.id };
    await direction.save(['horaire', 'Added', { id: -1, ...absence, horairecode_id: conge }]);
    assert.deepEqual(noted(), before.with(4, ''));
  });

test('presences that were copied under one function keep it when later ones are copied under another', async () => {
  const personneId = db.save('personne', { nom: 'Deux fonctions', personne_type_id: 2, statut: 208 }).id!;
  for (const [i, fonctionId] of [1000, 1001].entries()) {
    const start_time = at(dates[i]!, '08:00');
    db.save('presence_histo', {
      personne_id: personneId,
      statut: 0,
      start_time,
      end_time: at(start_time, '16:00'),
    });
    const days = { personneId, startPeriod: dates[0], endPeriod: dates.at(-1) };
    await direction.post('/api/horaires/copy_presence', { ...days, fonctionId, horaireCodeId: work });
  }
  const copied = db.all('presence_ft', { personne_id: personneId });
  assert.deepEqual(
    copied.map(({ fonction_id }) => fonction_id),
    [1000, 1001],
  );
});

test('after any order of changes a copied timesheet says what the schedule says, and no model changes a day that is over', () =>
  inAnyOrder(
    60,
    (pick) => ({
      does: pick(['follow', 'end', 'plan', 'correct', 'delete', 'close', 'leave', 'return', 'open'] as const),
      start_time: pick(dates),
      debut: pick(['07:00', '09:00', '12:00']),
    }),
    async (steps) => {
      const { personneId, follow, open, noted, change } = await employee();
      for (const { does, start_time, debut } of steps) {
        const before = noted();
        const modele = db.one('horaire_base', { personne_generate_id: personneId })!;
        const quart = { type: 0, personne_id: personneId, start_time, ...hours(debut, '17:00') };
        if (does === 'follow') {
          await direction.save(['horaire_base', 'Deleted', modele]);
          follow(debut, '17:00');
          assert.deepEqual(noted().slice(0, 3), before.slice(0, 3));
        } else if (does === 'end') {
          const date_fin_horaire = modele.date_fin_horaire ? null : start_time;
          await direction.save(['horaire_base', 'Modified', { id: modele.id, date_fin_horaire }]);
          assert.deepEqual(noted().slice(0, 3), before.slice(0, 3));
        } else if (does === 'plan') await direction.save(['horaire', 'Added', { id: -1, ...quart }]);
        else if (does === 'correct') {
          const { id } = db.one('horaire', { start_time, horaire_base_id: modele.id }) ?? {};
          if (id) await direction.save(['horaire', 'Modified', { id, ...quart }]);
          else await direction.save(['horaire', 'Added', { id: -1, horaire_base_id: modele.id, ...quart }]);
        } else if (does === 'delete') db.remove('horaire', { personne_id: personneId, start_time });
        else if (does === 'close') {
          if (!db.remove('ferie', { date_ferie: start_time })) db.save('ferie', { date_ferie: start_time });
        } else if (does === 'leave')
          await change({
            date_depart: db.one('personne', { id: personneId })!.date_depart ? null : start_time,
          });
        else if (does === 'return')
          await change({
            date_embauche: db.one('personne', { id: personneId })!.date_embauche ? null : start_time,
          });
        else await open();
      }
      await open();
      const said = planned(db, { personneId, start: dates[0]!, end: dates.at(-1)! });
      assert.deepEqual(
        noted().map((times) => new Set(times.split(' '))),
        dates.map((date) => {
          const times = said.flatMap(({ start_time, debut }) => (start_time === date ? timeIn(debut) : []));
          return new Set(times.length ? times : ['']);
        }),
      );
      db.remove('ferie', { date_ferie: dates });
    },
  ));
