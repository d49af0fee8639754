import assert from 'node:assert/strict';
import { test } from 'node:test';
import { estApresFermeture, fermetureLe } from './heuresOuverture.ts';

test('an installation closes at the hour of the weekday, else at its usual one', () => {
  const installation = { heure_fermeture: 'PT18H', fin_vendredi: 'PT17H' };
  const [jeudi, vendredi] = ['2026-03-05T00:00:00', '2026-03-06T00:00:00'];
  assert.deepEqual(
    [jeudi, vendredi].map((date) => fermetureLe(installation, date)),
    ['PT18H', 'PT17H'],
  );
  assert.equal(fermetureLe({}, jeudi), null);
  const departs = ['2026-03-05T18:00:59', '2026-03-05T18:01:00', '2026-03-06T17:01:00'];
  assert.deepEqual(
    departs.map((depart) => estApresFermeture(installation, depart)),
    [false, true, true],
  );
  assert.equal(estApresFermeture({}, jeudi), false);
});
