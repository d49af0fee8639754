import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Db } from '../db.ts';
import { openSchedulePeriods } from './periodesHoraire.ts';
import { day, monday } from '../time.ts';

test('a house can always plan: its periods open by themselves and reach on before they end', () => {
  const db = new Db(':memory:');
  openSchedulePeriods(db);
  const opened = db.all('horaire_periode');
  assert.deepEqual(
    opened.map(({ type, date_debut }) => [type, date_debut]),
    [0, 1].map((type) => [type, monday()]),
  );

  const [staff] = opened;
  db.save('horaire_periode', { id: staff!.id, date_fin_periode: day(360) });
  openSchedulePeriods(db);
  const { date_debut, date_fin_periode } = db.one('horaire_periode', { id: staff!.id })!;
  assert.equal(date_debut, monday());
  assert.ok(date_fin_periode! > day(366));
  assert.equal(db.all('horaire_periode').length, 2);
  db.close();
});
