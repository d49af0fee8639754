import { bandeDe } from './bande.ts';

const at = (time: string) => new Date(`2026-01-05T${time}:00`);
const horairecode = { code: 'TR', color: '#FF112233', font_color: '#FFFFFFFF' };

/** `8:0-60 TR`: the filled minutes of each hour, with the code that stands there. */
const drawn = (debut: string, fin: string | null) =>
  bandeDe([{ debut: at(debut), fin: fin ? at(fin) : null, horairecode }])
    .filter(({ background }) => background)
    .map(({ hour, marks, code }) =>
      `${hour}:${marks.indexOf('#112233') * 5}-${marks.lastIndexOf('#112233') * 5} ${code}`.trim(),
    );

test.each([
  ['whole hours', '08:00', '10:00', ['8:0-55 TR', '9:0-55']],
  ['from the middle of an hour', '08:30', '10:00', ['8:30-55', '9:0-55 TR']],
  ['over the turn of an hour', '08:30', '09:15', ['8:30-55', '9:0-15']],
  ['within one hour', '14:00', '14:20', ['14:0-20 TR']],
  ['until midnight: its first hour alone', '18:00', '00:00', ['18:0-55 TR']],
  ['without an end: its first hour alone', '08:30', null, ['8:30-55 TR']],
  ['before the first hour', '03:00', '04:00', []],
  ['from before the first hour', '04:30', '07:00', ['5:0-55 TR', '6:0-55']],
])('hours of a day: %s', (_, debut, fin, expected) => expect(drawn(debut, fin)).toEqual(expected));

test('a day has nineteen hours, and what has no colour is green', () => {
  const bande = bandeDe([{ debut: at('08:00'), fin: at('09:00'), horairecode: null }]);
  expect([bande.length, bande[0]!.desc, bande.at(-1)!.desc]).toEqual([19, '05:00', '23:00']);
  expect(bande[3]!.background).toBe('#91D050');
});
