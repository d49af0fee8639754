import { aspectOf, getMonthDesc, moved, weeksOf } from './calendrier.ts';

test('the three months pass the ends of the year', () => {
  expect(getMonthDesc({ year: 2026, month: 0 })).toBe('Déc. - Janv. - Fév.');
  expect(getMonthDesc({ year: 2026, month: 11 })).toBe('Nov. - Déc. - Janv.');
  expect(moved({ year: 2026, month: 11 }, 1)).toEqual({ year: 2027, month: 0 });
});

test('a month begins under its weekday, and the days of its neighbours stay empty', () => {
  const [first, ...rest] = weeksOf({ year: 2026, month: 7 }); // 1 August 2026 is a Saturday
  expect(first!.map((date) => date?.getDate() ?? 0)).toEqual([0, 0, 0, 0, 0, 1, 2]);
  expect(rest.flat().filter(Boolean)).toHaveLength(29);
});

const monday = new Date(2026, 7, 3);
const day = (dispo: boolean, noTime: boolean) => ({ date: monday, dispo, noTime });
const exception = { debut: null, fin: null, dispo: false, noTime: true, row: null };
const conge = { horairecode_color: '#FF112233', horairecode_font_color: null, horairecode_desc: 'Congé' };

test.each([
  ['available all day', monday, [], day(true, true), '#0eb24f'],
  ['available for some hours', monday, [], day(true, false), '#ffcb64'],
  ['unavailable', monday, [], day(false, true), '#bf2a2a'],
  ['an exception decides', monday, [], { ...day(true, false), exception }, '#bf2a2a'],
  ['a schedule decides', monday, [conge], day(true, true), '#112233'],
  ['weekends stay white', new Date(2026, 7, 2), [conge], day(true, true), '#ffffff'],
  ['no answer of the server', monday, undefined, day(true, true), '#ffffff'],
])('the colour of a day: %s', (_, date, horaires, state, ground) =>
  expect(aspectOf(date, horaires, state).ground).toBe(ground),
);
