import { rules } from '../rules.ts';
import { retenirFermeture } from './departs.ts';

export default rules((on) => {
  on.saved('personne', ({ db, row, old }) => {
    if (old) retenirFermeture(db, row, old);
  });
});
