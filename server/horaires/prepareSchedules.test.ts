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

test('the shifts and timesheets of a new house begin with its code of ordinary work', () => {
  const db = new Db(':memory:');
  const [, work] = [{ defaut_presence: 0 }, { defaut_presence: 1 }].map((code) =>
    db.save('horairecode', { type: 0, ...code }),
  );
  const chosen = () => db.all('liste_rappel_param').map((param) => param.horairecode_default_id);
  prepareSchedules(db);
  assert.deepEqual(chosen(), [work!.id]);

  // What the house has chosen since stays.
  const [param] = db.all('liste_rappel_param');
  db.save('liste_rappel_param', { id: param!.id, horairecode_default_id: 7, pay_week: 1 });
  prepareSchedules(db);
  assert.deepEqual(chosen(), [7]);
  db.close();
});
