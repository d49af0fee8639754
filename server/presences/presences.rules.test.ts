/*
 * Checks the attendance rules against a test backend: what a query returns without a period, who
 * is expected in which group, and how punches turn into records, corrections and pickups. Rows are
 * written through a signed-in session or straight into a database. A direct save has no user
 * unless atomic is given one, and several rules step aside without a user. The tests share one
 * backend, so those that need a blank history make a person of their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Session } from '../session.ts';
import { backend, hire, signIn } from '../testing.ts';
import { day, now } from '../time.ts';

const direction = await signIn('direction');

const ask = async <T>(query: string) => {
  const answer = await direction.get<T[] | { Results: T[] }>(`/breeze/Breeze/${query}`);
  return Array.isArray(answer) ? answer : answer.Results;
};

test('attendance is that of today, or of the period that the query names', async () => {
  const today = await ask<Row<'presence_histo'>>('presence_histo');
  // The length is tested first, because every() is true of an empty list.
  assert.ok(today.length && today.every(({ start_time }) => start_time! >= day() && start_time! < day(1)));
  const [from, to] = [day(-9).slice(0, 10), day(-3).slice(0, 10)];
  const week = await ask<Row<'presence_histo'>>(`presence_histo?start=${from}&end=${to}&personneTypeId=-1`);
  const days = new Set(week.map(({ start_time }) => start_time!.slice(0, 10)));
  // Both ends belong to the period, so day -9 to day -3 gives seven dates, five of them weekdays;
  // asking for four leaves room for one weekday without records.
  assert.ok(days.size >= 4 && [...days].every((date) => date >= from && date <= to));
});

test('the kitchen counts the same colleagues as the director, and does not read who is ill', async () => {
  const { cpe } = backend.databases;
  const { id: malade } = await hire([]);
  const ill = { start_time: day(), end_time: now(), statut: 2, horairecode_id: 243 };
  const { id } = cpe.save('presence_histo', { personne_id: malade, ...ill });
  const staff = new Set(cpe.all('personne', { personne_type_id: 2 }).map((one) => one.id));
  const { visitor: cuisine } = await hire([droit.allergies]);
  const colleagues = (rows: readonly Row<'presence_histo'>[]) =>
    rows.filter(({ personne_id }) => staff.has(personne_id));
  const seen = colleagues(await cuisine.get<Row<'presence_histo'>[]>('/breeze/Breeze/presence_histo'));
  // Equal counts show that rows are masked and not left out: the record of the colleague who is
  // ill must still be found by its id, with its status, code and end emptied.
  assert.equal(seen.length, colleagues(await ask<Row<'presence_histo'>>('presence_histo')).length);
  const { statut, horairecode_id, end_time } = seen.find((row) => row.id === id)!;
  assert.deepEqual([statut, horairecode_id, end_time], [null, null, null]);
});

test('a child without a place today is not awaited', async () => {
  const { cpe } = backend.databases;
  const awaited = async () =>
    (await ask<{ personne_id: string }>('C_current_contrat_service')).map(({ personne_id }) => personne_id);
  const [first] = await awaited();
  // An agreement that ended yesterday does not cover today, so the child leaves the list.
  cpe.save('contrat', { id: cpe.one('contrat', { personne_id: first })!.id, date_fin: day(-1) });
  assert.ok(!(await awaited()).includes(first!));
});

test('a child is awaited in the group of its week, else of its agreement, else in its own', async () => {
  const { cpe } = backend.databases;
  const group = async (resource: string) => {
    const rows = await ask<Row<'C_current_contrat_service'>>(resource);
    return rows.find(({ personne_id }) => personne_id === 'nouveau')!.mf_id;
  };
  const { contrat, semaine } = cpe.atomic(() => {
    cpe.save('personne', { id: 'nouveau', personne_type_id: -1, statut: 208, mf_id: 'sien' });
    // All seven days are planned, so the child is expected whatever the weekday on which the test
    // runs.
    const every = { lundi: 1, mardi: 1, mercredi: 1, jeudi: 1, vendredi: 1, samedi: 1, dimanche: 1 };
    const { id } = cpe.save('contrat', { personne_id: 'nouveau', date_debut: day(-1), periodicite: 1 });
    return { contrat: id, semaine: cpe.save('contrat_detail', { contrat_id: id, semaine: 1, ...every }).id };
  });
  // This must come before the agreement gets a group: saving that group also moves the child to
  // it, as the check on personne below shows, and 'sien' could not be read any more.
  assert.equal(await group('C_current_contrat_service'), 'sien');
  cpe.save('contrat', { id: contrat, mf_id: 'entente' });
  assert.equal(await group('C_current_contrat_service'), 'entente');
  assert.equal(await group('C_current_contrat_detail_service'), 'entente');
  assert.equal(cpe.one('personne', { id: 'nouveau' })!.mf_id, 'entente');
  cpe.save('contrat_detail', { id: semaine, mf_id: 'semaine' });
  assert.equal(await group('C_current_contrat_service'), 'semaine');
});

test('punches make the records of the day, and a correction after the export is marked', () => {
  const { cpe } = backend.databases;
  const date = day(-400);
  const at = (time: string) => date.replace('00:00', time);
  const who = { personne_id: cpe.one('personne', { personne_type_id: -1 })!.id, installation_id: 100, date };
  // The child may have recent records too; the limit of 300 days keeps them out and leaves the day
  // that lies 400 days back.
  const records = () =>
    cpe
      .all('presence_histo', { personne_id: who.personne_id })
      .filter(({ start_time }) => start_time! < day(-300))
      .map(({ id, start_time, end_time, imported }) => ({
        id,
        hours: `${start_time!.slice(11, 16)}-${end_time?.slice(11, 16) ?? ''}`,
        imported,
      }));

  const arrival = cpe.save('presence_debuts', { ...who, debut: at('08:00') });
  assert.deepEqual(
    records().map(({ hours }) => hours),
    ['08:00-'],
  );
  cpe.save('presence_fins', { ...who, fin: at('16:00') });
  const [record] = records();
  cpe.save('presence_histo', { id: record!.id, imported: 2 });
  // imported is 2 when the arrival moves from 08:00 to 08:15. The record keeps its id and its
  // 16:00 end, takes the new hour and goes to 5.
  cpe.save('presence_debuts', { id: arrival.id, debut: at('08:15') });
  assert.deepEqual(records(), [{ id: record!.id, hours: '08:15-16:00', imported: 5 }]);
  cpe.remove('presence_debuts', { id: arrival.id });
  assert.deepEqual(records(), []);
});

test('who may record her own arrival writes no hours of another month with it', async () => {
  const { id: personne_id, visitor } = await hire([droit.presencesEmployes]);
  const arrive = (debut: string) => {
    const arrival = { id: -1, personne_id, installation_id: 100, date: day(), debut };
    return visitor.save(['presence_debuts', 'Added', arrival]);
  };
  // date says today while the hour lies ninety days back, and staysOnItsDay refuses such a pair.
  await assert.rejects(arrive(day(-90).replace('00:00', '07:00')), { status: 403 });
  await arrive(now());
  assert.equal(backend.databases.cpe.all('presence_histo', { personne_id }).length, 1);
});

test('a departure is refused with the arrival that it was to end', async () => {
  // A new child has neither an arrival nor a stay today; either would let the departure through in
  // followsArrival.
  const { id: personne_id } = backend.databases.cpe.save('personne', { personne_type_id: -1, statut: 208 });
  const punch = { id: -1, personne_id, installation_id: 100, date: day() };
  const depart = ['presence_fins', 'Added', { ...punch, fin: now() }] as const;
  await assert.rejects(direction.save(depart), { status: 403 });
  // Work without a connection brings both at once, in whatever order.
  await direction.save(depart, ['presence_debuts', 'Added', { ...punch, debut: day() }]);
});

test('the hour of a tap is no later than the tap, also in the hour that comes twice when clocks go back', (t) => {
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.save('personne', { personne_type_id: -1, statut: 208 });
  const user = { personneId: 'educatrice', roles: new Set() } as unknown as Session;
  // Where summer time is four hours behind UTC and winter time five, clocks went back at 06:00Z
  // that day, so 06:05Z reads 01:05 for the second time. The clock is set before day() is called,
  // so that the punches get the same date.
  t.mock.timers.enable({ apis: ['Date'], now: new Date('2027-11-07T06:05:00Z') });
  const punch = { personne_id, installation_id: 100, date: day() };
  cpe.save('presence_debuts', { ...punch, debut: '2027-11-07T01:50:00' });
  const depart = (fin: string) => {
    const { id } = cpe.atomic(() => cpe.save('presence_fins', { ...punch, fin: `2027-11-07T${fin}` }), user);
    return cpe.one('presence_fins', { id })!.fin;
  };
  // 01:50:01 looks 45 minutes ahead of 01:05, but an hour that occurs twice is parsed as its first
  // pass, 05:50:01Z, which is over, and it stays. 17:00:00 is beyond the 30 minutes of clockError
  // and becomes now().
  assert.deepEqual(['01:50:01', '17:00:00'].map(depart), ['2027-11-07T01:50:01', now()]);
});

test('a corrected hour says who changed it; a new arrival says nothing', async () => {
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.one('personne', { personne_type_id: -1 })!;
  const { id: personneId, prenom, nom } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  // With this right isNew is false, so 07:30 is kept even when the test runs earlier in the
  // morning.
  const user = { personneId, roles: new Set([droit.heuresEnfants]) } as unknown as Session;
  const at = (time: string) => day().replace('00:00', time);
  const punch = { personne_id, date: day(), installation_id: 100 };
  const { id } = cpe.atomic(() => cpe.save('presence_debuts', { ...punch, debut: at('07:30') }), user);
  cpe.atomic(() => cpe.save('presence_debuts', { id, debut: at('07:45') }), user);
  cpe.atomic(() => cpe.remove('presence_debuts', { id }), user);
  // The arrival had no earlier hour and gives no row. The change to 07:45 gives kind 1 with the
  // new hour, the removal kind 1 + 1 with the hour that was taken back.
  const log = await ask<Row<'presence_modif'>>(`presence_modif?$filter=personne_id eq '${personne_id}'`);
  assert.deepEqual(
    log.map(({ heure, usager, presence_modif_type_id }) => [heure, usager, presence_modif_type_id]),
    [1, 2].map((kind) => [at('07:45'), `${prenom} ${nom}`, kind]),
  );
});

// The first pickup lies almost three minutes from the departure, beyond the ten seconds allowed on
// either side, so only the shared geste can match it. The second has no geste and is found by its
// hour.
for (const [how, geste, tappedAt] of [
  ['by their tap', 'tap', '16:03:00'],
  ['by their time, where nobody has noted the tap', null, '16:00:08'],
] as const) {
  test(`who has fetched a pupil follows her departure, and nobody has once it is taken back: ${how}`, () => {
    const { ecole } = backend.databases;
    const { id: personne_id } = ecole.save('personne', { personne_type_id: -1, statut: 208 });
    const at = (time: string) => day().replace('00:00:00', time);
    const period = { personne_id, service_id: 102 };
    ecole.save('presence_depart_personne', { ...period, geste, pickup_time: at(tappedAt) });
    ecole.save('presence_depart_personne', { ...period, geste: 'another', pickup_time: day() });
    const noted = () => ecole.all('presence_depart_personne', period).map(({ pickup_time }) => pickup_time);
    const { id } = ecole.save('presence_fins', { ...period, geste, date: day(), fin: at('16:00:08') });
    // The pickup moves to 15:45 with the departure. Where geste is null, this is what lets the
    // removal find it, since the search then runs around the departure's last hour.
    ecole.save('presence_fins', { id, fin: at('15:45:00') });
    assert.deepEqual(noted(), [at('15:45:00'), day()]);
    ecole.remove('presence_fins', { id });
    assert.deepEqual(noted(), [day()]);
  });
}
