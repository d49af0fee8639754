import { determineColor, horaire } from './visites.ts';

const day = (hours = 0, minutes = 0) => new Date(2026, 2, 8, hours, minutes);

test.each([
  ['without a start, the whole day', { debut: null, fin: null }, [day(), new Date(2026, 2, 9), true, true]],
  ['without an end, half an hour', { debut: day(9), fin: null }, [day(9), day(9, 30), false, true]],
  // On this night the clocks jump from 2:00 to 3:00.
  [
    'the hours that the clocks show',
    { debut: new Date(2026, 0, 5, 9), fin: new Date(2026, 0, 5, 10, 30) },
    [day(9), day(10, 30), false, false],
  ],
])('a visit: %s', (_, times, expected) => {
  const { start, end, allDay, noEnd } = horaire({ ladate: day(), ...times });
  expect([start, end, allDay, noEnd]).toEqual(expected);
});

test.each([
  [null, '#000099', '#FFFFFF'],
  ['#FF0000', '#FF0000', '#000000'],
  ['#800000', '#800000', '#FFFFFF'],
  ['#FF008000', '#008000', '#000000'],
])('the colour %s is shown as %s under %s', (color, colour, textColour) => {
  expect(determineColor(color)).toEqual({ colour, textColour });
});
