import { rules } from '../rules.ts';

export default rules((on) => {
  on.view(
    'v_personne_lien',
    `SELECT l.personne_id, p.id, p.nom, p.prenom, l.type
     FROM personne_lien l JOIN personne p ON p.id = l.personne_liee_id`,
  );
});
