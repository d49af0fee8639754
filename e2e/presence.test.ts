import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import { signIn } from './app.ts';

test('an arrival recorded on one device shows on the other, and so does the departure', async () => {
  const [salle, bureau] = await Promise.all([signIn('educatrice'), signIn('direction')]);
  await Promise.all([salle.open('Présence'), bureau.open('Présence')]);
  await bureau.sees('Léa Tremblay', 'Attendue');
  await salle.tap('Léa Tremblay');
  await salle.sees('Léa Tremblay', 'Présente');
  await bureau.sees('Léa Tremblay', 'Présente');
  // Times are kept to the second, and nobody leaves in the second of the arrival.
  await pause(1000);
  await bureau.tap('Léa Tremblay');
  await salle.sees('Léa Tremblay', 'Partie');
});
