import assert from 'node:assert/strict';
import { test } from 'node:test';
import { weekdays } from './cycle.ts';
import { disponibilite, erreurHeures, type Exception, type LongTerme, type Semaine } from './dispos.ts';

/** Works on Mondays from seven to three, on Tuesdays all day, never on Wednesdays. */
const semaine = {
  ...Object.fromEntries(
    weekdays.flatMap((day) => [
      [day, 0],
      [`${day}_debut`, null],
      [`${day}_fin`, null],
    ]),
  ),
  lundi: 1,
  lundi_debut: 'PT7H',
  lundi_fin: 'PT15H',
  mardi: 1,
  mardi_debut: 'PT0S',
} as Semaine;
const [monday, tuesday, wednesday] = ['2025-01-06', '2025-01-07', '2025-01-08'];

const exception = (day: string, type: number, hours?: [string, string]): Exception => ({
  start_time: `${day}T00:00:00`,
  type,
  debut: hours ? `${day}T${hours[0]}:00` : null,
  fin: hours ? `${day}T${hours[1]}:00` : null,
});
const absence = (days: Partial<LongTerme>): LongTerme =>
  ({
    debut: `${monday}T00:00:00`,
    fin: '2025-01-10T00:00:00',
    note: 'Études',
    ...Object.fromEntries(
      weekdays.flatMap((day) => [
        [day, 0],
        [`heure_debut_${day.slice(0, 3)}`, null],
        [`heure_fin_${day.slice(0, 3)}`, null],
      ]),
    ),
    ...days,
  }) as LongTerme;
const studies = absence({
  lundi: 1,
  heure_debut_lun: '2000-01-01T09:00:00',
  heure_fin_mer: '2000-01-01T11:00:00',
});

/** `+7:00-15:00`: available then; `-`: not at all; `~`: hours that stand for the whole day. */
function summary(
  day: string,
  exceptions: Exception[],
  longTerme: LongTerme[],
  week: Semaine | null = semaine,
) {
  const { dispo, debut, fin, noTime, lts } = disponibilite(
    { semaine: week, exceptions, longTerme },
    new Date(`${day}T10:30:00`),
  );
  const clock = (time: Date | null | undefined) => time?.toTimeString().slice(0, 5) ?? '';
  const hours = noTime ? '~' : [clock(debut), clock(fin)].join('-');
  return `${dispo ? '+' : '-'}${hours}${lts ? ` ${lts.map((row) => (row.dispo ? '+' : '-')).join('')}` : ''}`;
}

for (const [name, day, exceptions, longTerme, expected] of [
  ['her week', monday, [], [], '+07:00-15:00'],
  ['a day without hours', tuesday, [], [], '+~'],
  ['a day off', wednesday, [], [], '-~'],
  ['an exception that takes a day', monday, [exception(monday, 1)], [], '-~'],
  [
    'an exception that gives one',
    wednesday,
    [exception(wednesday, 0, ['08:00', '12:00'])],
    [],
    '+08:00-12:00',
  ],
  [
    'an exception that is not at midnight',
    monday,
    [{ ...exception(monday, 1), start_time: `${monday}T08:00:00` }],
    [],
    '+07:00-15:00',
  ],
  ['a long absence', monday, [], [studies], '-09:00- -'],
  ['a long absence on another weekday', tuesday, [], [studies], '+~ +'],
  ['a long absence on a day off', wednesday, [], [studies], '--11:00 -'],
  ['an exception during a long absence', monday, [exception(monday, 0)], [studies], '+~ -'],
  ['the last day of a long absence', '2025-01-10', [], [studies], '-~ -'],
  ['the day after it', '2025-01-11', [], [studies], '-~'],
  ['an absence without end', '2031-01-06', [], [absence({ debut: null, fin: null, lundi: 1 })], '-~ -'],
  [
    'two absences: the last one that takes the day gives its hours',
    monday,
    [],
    [absence({ lundi: 1 }), studies, absence({})],
    '-09:00- --+',
  ],
] as const) {
  test(`availability: ${name}`, () => assert.equal(summary(day, [...exceptions], [...longTerme]), expected));
}

test('without a week of her own nobody is available, whatever else is noted', () => {
  const date = new Date(`${monday}T00:00:00`);
  const all = { semaine: null, exceptions: [exception(monday, 0)], longTerme: [studies] };
  assert.deepEqual(disponibilite(all, date), { date, dispo: false });
});

test('an availability ends after it began; midnight ends a day too', () => {
  const hours = [
    ['PT18H', 'PT8H'],
    ['2025-01-06T08:00:00', '2025-01-06T08:00:00'],
    ['PT15H', 'PT0S'],
    ['PT8H', 'PT18H'],
    ['PT8H', null],
  ] as const;
  assert.deepEqual(
    hours.map(([debut, fin]) => !!erreurHeures(debut, fin)),
    [true, true, false, false, false],
  );
});
