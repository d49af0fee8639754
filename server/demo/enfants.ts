import type { Row } from '../../domain/entities/index.ts';
import { day, demo, type Demo } from '../demo.ts';
import { groupesOf, type Groupe } from './figures/groupes.ts';
import { address, emailOf, family, phone, type Family, type Sexe } from './figures/names.ts';
import { addPersonne, addPhoto } from './figures/personne.ts';

/** What the grown-ups are to the child, as the codes of `personne_lien` say it. */
const [mere, pere, grandMere, grandPere, tante, oncle] = [-106, -107, -111, -112, -113, -114];
const households: readonly (readonly [share: number, ...liens: number[]])[] = [
  [78, mere!, pere!],
  [10, mere!],
  [5, mere!, mere!],
  [4, pere!],
  [3, pere!, pere!],
];

interface Household {
  nom: string;
  family: Family;
  home: ReturnType<typeof address>;
  grownUps: { id: string; lien: number; parent: boolean }[];
  groupes: Groupe[];
}

/** Children with their families, agreements, allergies and pictures. */
export default demo(10_000, (d) => {
  const homes: Household[] = [];
  const ages = d.all('groupe_age');
  for (const groupe of groupesOf(d.client, d.size)) {
    const mf_id = d.one('milieu_familial', { nom: groupe.nom })!.id!;
    for (let place = 0; place < groupe.places; place++) {
      const home = homeFor(d, homes, groupe);
      const child = addChild(d, home, groupe, mf_id, ages);
      addAgreement(d, child, homes.length === 1);
      if (d.random() < 0.2) addAllergy(d, child.id!);
    }
  }
});

/** One child in six has a brother or sister in another group. */
function homeFor(d: Demo, homes: Household[], groupe: Groupe): Household {
  const siblings = homes.filter(
    ({ groupes }) => groupes.length === 1 && groupes[0]!.ages[0] !== groupe.ages[0],
  );
  if (siblings.length && d.random() < 0.17) return d.pick(siblings);
  const first = d.client === 'cpe' && !homes.length;
  const mother = family(d);
  const father = first ? { ...family(d), nom: 'Tremblay' } : family(d);
  const names = [father.nom, father.nom, mother.nom, `${mother.nom}-${father.nom}`];
  const short = names.filter((name) => !/[- ].*-/.test(name));
  const home: Household = {
    nom: first ? 'Tremblay' : d.pick(short),
    family: d.random() < 0.5 ? mother : father,
    home: address(d),
    grownUps: [],
    groupes: [],
  };
  const liens = first ? [mere!, pere!] : householdOf(d);
  liens.forEach((lien, i) => {
    const from = i ? father : mother;
    const known = first && lien === pere;
    const prenom = known ? 'Marc-André' : from.prenom(lien === mere ? 'femmes' : 'hommes');
    const usager = known ? 'parent@demo.example' : emailOf(prenom, from.nom);
    home.grownUps.push({
      id: addGrownUp(d, home, { prenom, nom: from.nom, usager }, lien),
      lien,
      parent: true,
    });
    if (known) d.add('role_personne', { role_id: 60, personne_id: home.grownUps.at(-1)!.id });
  });
  if (d.random() < 0.6) {
    const lien = d.pick([grandMere, grandPere, tante, oncle])!;
    const woman = lien === grandMere || lien === tante;
    const prenom = home.family.prenom(woman ? 'femmes' : 'hommes');
    home.grownUps.push({
      id: addGrownUp(d, home, { prenom, nom: home.family.nom }, lien),
      lien,
      parent: false,
    });
  }
  homes.push(home);
  return home;
}

function householdOf({ random }: Demo): readonly number[] {
  let left = random() * 100;
  const [, ...liens] = households.find(([share]) => (left -= share) < 0) ?? households[0]!;
  return liens;
}

function addGrownUp(
  d: Demo,
  { home }: Household,
  who: { prenom: string; nom: string; usager?: string },
  lien: number,
): string {
  return addPersonne(d, {
    ...who,
    ...(who.usager ? home : {}),
    sexe: [mere, grandMere, tante].includes(lien) ? 'F' : 'M',
    personne_type_id: 1,
    telephone1: phone(d),
    telephone2: d.random() < 0.5 ? phone(d, 581) : null,
    email_actif: who.usager ? 1 : 0,
    couleur_photo: null,
  });
}

function addChild(
  d: Demo,
  home: Household,
  groupe: Groupe,
  mf_id: string,
  ages: Row<'groupe_age'>[],
): Row<'personne'> {
  const first =
    d.client === 'cpe' &&
    !home.groupes.length &&
    home.grownUps.some(({ id }) => d.one('personne', { id })!.usager === 'parent@demo.example');
  const sexe: Sexe = first || d.random() < 0.5 ? 'F' : 'M';
  const [from, to] = groupe.ages;
  const months = from + Math.floor(d.random() * (to - from + 1));
  const installation_id = d.all('installation')[groupe.installation]!.id!;
  const id = addPersonne(d, {
    prenom: first ? 'Léa' : home.family.prenom(sexe === 'F' ? 'filles' : 'garcons'),
    nom: home.nom,
    sexe,
    ...home.home,
    personne_type_id: -1,
    installation_id,
    mf_id,
    telephone3: null,
    import_key: String(20_000 + Math.floor(d.random() * 70_000)),
    date_naissance: day(-Math.floor(months * 30.44 + d.random() * 28)),
    date_embauche: day(-Math.floor(Math.min(months - 5, d.random() * 40 + 1) * 30.44)),
    acte_naissance: 1,
  });
  if (d.random() < 0.93) addPhoto(d, id, { sexe, teint: home.family.teint, adult: false });
  d.add('enfant', {
    personne_id: id,
    id: 1,
    groupe_age:
      ages.find(({ age_min, age_max }) => months >= age_min! && months <= age_max!)?.id ?? ages.at(-1)!.id,
    heure_arrivee_manuel: 0,
    heure_arrivee_prevue: `PT${7 + Math.floor(d.random() * 2)}H${d.pick(['15M', '30M', '45M'])}`,
    csg_statut: 0,
  });
  for (const { id: personne_liee_id, lien, parent } of home.grownUps) {
    d.add('personne_lien', {
      personne_id: id,
      personne_liee_id,
      type: lien,
      aut_venir_chercher: true,
      contact_urgence: !parent,
    });
  }
  home.groupes.push(groupe);
  return d.one('personne', { id })!;
}

function addAgreement(
  d: Demo,
  { id, mf_id, installation_id, date_embauche }: Row<'personne'>,
  everyDay: boolean,
) {
  const contrat = d.add('contrat', {
    personne_id: id,
    date_debut: date_embauche,
    periodicite: 1,
    mf_id,
    installation_id,
    check_histo: date_embauche,
    pcr: 1,
    remplacant: 0,
  });
  const free = everyDay || d.random() < 0.8 ? [] : [Math.floor(d.random() * 5), Math.floor(d.random() * 5)];
  const open = d.one('installation', { id: installation_id })!.weekend && (everyDay || d.random() < 0.4);
  const week = { contrat_id: contrat.id, semaine: 1, check_histo: date_embauche, ...daysOf(free, !!open) };
  if (d.client !== 'ecole') d.add('contrat_detail', week);
  else
    for (const { id: service_id } of d.all('service'))
      if (d.random() < 0.8) d.add('contrat_detail', { ...week, service_id });
}

const daysOf = (free: number[], weekend: boolean) => ({
  lundi: free.includes(0) ? 0 : 1,
  mardi: free.includes(1) ? 0 : 1,
  mercredi: free.includes(2) ? 0 : 1,
  jeudi: free.includes(3) ? 0 : 1,
  vendredi: free.includes(4) ? 0 : 1,
  samedi: weekend ? 1 : 0,
  dimanche: weekend ? 1 : 0,
});

function addAllergy(d: Demo, personne_id: string) {
  const severity = Math.floor(d.random() * 3);
  const epipen = severity === 2;
  d.add('allergie_personne', {
    personne_id,
    allergie_id: d.pick(d.all('allergie')).id,
    severite_id: d.all('allergie_severite')[severity]!.id,
    epipen,
    note: epipen ? "Auto-injecteur dans l'armoire du local et dans le sac de sortie." : null,
  });
}
