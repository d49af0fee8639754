import { droit, etat, typePersonne } from '#domain/entities/codes';
import type { ClientName } from '../accounts/clients.ts';
import { demo } from '../demo.ts';
import { norvise } from '../partenaires/norvise.ts';
import { addPersonne, addPhoto } from './figures/personne.ts';

interface Usager {
  readonly prenom: string;
  readonly nom: string;
  readonly sexe: 'F' | 'M';
  readonly roles: readonly number[];
  readonly statut?: number;
}

const comptable = { prenom: 'Nicole', nom: 'Perreault', sexe: 'F', roles: [droit.feuillesTemps] } as const;

/** People who use the application without working with the children; their accounts stand in different states. */
const usagers: Record<ClientName, readonly Usager[]> = {
  cpe: [
    comptable,
    { prenom: 'Étienne', nom: 'Marchand', sexe: 'M', roles: [droit.accueil, droit.communications] },
    { prenom: 'Sylvie', nom: 'Arsenault', sexe: 'F', roles: [droit.enfants, droit.signatures] },
    { prenom: 'Gilles', nom: 'Thériault', sexe: 'M', roles: [droit.accueil], statut: etat.inactif },
  ],
  ecole: [
    { prenom: 'Martine', nom: 'Gendron', sexe: 'F', roles: [droit.accueil, droit.presences] },
    { prenom: 'Yvon', nom: 'Lacasse', sexe: 'M', roles: [droit.presences] },
  ],
  bureau: [
    { prenom: 'Chantal', nom: 'Desrosiers', sexe: 'F', roles: [droit.visites] },
    { prenom: 'Robert', nom: 'Vaillancourt', sexe: 'M', roles: [droit.accueil] },
  ],
};

const plain = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^a-z]/g, '');

export default demo(626_000, (d) => {
  for (const { roles, prenom, nom, sexe, statut = etat.actif } of usagers[d.client]) {
    const usager = `${plain(prenom)}.${plain(nom)}@administration.example`;
    const personne_type_id = typePersonne.utilisateur;
    const personne_id = addPersonne(d, { prenom, nom, sexe, statut, usager, personne_type_id });
    addPhoto(d, personne_id, { sexe, teint: 0, adult: true });
    for (const role_id of roles) d.add('role_personne', { role_id, personne_id });
    for (const { id } of d.all('installation')) {
      d.add('educatrice_installation', { personne_id, installation_id: id, demande_conge: false });
    }
  }
  const employes = d.all('personne', { personne_type_id: typePersonne.employe });
  for (const [i, { id }] of employes.entries()) {
    if (i % 5 === 2) d.add('personne_option', norvise.exclusion(id!));
  }
});
