/*
 * Takes one employee through her day: work starts, a task starts and ends within it, and then work
 * ends. The time ranges on screen show what is still open.
 */
import { test } from 'node:test';
import { signIn } from './app.ts';

test('an employee begins her day at the clock, does a task, and ends both', async () => {
  const employee = await signIn('direction', { width: 820, height: 1180 });
  await employee.open('Présence');
  await employee.sees('Les Poussins');
  await employee.goTo('/presenceemploye');
  await employee.sees("Aujourd'hui");
  await employee.tap('Travail');
  await employee.tap('Planification');
  // The lookahead wants a dash with no end time after it: `08:15 -` passes, `08:15 - 09:00` does
  // not.
  await employee.sees('Planification', /\d\d:\d\d -(?! \d)/);
  await employee.tap('Terminer Planification');
  await employee.sees('Planification', /\d\d:\d\d - \d\d:\d\d/);
  await employee.sees('Travail', /\d\d:\d\d -(?! \d)/);
  await employee.tap('Terminer');
  await employee.sees('Travail', /\d\d:\d\d - \d\d:\d\d/);
  await employee.seesNo('Terminer');
});
