import { test } from 'node:test';
import { signIn } from './app.ts';

test('the menus lead to the screens, and the last screen opens again', async () => {
  const direction = await signIn('direction');
  await direction.open('Liste', 'Enfant');
  await direction.page.reload();
  await direction.sees('Liste');
});
