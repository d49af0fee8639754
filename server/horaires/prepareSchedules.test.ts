import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Db } from '../db.ts';
import { prepareSchedules } from './prepareSchedules.ts';
import { day, monday } from '../time.ts';

test('a house can always plan: its periods open by themselves and reach on before they end', () => {
  const db = new Db(':memory:');
  prepareSchedules(db);
  const opened = db.all('horaire_periode');
  assert.deepEqual(
    opened.map(({ type, date_debut }) => [type, date_debut]),
    [0, 1].map((type) => [type, monday()]),
  );

  const [staff] = opened;
  db.save('horaire_periode', { id: staff!.id, date_fin_periode: day(360) });
  prepareSchedules(db);
  const { date_debut, date_fin_periode } = db.one('horaire_periode', { id: staff!.id })!;
  assert.equal(date_debut, monday());
  assert.ok(date_fin_periode! > day(366));
  assert.equal(db.all('horaire_periode').length, 2);
  db.close();
});

test('timesheets of a new house have their code and their pay cycle, and what it chooses stays', () => {
  const db = new Db(':memory:');
  const [, work] = [0, 1].map((defaut_presence) => db.save('horairecode', { type: 0, defaut_presence }));
  const chosen = () =>
    db
      .all('liste_rappel_param')
      .map((param) => [param.horairecode_default_id, param.date_debut_cycle_paie, param.pay_week]);
  prepareSchedules(db);
  assert.deepEqual(chosen(), [[work!.id, day(-1, monday()), 2]]);

  const [param] = db.all('liste_rappel_param');
  const own = { horairecode_default_id: 7, date_debut_cycle_paie: day(-30), pay_week: 1 };
  db.save('liste_rappel_param', { id: param!.id, ...own });
  prepareSchedules(db);
  assert.deepEqual(chosen(), [Object.values(own)]);
  db.close();
});
