import { demo } from '../demo.ts';
import { addPersonne } from './figures/personne.ts';
import { emails, family, phone } from './figures/names.ts';

const parents = [
  { sexe: 'F', type: -106 },
  { sexe: 'M', type: -107 },
] as const;

/** Mother and father of each child in a home daycare. */
export default demo(670_000, (d) => {
  if (d.client !== 'bureau') return;
  const emailOf = emails('famille.example');
  for (const enfant of d.all('personne', { personne_type_id: -1 })) {
    const nom = enfant.nom!;
    const { prenom: nameOf } = family(d, nom);
    for (const { sexe, type } of parents) {
      const prenom = nameOf(sexe === 'F' ? 'femmes' : 'hommes');
      const personne_liee_id = addPersonne(d, {
        prenom,
        nom,
        sexe,
        usager: emailOf(prenom, nom),
        personne_type_id: 1,
        telephone1: phone(d),
        adresse: enfant.adresse,
        ville: enfant.ville,
        code_postal: enfant.code_postal,
        couleur_photo: null,
      });
      d.add('personne_lien', { personne_id: enfant.id, personne_liee_id, type, aut_venir_chercher: true });
    }
  }
});
