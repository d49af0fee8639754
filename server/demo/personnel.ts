import { droit } from '#domain/entities/codes';
import type { ClientName } from '../accounts/clients.ts';
import { numberedRoles } from '#domain/rules/numberedRoles';
import { day, demo, type Demo } from '../demo.ts';
import { groupesOf } from './figures/groupes.ts';
import { availableOn, workdays } from './figures/jours.ts';
import { emails, family, type Sexe } from './figures/names.ts';
import { addOptions, addPersonne, addPhoto } from './figures/personne.ts';

interface Member {
  prenom: string;
  nom: string;
  usager: string;
  roles: readonly number[];
  sexe?: Sexe;
  teint?: number;
  /** An employee unless she only uses the application. */
  type?: 2 | 3;
  statut?: number;
  /** Place in the list of functions. */
  fonction?: number;
  /** Place in the list of installations. */
  site?: number;
  /** Name of her group. */
  groupe?: string;
}

/** Everything but the providers' and the parents' own views. */
const everything = numberedRoles
  .map(({ id }) => id)
  .filter((id) => id !== droit.milieuFamilial && id !== droit.portailParents);
/** Nobody visits a school service's homes. */
const school = everything.filter((id) => id !== droit.visites);
const educator = [
  droit.conges,
  droit.presences,
  droit.enfants,
  droit.journal,
  droit.allergies,
  droit.horaires,
  droit.dispos,
  droit.feuillesTemps,
  droit.presencesEmployes,
  droit.signatures,
  droit.heuresEnfants,
  droit.incidents,
  droit.evenementsEnfants,
];
const inactive = 209;

/** The persons behind the demonstration accounts; the parent stands with the children. */
const known: Record<ClientName, Member[]> = {
  cpe: [
    { prenom: 'Geneviève', nom: 'Bouchard', usager: 'direction@demo.example', type: 3, roles: everything },
    {
      prenom: 'Audrey',
      nom: 'Lavoie',
      usager: 'educatrice@demo.example',
      roles: educator,
      groupe: 'Les Poussins',
    },
    {
      prenom: 'Karine',
      nom: 'Fortin',
      usager: 'multi@demo.example',
      roles: [...educator, droit.bureau, droit.departEnLot, droit.arriveeEnLot],
      fonction: 3,
    },
  ],
  ecole: [
    { prenom: 'Isabelle', nom: 'Nadeau', usager: 'ecole@demo.example', type: 3, roles: school },
    { prenom: 'Karine', nom: 'Fortin', usager: 'multi@demo.example', type: 3, roles: school },
  ],
  bureau: [
    { prenom: 'Sophie', nom: 'Martel', usager: 'bureau@demo.example', type: 3, roles: everything },
    {
      prenom: 'Karine',
      nom: 'Fortin',
      usager: 'multi@demo.example',
      type: 3,
      roles: [droit.visites],
      statut: inactive,
    },
  ],
};

const fonctions = [
  'Éducatrice ou éducateur',
  'Éducatrice de soutien',
  "Responsable de l'alimentation",
  'Adjointe administrative',
  "Préposée à l'entretien",
  'Remplaçante occasionnelle',
];
/** Functions of those who have no group of their own, over and over. */
const around = [1, 1, 2, 2, 1, 5, 3, 5, 1, 4];

/** Users and employees, with their roles, functions and badges. */
export default demo(1000, (d) => {
  for (const description of fonctions) d.add('fonction', { description });
  for (const [i, description] of [
    'Permanente, temps complet',
    'Permanente, temps partiel',
    'Occasionnelle',
  ].entries()) {
    // Who works full time is not called.
    d.add('statut_emploi', { description, ordre_liste_rappel: i || null });
  }
  for (const member of [...known[d.client], ...colleagues(d)]) addMember(d, member);
});

function colleagues(d: Demo): Member[] {
  if (d.client === 'bureau') return [];
  const employees = known[d.client].filter(({ type }) => type !== 3).length;
  const groupes = groupesOf(d.client, d.size).filter(
    ({ nom }) => !known[d.client].some(({ groupe }) => groupe === nom),
  );
  const missing = (d.client === 'ecole' ? 7 : d.size === 'large' ? 60 : 20) - employees;
  const emailOf = emails('equipe.example');
  return Array.from({ length: missing }, (_, i) => {
    const groupe = groupes[i];
    const { nom, teint, prenom: pick } = family(d);
    const sexe = d.random() < 0.88 ? 'F' : 'M';
    const another = () => pick(sexe === 'F' ? 'femmes' : 'hommes');
    let prenom = another();
    if (known[d.client].some((one) => one.nom === nom && one.prenom === prenom)) prenom = another();
    return {
      prenom,
      nom,
      sexe,
      teint,
      usager: emailOf(prenom, nom),
      roles: educator,
      fonction: groupe ? 0 : around[(i - groupes.length) % around.length],
      site: groupe?.installation ?? i,
      groupe: groupe?.nom,
    };
  });
}

function addMember(d: Demo, member: Member) {
  const { sexe = 'F', teint = 0, type = 2, fonction = 0, site = 0, roles: held, groupe, ...names } = member;
  const sites = d.all('installation').map(({ id }) => id!);
  const installation_id = sites[site % sites.length]!;
  const age = 23 + d.random() * 38;
  /** Days since she was hired, as a grown-up. */
  const hired = Math.min(90 + d.random() * 4000, (age - 20) * 365);
  const puce = d.add('puce', { code: String(100000 + Math.floor(d.random() * 900000)), installation_id });
  const personne_id = addPersonne(d, {
    ...names,
    sexe,
    personne_type_id: type,
    installation_id,
    puce_id: puce.id,
    import_key: type === 3 ? null : String(3000 + puce.id!),
    note: puce.id! % 7 === 3 ? 'Peut aussi remplacer à la cuisine.\nPréfère les ouvertures.' : null,
    mf_id: groupe ? d.one('milieu_familial', { nom: groupe })!.id : null,
    date_naissance: day(-Math.floor(365.25 * age)),
    date_embauche: day(-Math.floor(hired)),
  });
  addPhoto(d, personne_id, { sexe, teint, adult: true });
  d.add('educatrice_puce', { personne_id, puce_id: puce.id });
  for (const role_id of held) d.add('role_personne', { role_id, personne_id });
  for (const id of type === 3 || fonction === 3 ? sites : [installation_id]) {
    d.add('educatrice_installation', { personne_id, installation_id: id, demande_conge: type === 3 });
  }
  // The office records absences and replacements too, and so is asked; educators, children waiting, tap once to record an arrival.
  addOptions(d, personne_id, { presence_click_simple: type === 3 ? 0 : 1 });
  if (type === 3) return;
  d.add('educatrice_fonction', { personne_id, fonction_id: d.all('fonction')[fonction]!.id });
  d.add('educatrice_anciennete', {
    personne_id,
    cumul: Math.round((hired / 365) * 1664 * (0.7 + 0.3 * d.random())),
  });
  d.add('educatrice', { personne_id, liste_rappel: fonction === 5 ? 1 : 0, ...availableOn(workdays) });
}
