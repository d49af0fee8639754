import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Db } from '../db.ts';
import { delaiAlerte, rappelStatut } from './echeances.ts';

const month = { frequence: 195, unite: 1 };

for (const [name, today, expected] of [
  ['too early', '2027-02-27T00:00:00', 0],
  ['a month before, in a shorter month', '2027-02-28T00:00:00', 1],
  ['on the day itself', '2027-03-31T00:00:00', 1],
  ['a day late', '2027-04-01T00:00:00', 2],
] as const) {
  test(`the reminder of a due date: ${name}`, () =>
    assert.equal(rappelStatut('2027-03-31T00:00:00', month, today), expected));
}

test('an alert comes as long before the due date as the office has chosen, and a month before until then', () => {
  const db = new Db(':memory:');
  const [none, weeks] = [212, 197];
  db.save('rappel', { id: 3, suivi_type: 198, sub_type: 3 });
  db.save('rappel_bc', { rappel_id: 3, frequence_rappel: none, unite_rappel: 1 });
  assert.deepEqual(delaiAlerte(db, 3), month);
  db.save('suivi', { suivi_type: 198, sub_type: 3, frequence_rappel: weeks, unite_rappel: 6 });
  assert.deepEqual(delaiAlerte(db, 3), { frequence: weeks, unite: 6 });
  db.close();
});
