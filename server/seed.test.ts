import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, mock, test } from 'node:test';
import type { TypeName } from '#domain/entities/index';
import { createBackend } from './backend.ts';
import { types } from './entity-service/model.ts';
import { quote, sql } from './sql.ts';
import { day } from './time.ts';

const [first, second] = await Promise.all([createBackend(), createBackend()]);
after(() => Promise.all([first.close(), second.close()]));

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

test('somebody has arrived, somebody is awaited, and nobody has come from the future', () => {
  const { cpe } = first.databases;
  const now = new Date();
  for (const { debut } of cpe.all('presence_debuts')) assert.ok(new Date(debut!) <= now, debut!);
  const open = cpe.all('presence_histo', { statut: 0, end_time: null });
  const children = cpe.all('personne', { personne_type_id: -1 });
  assert.ok(open.length > 0 && open.length < children.length);
  const lea = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  assert.ok(!open.some(({ personne_id }) => personne_id === lea.id));
});

test('on public holidays nobody works: not by the schedule, nor the timesheets, nor the journals', async () => {
  mock.timers.enable({ apis: ['Date'], now: new Date(2027, 0, 4, 10) });
  const { databases, close } = await createBackend();
  mock.timers.reset();
  const { cpe } = databases;
  const holidays = sql`date(start_time) IN ('2026-12-25', '2027-01-01')`;
  const { id: closed } = cpe.one('horairecode', { description: 'Férié', bc_id: 1 })!;
  for (const type of ['horaire', 'presence_ft'] as const) {
    const codes = new Set(cpe.all(type, holidays).map(({ horairecode_id }) => horairecode_id));
    assert.deepEqual([...codes], [closed], type);
  }
  assert.deepEqual(cpe.all('presence_histo', holidays), []);
  assert.deepEqual(cpe.all('journal', sql`date(date_journal) IN ('2026-12-25', '2027-01-01')`), []);
  await close();
});

test('a database that is opened again days later has gone on living', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tolvanex-'));
  const data = join(folder, 'demo.sqlite');
  mock.timers.enable({ apis: ['Date'], now: Date.now() - 5 * 24 * 3600_000 });
  const before = await createBackend({ data });
  mock.timers.reset();
  // It ran past midnight: a planned absence of today has begun by itself.
  const { cpe } = before.databases;
  const away = cpe.one('contrat', sql`date_fin IS NULL ORDER BY id DESC`)!.personne_id;
  cpe.save('presence_histo', { personne_id: away, start_time: day(), statut: 2, horairecode_id: 246 });
  await before.close();

  const { databases, close } = await createBackend({ data });
  assert.equal(
    databases.cpe.all('presence_histo', sql`personne_id = ${away} AND start_time >= ${day()}`).length,
    1,
  );
  const dates = new Set(
    databases.cpe.all('presence_histo').map(({ start_time }) => start_time!.slice(0, 10)),
  );
  const closed = databases.cpe.all('ferie').map(({ date_ferie }) => date_ferie);
  for (const date of [day(-2), day(-1), day()]) {
    assert.ok(dates.has(date.slice(0, 10)) || closed.includes(date), date);
  }
  assert.equal(
    databases.cpe.all('presence_histo', sql`end_time IS NULL AND statut = 0 AND start_time < ${day()}`)
      .length,
    0,
  );
  await close();
  rmSync(folder, { recursive: true });
});
