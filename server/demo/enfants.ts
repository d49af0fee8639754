import type { Row } from '#domain/entities/index';
import { day, demo, type Demo } from '../demo.ts';
import { groupesOf, type Groupe } from './figures/groupes.ts';
import { menagesOf, type Menage } from './figures/menages.ts';
import { beginsOnWeekend } from './figures/jours.ts';
import { addPersonne, addPhoto } from './figures/personne.ts';

const monthsAgo = (months: number) => day(-Math.floor(months * 30.44));

/** Children with their families, agreements, allergies and pictures. The first of all is Léa Tremblay. */
export default demo(10_000, (d) => {
  const menageFor = menagesOf(d);
  let known = d.client === 'cpe';
  for (const groupe of groupesOf(d.client, d.size)) {
    for (let place = 0; place < groupe.places; place++) {
      const child = addChild(d, menageFor(groupe), groupe, known ? 'Léa' : undefined);
      addAgreement(d, child, known);
      if (d.random() < 0.2) addAllergy(d, child.id!);
      known = false;
    }
  }
});

function addChild(d: Demo, menage: Menage, groupe: Groupe, prenom?: string): Row<'personne'> {
  const sexe = prenom || d.random() < 0.5 ? 'F' : 'M';
  const months = ageIn(d, groupe, menage);
  menage.ages.push(months);
  const installation_id = d.all('installation')[groupe.installation]!.id!;
  const puce = d.add('puce', { code: String(200_000 + Math.floor(d.random() * 700_000)), installation_id });
  const id = addPersonne(d, {
    prenom: prenom ?? menage.family.prenom(sexe === 'F' ? 'filles' : 'garcons'),
    nom: menage.nom,
    sexe,
    ...menage.home,
    personne_type_id: -1,
    installation_id,
    puce_id: puce.id,
    mf_id: d.one('milieu_familial', { nom: groupe.nom })!.id,
    telephone3: null,
    import_key: String(20_000 + Math.floor(d.random() * 70_000)),
    date_naissance: monthsAgo(months),
    date_embauche: monthsAgo(Math.min(months - 5, 1 + d.random() * 40)),
    acte_naissance: 1,
  });
  if (d.random() < 0.93) addPhoto(d, id, { sexe, teint: menage.family.teint, adult: false });
  const ages = d.all('groupe_age');
  d.add('enfant', {
    personne_id: id,
    id: 1,
    groupe_age: (ages.find(({ age_max }) => months < age_max! + 1) ?? ages.at(-1)!).id,
    heure_arrivee_manuel: 0,
    heure_arrivee_prevue: `PT${d.pick([7, 8])}H${d.pick(['15M', '30M', '45M'])}`,
    csg_statut: 0,
  });
  for (const { id: personne_liee_id, lien: type, parent } of menage.adults) {
    d.add('personne_lien', {
      personne_id: id,
      personne_liee_id,
      type,
      aut_venir_chercher: true,
      contact_urgence: !parent,
    });
  }
  return d.one('personne', { id })!;
}

/** In months. Brothers and sisters are a year apart or more. */
function ageIn({ random }: Demo, { ages: [from, to] }: Groupe, { ages }: Menage): number {
  const months = from + random() * (to - from + 1);
  const near = ages.find((age) => Math.abs(age - months) < 12);
  if (near === undefined) return months;
  return near < months ? Math.min(near + 15, to + 0.9) : Math.max(near - 15, from);
}

/** Most children come every weekday, some have free days; one site opens for families who work on weekends. */
function addAgreement(
  d: Demo,
  { id, mf_id, installation_id, date_embauche }: Row<'personne'>,
  always: boolean,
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
    parent_id: d.one('personne_lien', { personne_id: id })?.personne_liee_id ?? null,
  });
  const free = always || d.random() < 0.8 ? [] : [d.random() * 5, d.random() * 5].map(Math.floor);
  const comesOnWeekends = d.one('installation', { id: installation_id })!.weekend
    ? always || d.random() < 0.4
    : beginsOnWeekend() && contrat.id! % 3 === 0;
  const weekend = comesOnWeekends ? 1 : 0;
  const [lundi, mardi, mercredi, jeudi, vendredi] = [0, 1, 2, 3, 4].map((weekday) =>
    free.includes(weekday) ? 0 : 1,
  );
  const week = {
    contrat_id: contrat.id,
    semaine: 1,
    check_histo: date_embauche,
    lundi,
    mardi,
    mercredi,
    jeudi,
    vendredi,
    samedi: weekend,
    dimanche: weekend,
  };
  if (d.client !== 'ecole') d.add('contrat_detail', week);
  else
    for (const { id: service_id } of d.all('service'))
      if (d.random() < 0.8) d.add('contrat_detail', { ...week, service_id });
}

function addAllergy(d: Demo, personne_id: string) {
  const severity = Math.floor(d.random() * 3);
  const { id: allergie_id, description } = d.pick(d.all('allergie'));
  const epipen = severity === 2 && description !== 'Pénicilline';
  d.add('allergie_personne', {
    personne_id,
    allergie_id,
    severite_id: d.all('allergie_severite')[severity]!.id,
    epipen,
    note: epipen ? "Auto-injecteur dans l'armoire du local et dans le sac de sortie." : null,
  });
}
