import assert from 'node:assert/strict';
import { test } from 'node:test';
import { tailleGroupe } from './tailleGroupe.ts';

const cases = [
  ['present', { present: true }, 1],
  ['away', {}, 1],
  ['neither expected nor scheduled', { sansHoraire: true }, 1],
  ['expected and shown', { attente: true, visible: true }, 1],
  ['expected and hidden', { attente: true }, 0],
  ['expected without a schedule', { attente: true, visible: true, sansHoraire: true }, 0],
  ['hidden, yet there', { present: true, attente: true }, 1],
] as const;

for (const [name, personne, size] of cases) {
  test(`size of a group: ${name}`, () => {
    assert.equal(tailleGroupe([personne], false), size);
    assert.equal(tailleGroupe([personne], true), 1);
  });
}
