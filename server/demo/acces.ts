import { at, day, demo } from '../demo.ts';
import { addPersonne } from './figures/personne.ts';

/** Which badges open the doors, and when. Some parents have one. */
export default demo(520_000, (d) => {
  const portes = d.all('tableau', { type: 2 });
  if (!portes.length) return;
  const week = { lundi: true, mardi: true, mercredi: true, jeudi: true, vendredi: true };
  const weekend = { samedi: false, dimanche: false };
  const modeles = portes.flatMap(({ id: tableau_id }) => {
    const always = { defaut_employe: true, defaut_parent: false };
    const famille = { defaut_employe: false, defaut_parent: true };
    const hours = (debut: string, fin: string) => ({ debut: at(day(), debut), fin: at(day(), fin) });
    return [
      { description: 'Personnel', ...hours('06:00', '19:00'), ...always },
      { description: 'Parents, arrivée et départ', ...hours('06:30', '18:30'), ...famille },
    ].map((modele) => d.add('horaire_installation', { tableau_id, ...week, ...weekend, ...modele }));
  });
  const parents = modeles.filter(({ defaut_parent }) => defaut_parent);
  // Grandparents who pick children up have a badge of their own.
  const children = d.all('personne', { personne_type_id: -1 }).slice(0, 3);
  for (const child of children) {
    const puce = d.add('puce', {
      code: String(800_000 + Math.floor(d.random() * 90_000)),
      installation_id: child.installation_id,
      type_puce: 2,
      date_inventaire: day(-200),
    });
    const { nom, ...home } = child;
    const personne_liee_id = addPersonne(d, {
      nom: nom!,
      prenom: d.pick(['Monique', 'Denise', 'Ginette']),
      sexe: 'F',
      personne_type_id: 1,
      adresse: home.adresse,
      ville: home.ville,
      code_postal: home.code_postal,
      puce_id: puce.id,
    });
    d.add('personne_lien', {
      personne_id: child.id,
      personne_liee_id,
      type: -111,
      aut_venir_chercher: true,
      contact_urgence: true,
    });
    for (const { id: horaire_installation_id } of parents)
      d.add('horaire_installation_puce', { horaire_installation_id, puce_id: puce.id });
  }
});
