import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aEpipen } from './allergies.ts';

test('an EpiPen is known by its mark or by the note of the file', () => {
  for (const [epipen, note, expected] of [
    [true, null, true],
    [null, 'EpiPen dans le sac', true],
    [false, 'Un Epi-Pen au local', true],
    [null, 'Toujours avoir son Épipen', true],
    [null, "Auto-injecteur dans l'armoire", true],
    [null, 'Aucun auto-injecteur', false],
    [null, "Pas d'EpiPen", false],
    [null, 'Repas sans noix, EpiPen au local', true],
    [null, 'Traces permises', false],
    [null, null, false],
  ] as const)
    assert.equal(aEpipen({ epipen, note }), expected, String(note));
});
