import { test } from 'node:test';
import { signIn } from './app.ts';

test('the direction signs in and finds a child in the list', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.fill('Rechercher', 'tremblay');
  await direction.sees('Tremblay', 'Léa');
});
