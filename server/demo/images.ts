import { demo } from '../demo.ts';
import { scene, type SceneName } from './figures/scene.ts';

const banks: Readonly<Record<string, readonly SceneName[]>> = {
  'Repas et collations': ['Pommes', 'Soupe', 'Spaghettis'],
  'Saisons et fêtes': ['Soleil', 'Bonhomme de neige', 'Ballons'],
};

/** The image banks that every client may choose from. */
export default demo(610_000, ({ add }) => {
  for (const [name, scenes] of Object.entries(banks)) {
    const bank = add('image_bank', { name });
    for (const picture of scenes)
      add('image', { image_bank_id: bank.id, image1: scene(picture).toString('base64') });
  }
});
