import { droit } from '#domain/entities/codes';
import { clients } from '../accounts/clients.ts';
import { day, demo, type Demo } from '../demo.ts';
import { availableOn, workdays } from './figures/jours.ts';
import { emails, family } from './figures/names.ts';
import { addPersonne, addPhoto } from './figures/personne.ts';
import { addModel, mondayToFriday } from './horaires.ts';

const shifts = [
  ['08:00', '16:00'],
  ['08:30', '16:30'],
  ['09:00', '17:00'],
] as const;

/** Those who work at the coordinating office itself, with their schedule, and who takes over when one is away. */
export default demo(660_000, (d) => {
  if (d.client !== 'bureau') return;
  const emailOf = emails('bureau.example');
  const agente = d.add('fonction', { description: 'Agente de soutien pédagogique et technique' }).id!;
  const periode = d.one('horaire_periode', { type: 0 })!;
  const travail = d.one('horairecode', { code: 'TR', bc_id: clients.bureau.id })!;
  for (const [debut, fin] of shifts) {
    const { id, installation_id } = addAgent(d, emailOf, agente, 0);
    const shift = { personne_id: id, installation_id, mf_id: null, fonction_id: agente, debut, fin };
    addModel(d, periode, travail, shift, mondayToFriday);
  }
  for (let i = 0; i < 2; i++) addAgent(d, emailOf, agente, 1);
});

function addAgent(d: Demo, emailOf: ReturnType<typeof emails>, fonction_id: number, liste_rappel: 0 | 1) {
  const { nom, teint, prenom: pick } = family(d);
  const prenom = pick('femmes');
  const installation_id = d.all('installation')[0]!.id;
  const id = addPersonne(d, {
    nom,
    prenom,
    sexe: 'F',
    usager: emailOf(prenom, nom),
    personne_type_id: 2,
    installation_id,
    date_naissance: day(-Math.floor(365 * (25 + d.random() * 35))),
    date_embauche: day(-Math.floor(200 + d.random() * 3000)),
  });
  addPhoto(d, id, { sexe: 'F', teint, adult: true });
  for (const role_id of [droit.visites, droit.horaires]) d.add('role_personne', { role_id, personne_id: id });
  d.add('educatrice_installation', { personne_id: id, installation_id, demande_conge: false });
  d.add('educatrice_fonction', { personne_id: id, fonction_id });
  d.add('educatrice_anciennete', { personne_id: id, cumul: Math.round(500 + d.random() * 5000) });
  d.add('educatrice', { personne_id: id, liste_rappel, ...availableOn(workdays) });
  return { id, installation_id };
}
