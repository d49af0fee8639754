/*
 * Drives the rules of the day through a real database: each test saves punches, planned days and
 * day codes for a new person, then compares the records and planned days that remain. A factory
 * makes that person and offers the saves, and its day getter reads the outcome back in a short
 * form. Most cases take place on one fixed past day; those about the schedule, about a child in
 * two places or about an announcement for today use the current day, since these rules look at
 * today. The tests share one database and keep apart only by their person ids. Whether a save
 * carries a session matters, because notices and the closing of corrected days depend on a user.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { codeJour, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { weekdays } from '#domain/rules/cycle';
import { beginDay } from './joursPlanifies.ts';
import type { Session } from '../session.ts';
import { backend } from '../testing.ts';
import { day, now } from '../time.ts';

const db = backend.databases.cpe;
/**
 * Far enough back to be over, so a correction by a user can close it: closeCorrected ignores today
 * and later days.
 */
const date = day(-300);
/**
 * Puts a time in place of the midnight in the date: at('08:00') is the same day at eight.
 */
const at = (time: string) => date.replace('00:00', time);
/**
 * Goes up with each newcomer and is never reset. Rows are not cleared between cases, so a repeated
 * id would mix the days of two people.
 */
let persons = 0;

/** Somebody with an empty day, and what can be recorded of her. */
function newcomer() {
  const personne_id = `journée ${persons++}`;
  db.save('personne', { id: personne_id, prenom: 'Alix', personne_type_id: -1, statut: 208 });
  // Spread into each punch, plan and record, so that they name the same period and place. A null
  // service_id is a period of its own: the rules compare it with IS, and null then matches null.
  const row = { personne_id, installation_id: 100, service_id: null };
  return {
    row,
    // Saved without a session, so the rules find no user: no notice is written and no day is
    // closed.
    arrives: (time: string) => db.save('presence_debuts', { ...row, date, debut: at(time) }),
    leaves: (time: string) => db.save('presence_fins', { ...row, date, fin: at(time) }),
    /** An arrival in the place of another child, as devices record it. */
    replaces: (time: string, educator?: Session) =>
      db.atomic(() => {
        // The planned replacement and the arrival share one atomic call. planOf looks for this row
        // to give the stay its code, and without it the arrival would count as plain presence.
        const planned = { ...row, horairecode_id: codeJour.remplacement, start_time: date };
        db.save('horaire', { ...planned, mod: 1, type: 0 });
        db.save('presence_debuts', { ...row, date, debut: at(time) });
      }, educator),
    /** A day code as devices record it: a planned day and a record, tied to each other or not. */
    isGiven: (horairecode_id: number, chosen: string, { isTied = true, note_employe = '' } = {}) =>
      db.atomic(() => {
        // Runs from the start of the day to the start of the next, the same period that
        // plannedFrom gives to a planned day it has to build.
        const planned = { ...row, horairecode_id, note_employe, start_time: date, end_time: day(-299) };
        const { id } = db.save('horaire', { ...planned, mod: 1, type: 0 });
        // With null, removeCode can't go by id and has to find the planned day by person, period,
        // code, date and mod.
        const horaire_id = isTied ? id : null;
        const record = { ...row, horairecode_id, horaire_id, start_time: date };
        // The time given is when the code was chosen, not when it is told. byChoice sorts by it,
        // which lets a test tell codes in the wrong order.
        db.save('presence_histo', { ...record, statut: 2, date_load: at(chosen) });
      }),
    // Read from the database anew at each access, so a test can look at it before and after a
    // step.
    get day() {
      const times = ({ start_time, end_time }: { start_time: string | null; end_time: string | null }) =>
        [start_time, end_time].map((time) => time?.slice(11, 16) ?? '').join('-');
      // A code shows as its number and a stay as its hours, with nothing after the dash while it
      // is open: '08:00-'. Records are sorted because the order of their rows depends on the order
      // of events; planned days are left as the database returns them.
      return {
        records: db
          .all('presence_histo', { personne_id })
          .map((record) => (record.statut === 2 ? record.horairecode_id : times(record)))
          .sort(),
        planned: db.all('horaire', { personne_id }).map(({ horairecode_id }) => horairecode_id),
      };
    },
  };
}
type Newcomer = ReturnType<typeof newcomer>;

/**
 * Puts each element first in turn, followed by the permutations of the others: [a, b] gives [a, b]
 * and [b, a], and four events give 24 orders. toSpliced copies, so the list itself stays whole for
 * the next turn.
 */
const permutations = <T>(list: readonly T[]): T[][] =>
  list.length < 2
    ? [[...list]]
    : list.flatMap((one, i) => permutations(list.toSpliced(i, 1)).map((rest) => [one, ...rest]));

// The whole table runs twice, as a code and its planned day have to go together with or without
// the id that ties them.
for (const isTied of [true, false]) {
  // Told backwards, illness and then absence, byChoice still puts 07:00 before 07:30. Illness is
  // therefore the last choice, and deriveDay removes the absence.
  const codes: ((one: Newcomer) => void)[] = [
    (one) => one.isGiven(codeJour.absence, '07:00', { isTied }),
    (one) => one.isGiven(codeJour.maladie, '07:30', { isTied }),
  ];
  // A departure told first makes no record, since deriveDay takes its places from arrivals and
  // existing stays. It is read again once the arrival is there.
  const visit: typeof codes = [(one) => one.arrives('08:00'), (one) => one.leaves('16:00')];
  const replacement: typeof codes = [(one) => one.replaces('08:00')];
  const { maladie, remplacement } = codeJour;
  for (const [what, events, expected] of [
    ['who comes after all was there', [...visit, ...codes], { records: ['08:00-16:00'], planned: [] }],
    ['of two codes the one chosen last holds', codes, { records: [maladie], planned: [maladie] }],
    [
      'who came as a replacement stays one',
      [...replacement, ...codes],
      { records: ['08:00-'], planned: [remplacement] },
    ],
  ] as const)
    test(`${what}, in whatever order it is told, ${isTied ? 'online' : 'offline'}`, () => {
      // A new person for each order, so that nothing is left over from the one before.
      for (const order of permutations(events)) {
        const one = newcomer();
        for (const event of order) event(one);
        // Prints the source of the events in their order, which tells a failing permutation from
        // the others.
        assert.deepEqual(one.day, expected, order.map(String).join());
      }
    });
}

// The arrival at 09:00 has already made a record when the one at 08:00 comes in. Both have to end
// in a single stay from the earlier hour, closed by the one departure.
test('two people receive one child, one of them as a replacement: her departure is heard all the same', () => {
  const one = newcomer();
  one.arrives('09:00');
  // Holds only the fields that these tests need, hence the cast.
  const educator = { personneTypeId: typePersonne.employe, roles: new Set() } as unknown as Session;
  one.replaces('08:00', educator);
  one.leaves('16:00');
  assert.deepEqual(one.day.records, ['08:00-16:00']);
});

test('of two codes planned without seeing each other the later one holds, and no word of the day is lost', () => {
  const { absence, presence, vacances } = codeJour;
  // Saves without mod, unlike isGiven. The last argument can override any field, which the case of
  // two periods uses to change service_id.
  const plan = (one: Newcomer, horairecode_id: number, description: string | null, more: object = {}) =>
    db.save('horaire', { ...one.row, type: 0, start_time: date, horairecode_id, description, ...more });
  const planned = (one: Newcomer) =>
    db
      .all('horaire', { personne_id: one.row.personne_id })
      .map(({ horairecode_id, description, note_employe }) => [horairecode_id, description, note_employe]);

  const twice = newcomer();
  plan(twice, vacances, 'Chez sa grand-mère', { note_employe: 'Antibiotique à midi' });
  plan(twice, absence, 'Revient jeudi');
  // The later code replaces the earlier one, while both descriptions are kept, one a line, and the
  // note of the first row survives although the second has none.
  assert.deepEqual(planned(twice), [[absence, 'Chez sa grand-mère\nRevient jeudi', 'Antibiotique à midi']]);

  const noted = newcomer();
  plan(noted, vacances, null);
  plan(noted, presence, 'Dort mal');
  // Presence with a word on it is no rival to the vacation: the code stays, and only the word
  // moves over.
  assert.deepEqual(planned(noted), [[vacances, 'Dort mal', null]]);

  // Two periods of one day are planned separately, so the second code must not absorb the first.
  const periods = newcomer();
  plan(periods, vacances, null, { service_id: 1 });
  plan(periods, absence, null, { service_id: 2 });
  assert.equal(planned(periods).length, 2);

  // Away by the attendance screen, on vacation by the schedule: who comes after all has no planned absence left.
  const recorded = newcomer();
  // The record says absence and the schedule says vacation. The arrival has to clear both,
  // although the planned code is not the one that the record carries.
  recorded.isGiven(absence, '07:00');
  plan(recorded, vacances, null);
  assert.deepEqual(recorded.day, { records: [absence], planned: [vacances] });
  recorded.arrives('09:00');
  assert.deepEqual(recorded.day, { records: ['09:00-'], planned: [] });
});

// Without a note the planned day would disappear, as in the permutations above. Here the row has
// to stay to hold the note, so its code becomes presence.
test('who comes after an announced absence is there, and the note on the day stays', () => {
  const one = newcomer();
  one.isGiven(codeJour.absence, '07:00', { note_employe: 'Antibiotique à midi' });
  one.arrives('09:00');
  assert.deepEqual(one.day, { records: ['09:00-'], planned: [codeJour.presence] });
});

test('what a parent announces for today, without naming a place, stands where the child is awaited', () => {
  const place = { installation_id: 100, mf_id: 'Les Poussins' };
  const { id } = db.save('personne', {
    personne_type_id: -1,
    statut: 208,
    prenom: 'Zoé',
    nom: 'Roy',
    ...place,
  });
  // Names no installation or group, so the record can only take them from the person.
  const planned = { personne_id: id, type: 0, start_time: day(), horairecode_id: codeJour.maladie };
  db.atomic(() => db.save('horaire', planned));
  const { installation_id, mf_id } = db.one('presence_histo', { personne_id: id })!;
  assert.deepEqual({ installation_id, mf_id }, place);
});

test('a replacement stays one when the badge is read, before or after, until the office takes that back', () => {
  // With the code first, planOf finds the planned replacement when the stay is made. With the
  // badge first, the stay begins as presence and recode changes it once the replacement is
  // planned.
  for (const isFirst of [true, false]) {
    const one = newcomer();
    if (isFirst) one.isGiven(codeJour.remplacement, '07:00');
    one.arrives('08:00');
    if (!isFirst) one.isGiven(codeJour.remplacement, '09:00');
    assert.deepEqual(one.day, { records: ['08:00-'], planned: [codeJour.remplacement] });
    const [record] = db.all('presence_histo', { ...one.row, horairecode_id: codeJour.remplacement });
    assert.ok(record);
    const { id } = db.one('horaire', one.row)!;
    // The new code is no longer a replacement, but the rule looks at the old row as well and calls
    // recode for it. planOf then finds no planned replacement, and the stay goes back to presence.
    db.save('horaire', { id, horairecode_id: codeJour.presence });
    assert.equal(db.one('presence_histo', { id: record.id })!.horairecode_id, codeJour.presence);
  }
});

test('a child whom a device without a connection receives here, while a board has her elsewhere, is named to its user', () => {
  const educator = { personneTypeId: typePersonne.employe, roles: new Set() } as unknown as Session;
  // Hides the past date of the file: nameElsewhere speaks only of arrivals of today.
  const [date, time] = [day(), (heure: string) => day().replace('00:00', heure)];
  // The stay elsewhere is open from 09:00. A stay here from 08:00 overlaps it if it has no end or
  // ends at 09:30, but not if it ends at 08:30.
  for (const [leaves, isNamed] of [
    [undefined, true],
    ['09:30', true],
    ['08:30', false],
  ] as const) {
    const { row } = newcomer();
    db.save('presence_debuts', { ...row, installation_id: 101, date, debut: time('09:00') });
    // Arrival and departure go in together, and the notice has to take the departure into account
    // although it is saved second.
    db.atomic(() => {
      db.save('presence_debuts', { ...row, date, debut: time('08:00') });
      if (leaves) db.save('presence_fins', { ...row, date, fin: time(leaves) });
    }, educator);
    assert.equal([...db.notices].join().includes('Alix est aussi inscrit à un autre endroit'), isNamed);
  }
});

test('the demonstration writes punches and their records apart: a deleted arrival takes its record along', () => {
  const one = newcomer();
  const made = db.onChange;
  // Silences the rules, so the arrival and its record are written without a row in _stay to tie
  // them.
  db.onChange = () => undefined;
  const { id } = one.arrives('08:00');
  db.save('presence_histo', { ...one.row, statut: 0, start_time: at('08:00') });
  // Has to be back before the removal. The rule then lets adopt tie the record by its hour, and
  // recordStays removes it as one whose arrival is gone; untied, it would pass for one entered by
  // hand.
  db.onChange = made;
  db.remove('presence_debuts', { id });
  assert.deepEqual(one.day.records, []);
});

test('a late punch leaves a record alone that was entered by hand, or corrected by hand', () => {
  const typed = newcomer();
  // No arrival has made this record. It overlaps the stay of the punches, 08:00 to 16:00, so
  // recordStays adds no second one, and as it already has an end, 16:30 stays.
  db.save('presence_histo', { ...typed.row, statut: 0, start_time: at('08:15'), end_time: at('16:30') });
  typed.arrives('08:00');
  typed.leaves('16:00');
  assert.deepEqual(typed.day.records, ['08:15-16:30']);

  const corrected = newcomer();
  corrected.arrives('08:00');
  // The start no longer matches the punch at 08:00, so release unties the record. The departure
  // may still fill in the end, because that is empty.
  db.save('presence_histo', { id: db.one('presence_histo', corrected.row)!.id, start_time: at('08:15') });
  corrected.leaves('16:00');
  assert.deepEqual(corrected.day.records, ['08:15-16:00']);
});

test('of a day that the office has corrected, a device that was cut off tells nothing new', () => {
  const { absence, maladie, vacances } = codeJour;
  const office = { roles: new Set() } as unknown as Session;
  // Saves with a session, which makes it a correction by a user and closes the past day.
  const correct = (record: Partial<Row<'presence_histo'>>) =>
    db.atomic(() => db.save('presence_histo', record), office);
  const comes = newcomer();
  const stay = { start_time: at('08:00'), end_time: at('16:00') };
  // A stay entered by hand closes the day. The illness told next is removed with its planned day,
  // and the arrival at 09:00 changes nothing.
  correct({ ...comes.row, ...stay, statut: 0, date_load: now() });
  comes.isGiven(maladie, '07:30', { isTied: false });
  comes.arrives('09:00');
  assert.deepEqual(comes.day, { records: ['08:00-16:00'], planned: [] });

  const away = newcomer();
  away.isGiven(absence, '07:00');
  // The record keeps its time of choice, 07:00. By that alone the illness of 07:30 would win; it
  // doesn't because the day is closed.
  correct({ id: db.one('presence_histo', away.row)!.id, horairecode_id: vacances });
  away.isGiven(maladie, '07:30', { isTied: false });
  // Works with a session, as nameUnrecorded is skipped without one. The first notice is the
  // general explanation and is cut off, leaving a line for each punch that doesn't show.
  const tell = (work: () => unknown) => {
    db.atomic(work, { ...office, personneTypeId: typePersonne.employe });
    return [...db.notices].slice(1);
  };
  // Whoever noted it hears that it doesn't show; who was entered as present, and left at that time, is not named.
  const alix = `Alix, ${date.slice(0, 10)}`;
  assert.deepEqual(
    tell(() => away.arrives('08:00')),
    [`${alix}, arrivée à 8 h`],
  );
  assert.deepEqual(away.day.records, [vacances]);
  // An arrival is covered by any stay on the day, whatever its hour, and the departure matches the
  // recorded end to the minute.
  assert.deepEqual(
    tell(() => [comes.arrives('08:10'), comes.leaves('16:00')]),
    [],
  );
  // The recorded end is 16:00, so this departure contradicts what the office entered and is named.
  assert.deepEqual(
    tell(() => comes.leaves('15:30')),
    [`${alix}, départ à 15 h 30`],
  );
});

describe('what the schedule says of today', () => {
  const plan = (horairecode_id: number, start_time = day()) => {
    const one = newcomer();
    const { id } = db.save('horaire', { ...one.row, horairecode_id, type: 0, mod: 1, start_time });
    return { one, id, records: () => one.day.records };
  };

  test('one who stays away is not awaited, until that is taken back', () => {
    const { id, records } = plan(codeJour.vacances);
    assert.deepEqual(records(), [codeJour.vacances]);
    // The record has to follow each change of the planned code, and goes when the new code is no
    // absence or the planned day is removed.
    db.save('horaire', { id, horairecode_id: codeJour.maladie });
    assert.deepEqual(records(), [codeJour.maladie]);
    db.save('horaire', { id, horairecode_id: codeJour.confirme });
    assert.deepEqual(records(), []);
    db.save('horaire', { id, horairecode_id: codeJour.absence });
    db.remove('horaire', { id });
    assert.deepEqual(records(), []);
  });

  test('a child who has changed places since is away at the new one', () => {
    // Planned with the installation of the newcomer, 100, before the contract names another. The
    // record made today must not copy that old place.
    const { one, id } = plan(codeJour.vacances, day(3));
    const { personne_id } = one.row;
    const contrat = { personne_id, installation_id: 101, date_debut: day(-1), periodicite: 1 };
    const { id: contrat_id } = db.save('contrat', contrat);
    db.save('contrat_detail', { contrat_id, semaine: 1 });
    const place = () => db.one('presence_histo', { personne_id })!.installation_id;
    db.save('horaire', { id, start_time: day() });
    assert.equal(place(), 101);
    // The office may write it down during the day.
    db.save('contrat', { id: contrat_id, installation_id: 102 });
    assert.equal(place(), 102);
  });

  test('one who comes all the same is there', () => {
    const { one } = plan(codeJour.absence);
    db.save('presence_debuts', { ...one.row, date: day(), debut: now() });
    assert.deepEqual(one.day, { records: [`${now().slice(11, 16)}-`], planned: [] });
  });

  test('an arrival as a replacement that was a mistake leaves the child awaited only if the office had planned her', () => {
    for (const isPlanned of [false, true]) {
      const one = isPlanned ? plan(codeJour.remplacement).one : newcomer();
      const tap = { ...one.row, date: day(), debut: now() };
      const { id } = db.atomic(() => {
        // Written in the same atomic call as the tap, so it belongs to the arrival and goes with
        // it. One planned beforehand stays.
        if (!isPlanned)
          db.save('horaire', {
            ...one.row,
            horairecode_id: codeJour.remplacement,
            type: 0,
            start_time: day(),
          });
        return db.save('presence_debuts', tap);
      });
      db.remove('presence_debuts', { id });
      assert.equal(db.all('horaire', { personne_id: one.row.personne_id }).length, Number(isPlanned));
    }
  });

  test('it holds against a code that was chosen before it and arrives after it', () => {
    const { one } = plan(codeJour.vacances);
    db.atomic(() => {
      // A departure is told first, and with it the whole day.
      db.save('presence_fins', { ...one.row, date: day(), fin: now() });
      const code = { ...one.row, horairecode_id: codeJour.maladie, start_time: day() };
      db.save('horaire', { ...code, type: 0, mod: 1 });
      // Chosen at the start of today, thus before the vacation was planned, though told after it.
      db.save('presence_histo', { ...code, statut: 2, date_load: day() });
    });
    assert.deepEqual(one.day, { records: [codeJour.vacances], planned: [codeJour.vacances] });
  });

  test('it holds again when the arrival was a mistake; a word on the day brings nothing back', () => {
    const one = newcomer();
    const { id } = db.save('presence_debuts', { ...one.row, date: day(), debut: now() });
    const planned = { ...one.row, horairecode_id: codeJour.maladie, type: 0, start_time: day() };
    const horaire = db.save('horaire', planned);
    assert.deepEqual(one.day.records, [`${now().slice(11, 16)}-`]);
    db.remove('presence_debuts', { id });
    assert.deepEqual(one.day.records, [codeJour.maladie]);
    // The office takes the record back while the planned day stays. Saving a description changes
    // neither code, person, period nor date, so followPlan is not called.
    db.remove('presence_histo', { horaire_id: horaire.id });
    db.save('horaire', { id: horaire.id, description: 'Fièvre' });
    assert.deepEqual(one.day.records, []);
  });

  for (const note_employe of [null, 'Antibiotique à midi'])
    test(`a tap on the wrong card leaves an announced illness where it was, ${note_employe ? 'with' : 'without'} a note`, () => {
      const one = newcomer();
      const announced = { ...one.row, horairecode_id: codeJour.maladie, type: 0, start_time: day() };
      db.save('horaire', { ...announced, note_employe });
      const arrive = () => db.save('presence_debuts', { ...one.row, date: day(), debut: now() });
      // Two arrivals, so that removing one still leaves her present. The illness may come back
      // only when the last one is gone.
      const [first, second] = [arrive(), arrive()];
      db.remove('presence_debuts', { id: first.id });
      assert.match(String(one.day.records), /-$/);
      db.remove('presence_debuts', { id: second.id });
      assert.deepEqual(one.day, { records: [codeJour.maladie], planned: [codeJour.maladie] });
      assert.equal(db.one('horaire', { personne_id: one.row.personne_id })!.note_employe, note_employe);

      // What the office plans while she seems to be there holds.
      const third = arrive();
      // Planned after the arrival had set the illness aside, so the removal must bring back this
      // code and not the older one.
      db.save('horaire', { ...announced, horairecode_id: codeJour.vacances });
      db.remove('presence_debuts', { id: third.id });
      assert.deepEqual(one.day, { records: [codeJour.vacances], planned: [codeJour.vacances] });
    });

  test('so it does where the illness stands in the records of the day alone', () => {
    const one = newcomer();
    const code = { ...one.row, horairecode_id: codeJour.maladie, start_time: day(), statut: 2 };
    // No planned day exists. The arrival removes the code, and deriveDay builds a planned day from
    // it to remember, which is why one is there at the end.
    db.save('presence_histo', { ...code, date_load: now() });
    const { id } = db.save('presence_debuts', { ...one.row, date: day(), debut: now() });
    db.remove('presence_debuts', { id });
    assert.deepEqual(one.day, { records: [codeJour.maladie], planned: [codeJour.maladie] });
  });

  test('a code given without a connection goes with its planned day, as any other', () => {
    const one = newcomer();
    const code = { ...one.row, horairecode_id: codeJour.maladie, start_time: day() };
    db.atomic(() => {
      // The record comes before its planned day and without its id, yet a later change of that day
      // has to reach it.
      db.save('presence_histo', { ...code, statut: 2, date_load: now() });
      db.save('horaire', { ...code, type: 0, mod: 1 });
    });
    const { id } = db.one('horaire', { personne_id: one.row.personne_id })!;
    db.save('horaire', { id, horairecode_id: codeJour.presence });
    assert.deepEqual(one.day.records, []);
  });

  test('days planned earlier begin by themselves, once', () => {
    const { id, records } = plan(codeJour.vacances, day(3));
    assert.deepEqual(records(), []);
    // Plain SQL passes by the rules, as if the date had come without anybody saving the row. Only
    // beginDay can then make the record.
    db.prepare('UPDATE horaire SET start_time = ? WHERE id = ?').run(day(), id);
    beginDay(db);
    assert.deepEqual(records(), [codeJour.vacances]);
    db.remove('presence_histo', { horaire_id: id });
    beginDay(db);
    assert.deepEqual(records(), [], 'what the office takes back stays taken back');
  });
});

test('who is in another group on some days of her agreement is recorded there on these days', () => {
  const { row, arrives } = newcomer();
  const [usual, other] = ['Usuel', 'Autre'].map((nom) => db.save('milieu_familial', { nom }).id!);
  const { personne_id } = row;
  const { id: contrat_id } = db.save('contrat', { personne_id, mf_id: usual, date_debut: day(-310) });
  const jour = weekdays[new Date(date).getDay()]!;
  // The agreement names one group, but its line for this weekday names another. planOf takes the
  // group from that line, while the person keeps the usual one.
  db.save('contrat_detail', { contrat_id, semaine: 1, [jour]: 1, mf_id: other });
  assert.equal(db.one('personne', { id: personne_id })!.mf_id, usual);
  arrives('08:00');
  assert.equal(db.one('presence_histo', { personne_id })!.mf_id, other);
});
