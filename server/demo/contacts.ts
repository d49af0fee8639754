import { day, demo } from '../demo.ts';

/** What waits in the office: badges that nobody has yet, and a group of contacts. */
export default demo(270_000, (d) => {
  const installation_id = d.all('installation')[0]?.id ?? null;
  for (let i = 0; i < 24; i++) {
    d.add('puce', {
      code: String(900_000 + Math.floor(d.random() * 99_000)),
      installation_id,
      type_puce: i % 3 ? 1 : 2,
      date_inventaire: day(-30 * Math.ceil(d.random() * 12)),
    });
  }
  const fournisseurs = d.add('groupe_contact', { nom: 'Fournisseurs' });
  for (const [nom, email] of [
    ['Traiteur Les Trois Sœurs', 'commandes@traiteur.example'],
    ['Entretien Boréal', 'service@entretien.example'],
  ]) {
    d.add('groupe_contact_membre', { groupe_contact_id: fournisseurs.id, nom, email, personne_id: '-1' });
  }
});
