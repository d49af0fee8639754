import assert from 'node:assert/strict';
import { test } from 'node:test';
import { additions } from './additions.ts';

/** An entity of the type, as the applications see it. */
const entity = <N extends keyof typeof additions>(type: N, fields: object) =>
  Object.defineProperties(
    fields,
    Object.getOwnPropertyDescriptors(additions[type]),
  ) as unknown as (typeof additions)[N] & Record<string, unknown>;

const persons: [nom: string | null, prenom: string | null, nomcomplet: string, initial: string][] = [
  ['Xa', 'Yb', 'Xa Yb', 'YX'],
  [null, 'Yb', 'Yb', 'Y'],
  ['Xa', '', 'Xa', 'X'],
  [null, '', '', ''],
];
for (const [nom, prenom, nomcomplet, initial] of persons) {
  test(`full name and initials of ${nom} / ${prenom}`, () => {
    const personne = entity('personne', { nom, prenom });
    assert.deepEqual([personne.nomcomplet, personne.initial], [nomcomplet, initial]);
  });
}

test('a year of age has 365.25 days', (t) => {
  t.mock.timers.enable({ apis: ['Date'], now: new Date(2023, 2, 1, 8) });
  const personne = entity('personne', { date_naissance: new Date(2022, 2, 1, 8) });
  assert.equal(personne.age, 0);
  t.mock.timers.setTime(new Date(2023, 2, 1, 14).getTime());
  assert.equal(personne.age, 1);
  assert.equal(entity('personne', { date_naissance: null }).age, null);
});

for (const [text, hour, minute, written] of [
  ['PT7H30M', 7, 30, 'PT7H30M'],
  ['P', 0, 0, 'P'],
  ['PT0S', 0, 0, 'P'],
  ['PT25H', 1, 0, 'PT1H'],
  ['P1DT2H', 2, 0, 'PT2H'],
  ['PT8H30M15S', 8, 30, 'PT8H30M'],
  ['PT45M', 0, 45, 'PT45M'],
  ['PT90M', 1, 30, 'PT1H30M'],
] as const) {
  test(`time of day ${text}`, () => {
    const service = entity('service', { heure_debut: text });
    const shown = service.heure_debutDateTime;
    assert.deepEqual(shown, new Date(2000, 1, 1, hour, minute));
    assert.equal(service.heure_debutDateTime, shown, 'the same object at every reading');
    service.heure_debutDateTime = shown;
    assert.equal(service['heure_debut'], written);
  });
}

test('a time of day follows its field, and can be emptied', () => {
  const installation = entity('installation', { debut_lundi: 'PT7H' });
  assert.equal(installation.debut_lundiDateTime?.getHours(), 7);
  installation['debut_lundi'] = 'PT9H';
  assert.equal(installation.debut_lundiDateTime?.getHours(), 9);
  installation.debut_lundiDateTime = null;
  assert.deepEqual([installation['debut_lundi'], installation.debut_lundiDateTime], [null, null]);
});

test('journal notes keep every sign', () => {
  const journal = entity('journal', { note: null });
  journal.noteUnsecure = 'a<b>c # {d} & &lt;';
  assert.equal(journal['note'], 'a&lt;b&gt;c &#35; &#123;d&#125; & &lt;');
  assert.equal(journal.noteUnsecure, 'a<b>c # {d} & <');
  journal.noteUnsecure = '';
  assert.equal(journal['note'], null);
});

test('answers of a visit report: a text, read as date, number or yes/no', () => {
  const answer = entity('rapport_visite_resultat_detail', { text_value: '' });
  assert.deepEqual(
    [answer.displayValue, answer.dateValue, answer.numericValue],
    ['Non-validé', null, Number.NaN],
  );
  answer.boolValue = false;
  assert.deepEqual([answer['text_value'], answer.displayValue], ['false', 'Non']);
  answer.numericValue = 'sans nombre';
  answer.boolValue = 'oui' as never;
  assert.equal(answer['text_value'], 'false');
  answer.numericValue = '3 ans';
  assert.equal(answer['text_value'], '3');
  answer.dateValue = new Date(2024, 4, 1, 15);
  assert.equal(answer['text_value'], '2024-05-01');
  assert.deepEqual(answer.dateValue, new Date(2024, 4, 1));
  assert.equal(answer.dateValue, answer.dateValue);
});

test('follow-up dates', () => {
  const suivi = entity('suivi_date', { date: '20240315000000', date_reelle: '00010101', traiter: 26 });
  assert.deepEqual([suivi.date_date, suivi.date_reelle_date, suivi.statut_desc], ['2024-03-15', null, '']);
});
