import { typePersonne } from '#domain/entities/codes';
import { rules } from '../rules.ts';
import { retenirCloture } from './employes.ts';

export default rules((on) => {
  on.saved('personne', ({ db, row, old }) => {
    if (row.personne_type_id === typePersonne.employe && old) retenirCloture(db, row, old);
  });
});
