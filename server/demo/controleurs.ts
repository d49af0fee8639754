import { demo } from '../demo.ts';
import { synchroniserPorte } from '../portes/controleur.ts';

/** The doors know the badges that were given so far. */
export default demo(665_000, (d, db) => {
  for (const { id } of d.all('tableau', { type: 2 })) synchroniserPorte(db, id!);
});
