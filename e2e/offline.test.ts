import { test } from 'node:test';
import type { SimulatedDevice } from '../bridge/device.ts';
import { signIn } from './app.ts';

test('an educator goes to work without a connection, and opens the application again there', async () => {
  const educatrice = await signIn('educatrice', { width: 390, height: 844, query: 'device=iphone' });
  await educatrice.sees('Présence');
  await educatrice.work.locator('body').evaluate(() => (location.hash = '#!/download_locally'));
  await educatrice.tap('Suivant');
  await educatrice.tap('Installation des Érables');
  await educatrice.tap('Mode hors-connexion');
  await educatrice.isAt('/presence');
  const cut = () => ((window.device as SimulatedDevice).network.connected = false);
  await educatrice.page.evaluate(cut);
  await educatrice.page.reload();
  await educatrice.sees('Présence');
  await educatrice.isAt('/presence');
  await educatrice.seesNo('Se connecter');
  await educatrice.sees('Zofia Martel', 'Arachides (EpiPen)');
});
