/*
 * Follows a health declaration from the child's card at the school to the parent's own window and
 * back, where the card then asks for a check.
 */
import { test } from 'node:test';
import { signIn } from './app.ts';

test('a parent fills in the health declaration at the door, and the card shows that it is there', async () => {
  const ecole = await signIn('ecole');
  await ecole.open('Présence');
  const declaration = ecole.work.locator('app-carte', { hasText: 'Camille Martel' }).getByRole('button', {
    name: 'Déclaration obligatoire',
  });
  await declaration.click();
  // The wait starts before the tap that opens the window, since an event that fires earlier would
  // be missed.
  const form = ecole.page.context().waitForEvent('page');
  await ecole.tap('Catherine Martel');
  const parent = await form;
  await parent.getByLabel('Fièvre de 38,1').check();
  await parent.getByRole('button', { name: 'Envoyer' }).click();
  await parent.getByText('Merci').waitFor();
  await ecole.sees(/mise à jour automatiquement/);
  await ecole.tap('OK');
  // and() wants one button that fits both locators, so this click also proves that Camille's own
  // button now says « à vérifier ».
  await declaration.and(ecole.work.getByRole('button', { name: /à vérifier/ })).click();
  await ecole.sees(/une réponse positive a été saisie/);
});
