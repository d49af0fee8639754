import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ordonner, periodeDe } from './periodesEcole.ts';

const heures = { matin: [420, 490], midi: [695, 770], soir: [910, 1080], pédagogique: [null, null] } as const;

/** The period of a time, where children leave `auto` by themselves. */
function at(time: string, ...auto: readonly string[]): string | undefined {
  const periodes = Object.entries(heures).map(([nom, heures]) => ({
    nom,
    heures,
    depart_auto: auto.includes(nom),
  }));
  const [hour, minute] = time.split(':').map(Number);
  const heuresOf = (periode: (typeof periodes)[number]) => periode.heures;
  return periodeDe(ordonner(periodes, heuresOf), heuresOf, hour! * 60 + minute!)?.nom;
}

test('who comes to school a little early comes for the next period, once all have left the one before', () => {
  assert.deepEqual(
    ['06:00', '12:50', '14:54', '14:55', '15:10', '23:00'].map((time) => at(time, 'matin', 'midi', 'soir')),
    ['matin', 'midi', 'midi', 'soir', 'soir', 'soir'],
  );
  // Somebody still records who leaves.
  assert.equal(at('15:05', 'matin'), 'midi');
});
