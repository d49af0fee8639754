import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { after, afterEach, mock, test } from 'node:test';
import { codeJour, droit } from '#domain/entities/codes';
import type { TypeName } from '#domain/entities/index';
import { day } from './time.ts';
import { createBackend } from './backend.ts';
import { expectedOn } from './ententes/ententes.ts';
import { types } from './entity-service/model.ts';
import { quartsOf } from './horaires/quarts.ts';
import { formerNames } from './seed.ts';
import { quote, sql } from './sql.ts';

const [first, second] = await Promise.all([createBackend(), createBackend()]);
after(() => Promise.all([first.close(), second.close()]));
afterEach(() => mock.timers.reset());

for (const [client, db] of Object.entries(first.databases)) {
  test(`demonstration of ${client}: every row that another one names is there`, () => {
    const lost: string[] = [];
    for (const type of types.values()) {
      for (const { name, to, owned, from, target } of type.relations.values()) {
        if (!owned) continue;
        const missing = db.raw
          .prepare(
            `SELECT count(*) n FROM ${quote(type.name)} t WHERE ${quote(from)} IS NOT NULL AND NOT EXISTS
               (SELECT 1 FROM ${quote(to.name)} o WHERE o.${quote(target)} = t.${quote(from)})`,
          )
          .get()!['n'];
        if (missing) lost.push(`${type.name}.${name}: ${String(missing)}`);
      }
    }
    assert.deepEqual(lost, []);
  });
}

test('the demonstration is the same for the same day', () => {
  const stable: TypeName[] = [
    'personne',
    'personne_lien',
    'contrat_detail',
    'documents',
    'horaire',
    'role_personne',
  ];
  for (const type of stable) {
    assert.deepEqual(second.databases.cpe.all(type), first.databases.cpe.all(type), type);
  }
});

for (const [moment, who] of [
  ['before the house opens everybody is awaited', ['2027-03-09T03:00', [0, 0]]],
  ['in the morning most have come', ['2027-03-09T10:00', [30, 0]]],
  ['at night some departures are still to be recorded', ['2027-03-09T22:00', [1, 30]]],
  ['on a Sunday some come', ['2027-03-07T10:00', [1, 0]]],
  ['on a holiday the house is open for whoever tries it', ['2027-03-29T10:00', [30, 0]]],
] as const) {
  test(`whoever starts the demonstration finds something to do: ${moment}`, async () => {
    const [now, [there, gone]] = who;
    mock.timers.enable({ apis: ['Date'], now: new Date(now) });
    const { databases, close } = await createBackend();
    const today = sql`start_time >= ${now.slice(0, 10)} AND statut = 0`;
    for (const db of [databases.cpe, databases.bureau]) {
      const records = db.all('presence_histo', today);
      const open = records.filter(({ end_time }) => !end_time);
      assert.ok(open.length >= there && records.length - open.length >= gone, `${open.length} there`);
      assert.ok(records.every(({ start_time }) => start_time! <= now));
      const known = new Set(records.map(({ personne_id }) => personne_id));
      assert.ok(expectedOn(db, now).some(({ contrat }) => !known.has(contrat.personne_id)));
    }
    await close();
  });
}

test('on public holidays nobody works: not by the schedule, nor the timesheets, nor the journals', async () => {
  mock.timers.enable({ apis: ['Date'], now: new Date(2027, 0, 4, 10) });
  const { databases, close } = await createBackend();
  mock.timers.reset();
  const { cpe } = databases;
  const holidays = sql`date(start_time) IN ('2026-12-25', '2027-01-01')`;
  const { id: closed } = cpe.one('horairecode', { description: 'Férié', bc_id: 1 })!;
  const planned = ['2026-12-25T00:00:00', '2027-01-01T00:00:00'].flatMap((date) => quartsOf(cpe, date, date));
  for (const rows of [planned, cpe.all('presence_ft', holidays)])
    assert.deepEqual([...new Set(rows.map(({ horairecode_id }) => horairecode_id))], [closed]);
  assert.deepEqual(cpe.all('presence_histo', holidays), []);
  assert.deepEqual(cpe.all('journal', sql`date(date_journal) IN ('2026-12-25', '2027-01-01')`), []);
  await close();
});

test('a house that is opened again after Easter has lived on, and kept what its people had entered', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tolvanex-'));
  const data = join(folder, 'demo.sqlite');
  const openOn = async (date: string) => {
    mock.timers.enable({ apis: ['Date'], now: new Date(date) });
    const { databases, close } = await createBackend({ data });
    const { cpe } = databases;
    const recordsOf = (date: string, personne_id?: string | null) =>
      cpe
        .all('presence_histo', personne_id ? { personne_id } : {})
        .filter(({ start_time }) => start_time!.startsWith(date));
    const end = async () => {
      await close();
      mock.timers.reset();
    };
    return { cpe, recordsOf, end };
  };
  const thursday = await openOn('2027-03-25T10:00');
  const [forgotten, away] = thursday.cpe
    .all('contrat', { date_fin: null })
    .map(({ personne_id }) => personne_id)
    .filter((id) => !thursday.recordsOf('2027-03-25', id).length);
  const place = { installation_id: 100, service_id: null };
  const [date, debut] = ['2027-03-25T00:00:00', '2027-03-25T09:58:00'];
  thursday.cpe.save('presence_debuts', { personne_id: forgotten, ...place, date, debut });
  for (const start_time of ['2027-03-26T00:00:00', '2027-03-30T00:00:00']) {
    const horairecode_id = codeJour.vacances;
    thursday.cpe.save('horaire', { personne_id: away, ...place, type: 0, start_time, horairecode_id });
  }
  const [corrected] = thursday.recordsOf('2027-03-25').filter(({ statut, end_time }) => !statut && !end_time);
  thursday.cpe.save('presence_histo', { id: corrected!.id, end_time: '2027-03-25T09:59:00' });
  await thursday.end();

  const tuesday = await openOn('2027-03-30T10:00');
  const stillOpen = tuesday.recordsOf('2027-03-25').filter(({ statut, end_time }) => !statut && !end_time);
  assert.deepEqual(
    stillOpen.map(({ personne_id }) => personne_id),
    [forgotten],
  );
  const { end_time } = tuesday.cpe.one('presence_histo', { id: corrected!.id })!;
  assert.equal(end_time, '2027-03-25T09:59:00');
  const codes = (date: string) => tuesday.recordsOf(date, away).map(({ horairecode_id }) => horairecode_id);
  assert.deepEqual([codes('2027-03-26'), codes('2027-03-30')], [[codeJour.vacances], []]);
  const lived = ['2027-03-26', '2027-03-29', '2027-03-30'].map((date) => tuesday.recordsOf(date).length > 0);
  assert.deepEqual(lived, [true, false, true]);
  assert.ok(tuesday.cpe.all('horaire_periode').every((row) => row.date_fin_periode! > '2028-03-30'));
  await tuesday.end();
  rmSync(folder, { recursive: true });
});

test('a database of an earlier version opens the next day, and is not filled again', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tolvanex-'));
  const data = join(folder, 'demo.sqlite');
  const first = await createBackend({ data });
  // Holidays were written down for everybody.
  const { cpe } = first.databases;
  const holiday = {
    type: 0,
    start_time: cpe.all('ferie').at(-1)!.date_ferie,
    horairecode_id: cpe.one('horairecode', { description: 'Férié', bc_id: 1 })!.id,
  };
  const modeles = cpe.all('horaire_base');
  const written = [39_000, 3_000_000].map(
    (id, i) => cpe.save('horaire', { id, ...holiday, horaire_base_id: modeles[i]!.id }).id,
  );
  await first.close();
  const file = new DatabaseSync(join(folder, 'demo-cpe.sqlite'));
  file.exec(`DROP TABLE _demo_range; CREATE TABLE _demo (file TEXT PRIMARY KEY);
    CREATE TABLE _heures_copiees (personne_id, date, heures);
    INSERT INTO _heures_copiees VALUES ('ada', '${day()}', '08:00 12:00'), ('ada', '${day()}', '')`);
  for (const name of formerNames.keys()) file.prepare('INSERT INTO _demo VALUES (?)').run(name);
  file.exec(`DROP TABLE _demo_there;
    CREATE TABLE _demo_there (punch INTEGER PRIMARY KEY, debut TEXT, arrivee TEXT, depart TEXT)`);
  file.prepare('UPDATE _demo_day SET day = ?').run(day(-1));
  file.exec("UPDATE role SET description = 'Gérer les documents des enfants' WHERE id = 43");
  const count = (db: DatabaseSync) => db.prepare('SELECT count(*) n FROM tableau').get()!['n'];
  const before = count(file);
  file.close();
  const { databases, close } = await createBackend({ data });
  assert.equal(count(databases.cpe.raw), before);
  assert.equal(databases.cpe.one('role', { id: droit.gererDocuments })!.description, 'Accès gestionnaire');
  assert.deepEqual(
    databases.cpe.all('horaire', { id: written }).map(({ id }) => id),
    [3_000_000],
  );
  const { copies } = databases.cpe.prepare("SELECT copies FROM _jour_copie WHERE personne_id = 'ada'").get()!;
  assert.deepEqual(Object.values(JSON.parse(String(copies)) as object), [
    { debut: '2000-01-01T08:00', fin: '2000-01-01T12:00' },
  ]);
  await close();
  rmSync(folder, { recursive: true });
});
