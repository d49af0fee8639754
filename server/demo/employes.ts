import { etat, typePersonne } from '#domain/entities/codes';
import { at, day, demo, type Demo } from '../demo.ts';
import { workday } from './figures/jours.ts';

/** What employees renew, their access badges, and who went through the doors of the last weeks. */
export default demo(530_000, (d) => {
  const employes = d.all('personne', { personne_type_id: typePersonne.employe, statut: etat.actif });
  for (const [i, { id: personne_id }] of employes.entries()) {
    // One has run out, some will soon.
    const due = (place: number) =>
      day(i % 9 === place ? -12 : i % 5 === place ? 18 : 90 + Math.floor(d.random() * 800));
    d.add('employe_controle', {
      personne_id,
      type: 0,
      date: day(-400),
      echeance: due(2),
      note: i % 7 ? null : 'Cours réservé en ligne',
      statut: 0,
    });
    d.add('employe_controle', {
      personne_id,
      type: 1,
      date: day(-300),
      echeance: due(3),
      statut: i % 6 === 1 ? 11 : i % 6 === 4 ? 1 : 18,
    });
  }
  addAccess(d);
});

function addAccess(d: Demo) {
  const modeles = d.all('horaire_installation', { defaut_employe: true });
  const [first] = modeles;
  if (!first) return;
  const employes = d
    .all('personne', { personne_type_id: typePersonne.employe, statut: etat.actif })
    .slice(0, 8);
  const held = employes.map(({ id: personne_id, installation_id }) => {
    const puce = d.add('puce', {
      code: String(700_000 + Math.floor(d.random() * 90_000)),
      installation_id,
      type_puce: 2,
      date_inventaire: day(-400),
    });
    d.add('educatrice_puce', { personne_id, puce_id: puce.id });
    for (const { id } of modeles)
      d.add('horaire_installation_puce', { horaire_installation_id: id, puce_id: puce.id });
    return { personne_id, puce_id: puce.id };
  });
  for (let ago = 14; ago >= 0; ago--) {
    const date = workday(d, -ago);
    for (const holder of held) {
      if (d.random() < 0.3) continue;
      const minute = String(10 + Math.floor(d.random() * 49));
      const { tableau_id } = d.pick(modeles);
      d.add('acces_porte', { ...holder, tableau_id, date: at(date, `07:${minute}`), accepte: true });
      if (d.random() < 0.1)
        d.add('acces_porte', { ...holder, tableau_id, date: at(date, `20:${minute}`), accepte: false });
    }
  }
}
