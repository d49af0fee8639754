import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typePersonne } from '../entities/codes.ts';
import { estAVenir, estPartie } from './arriveeDepart.ts';

const { actif, archive } = etat;
const at = (day: number | null) => (day === null ? null : new Date(2026, 2, day, 8));

/** Each day of a week of March, of which the 4th is today: `.` to come, `x` here, `-` gone. */
for (const [name, statut, arrivee, depart, fermeture, expected, ofChild = expected] of [
  ['without dates', actif, null, null, null, 'xxxxxxx'],
  ['from her first day to her last one', actif, 2, 5, null, '.xxxx--'],
  ['who has left and comes back', actif, 6, 2, null, 'xx...xx'],
  ['who came back', actif, 4, 2, null, 'xx.xxxx'],
  ['whose file was closed without a last day', archive, 2, null, 2, '.x-----'],
  ['of whom nobody knows when it was closed', archive, null, null, null, 'xxx----'],
  ['whose file was closed on her last day', archive, null, 4, 4, 'xxxx---'],
  // At work that is the end; a child comes until her last day.
  ['whose file was closed before her last day', archive, null, 6, null, 'xxx----', 'xxxxxx-'],
  ['who came back, and whose file was closed again', archive, 3, 1, 3, 'x.x----'],
] as const) {
  for (const [who, personne_type_id, days] of [
    ['an employee', typePersonne.employe, expected],
    ['a child', typePersonne.enfant, ofChild],
  ] as const) {
    test(`days of ${who} ${name}`, () => {
      const dossier = { personne_type_id, statut, date_embauche: at(arrivee), date_depart: at(depart) };
      const shown = [1, 2, 3, 4, 5, 6, 7].map((day) => {
        if (estAVenir(dossier, at(day)!)) return '.';
        return estPartie(dossier, at(day)!, { today: at(4)!, fermeture: at(fermeture) }) ? '-' : 'x';
      });
      assert.equal(shown.join(''), days);
    });
  }
}
