import { droit } from '#domain/entities/codes';
import { clients } from '../accounts/clients.ts';
import { at, day, demo, type Demo } from '../demo.ts';
import { address, emails, family, phone, type Family, type Sexe } from './figures/names.ts';
import { beginsOnWeekend, hoursOfWeek, workday } from './figures/jours.ts';
import { addOptions, addPersonne, addPhoto } from './figures/personne.ts';

const type = {
  enfant: -1,
  urgence: -3,
  conjoint: -4,
  reference: -5,
  assistante: 213,
  remplacante: 214,
  enfantMaison: 229,
};
const sectors = ['Centre', 'Est', 'Ouest', 'Rive-Sud'];
const visits = [
  ['Visite de conformité', '#FF8FBAD6'],
  ['Soutien pédagogique', '#FF9BCB9D'],
  ["Visite d'évaluation", '#FFE9BD62'],
  ['Rencontre au bureau', '#FFC7B0DD'],
] as const;

interface Home {
  id: string;
  rsg: string;
  family: Family;
  place: ReturnType<typeof address>;
}

/** The home daycares of the coordinating office: providers, their households, the children in care, planned visits. */
export default demo(5000, (d) => {
  if (d.client !== 'bureau') return;
  const agents = d.all('personne', { personne_type_id: 3, statut: 208 }).map(({ id }) => id!);
  const emailOf = emails('milieu.example');
  const kinds = visits.map(([description, color]) => d.add('domainevaleur', { description, color }).id!);
  for (let i = 0; i < (d.size === 'large' ? 60 : 12); i++) {
    const home = addHome(d, agents[i % agents.length]!, emailOf, i);
    addHousehold(d, home);
    addChildrenInCare(d, home, 3 + Math.floor(d.random() * 4));
    addVisits(d, home, agents[i % agents.length]!, kinds);
  }
});

function addHome(d: Demo, agent: string, emailOf: ReturnType<typeof emails>, i: number): Home {
  const own = family(d);
  const prenom = own.prenom('femmes');
  const place = address(d);
  const since = day(-Math.floor(200 + d.random() * 3500));
  const id = d.add('milieu_familial', {
    nom: `${own.nom} ${prenom}`,
    ...place,
    statut: 208,
    bc_id: clients[d.client].id,
    date_modif: since,
    check_histo: since,
    date_reconnaissance: since,
    agente_ped_id: agent,
    agente_conf_id: agent,
    place_total: d.random() < 0.3 ? 9 : 6,
    place_total_soir: 0,
    place_total_nuit: 0,
    arme_feu: 0,
    certificat_enr_arme: 0,
  }).id!;
  const rsg = addPersonne(d, {
    prenom,
    nom: own.nom,
    sexe: 'F',
    ...place,
    personne_type_id: 2,
    mf_id: id,
    // The first of them has an account, for trying a provider's own view.
    usager: i ? emailOf(prenom, own.nom) : 'rsg@demo.example',
    secteur: sectors[i % sectors.length],
    telephone1: phone(d),
    import_key: String(700 + i),
    note: i % 3 ? null : "<p>Préfère qu'on l'appelle pendant la sieste, de 13 h à 15 h.</p>",
    date_naissance: day(-Math.floor(365 * (28 + d.random() * 32))),
    aec: d.random() < 0.5 ? 1 : 0,
    dec: d.random() < 0.3 ? 1 : 0,
    cer: 0,
    bac: 0,
  });
  addPhoto(d, rsg, { sexe: 'F', teint: own.teint, adult: true });
  // Nobody else is there to take back a tap on the wrong child.
  for (const role_id of [droit.milieuFamilial, droit.presences, droit.heuresEnfants, droit.journal])
    d.add('role_personne', { role_id, personne_id: rsg });
  // She records absences as well, and so is asked; in one home there is nowhere to move a child to.
  addOptions(d, rsg, { presence_deplacement: 0 });
  const [open, close] = d.pick([
    ['PT7H', 'PT17H'],
    ['PT7H30M', 'PT17H30M'],
    ['PT6H45M', 'PT16H45M'],
  ] as const);
  d.add('heure_ouverture', { mf_id: id, ...hoursOfWeek(open, close) });
  d.add('suivi_date_mf', {
    mf_id: id,
    assurance_date_reelle: ahead(d),
    reconnaissance_date_reelle: renewal(since),
    evacuation_date_reelle: lately(d),
  });
  d.add('suivi_date_rsg', {
    personne_id: rsg,
    empechement_date_reelle: ahead(d),
    secourisme_date_reelle: ahead(d),
    dev_enfant_date: lately(d),
    role_rsg_date: lately(d),
    prog_educ_date: lately(d),
    securite_date: lately(d),
    hygiene_date: lately(d),
  });
  return { id, rsg, family: own, place };
}

/** Few deadlines are missed. */
const ahead = ({ random }: Demo) => day(Math.floor(random() * 900) - 40);
/** Every five years. */
const renewal = (since: string): string => {
  const date = day(5 * 365, since);
  return date < day() ? renewal(date) : date;
};
const lately = ({ random }: Demo) => day(-Math.floor(random() * 900));

function addHousehold(d: Demo, { id: mf_id, family: own, place }: Home) {
  const add = (personne_type_id: number, sexe: Sexe, years: number, more: object = {}) => {
    const grownUp = personne_type_id !== type.enfantMaison;
    const { nom, prenom } = grownUp ? family(d) : own;
    const woman = sexe === 'F';
    return addPersonne(d, {
      prenom: prenom(grownUp ? (woman ? 'femmes' : 'hommes') : woman ? 'filles' : 'garcons'),
      nom,
      sexe,
      personne_type_id,
      mf_id,
      date_naissance: day(-Math.floor(years * 365.25)),
      ...more,
    });
  };
  if (d.random() < 0.8) add(type.conjoint, 'M', 30 + d.random() * 30, place);
  for (let n = Math.floor(d.random() * 3); n > 0; n--) {
    add(type.enfantMaison, d.pick(['F', 'M']), 1 + d.random() * 14, place);
  }
  const telephone1 = (end: string) =>
    `418555${String(d.all('milieu_familial').length).padStart(2, '0')}${end}`;
  const adresse = place.adresse.replace(/^\d+/, (number) => String(Number(number) + 6));
  add(type.reference, 'F', 45, { ...place, adresse, telephone1: telephone1('10') });
  add(type.urgence, 'F', 38, { telephone1: telephone1('20') });
  const helper = d.pick([type.assistante, type.remplacante]);
  const personne_id = add(helper, 'F', 25 + d.random() * 30, {
    assistante: helper === type.assistante ? 1 : 0,
    remplacante: helper === type.remplacante ? 1 : 0,
    date_embauche: lately(d),
    acte_naissance: 1,
    certificat_medical: 1,
    cv: 1,
    fumeur: 0,
    travail_canada: true,
  });
  d.add('suivi_date_personne', {
    personne_id,
    empechement_date_reelle: ahead(d),
    secourisme_date_reelle: ahead(d),
    dev_enfant_date: lately(d),
  });
}

function addChildrenInCare(d: Demo, { id: mf_id, rsg }: Home, count: number) {
  const installation_id = d.all('installation')[0]!.id;
  for (let i = 0; i < count; i++) {
    const { nom, prenom, teint } = family(d);
    const sexe = d.pick(['F', 'M'] as const);
    const months = 8 + d.random() * 50;
    const since = day(-Math.floor(d.random() * (months - 6) * 30));
    const personne_id = addPersonne(d, {
      prenom: prenom(sexe === 'F' ? 'filles' : 'garcons'),
      nom,
      sexe,
      personne_type_id: type.enfant,
      mf_id,
      installation_id,
      telephone3: null,
      date_naissance: day(-Math.floor(months * 30.44)),
      date_embauche: since,
    });
    addPhoto(d, personne_id, { sexe, teint, adult: false });
    d.add('enfant', {
      personne_id,
      id: 1,
      groupe_age: d.all('groupe_age').find(({ age_max }) => months < age_max! + 1)!.id,
    });
    const contrat = d.add('contrat', {
      personne_id,
      mf_id,
      installation_id,
      date_debut: since,
      periodicite: 1,
      check_histo: since,
      identifiant_rsg: d.one('personne', { id: rsg })!.import_key,
    });
    const weekend = i === 0 && beginsOnWeekend() ? 1 : 0;
    const week = {
      lundi: 1,
      mardi: 1,
      mercredi: 1,
      jeudi: 1,
      vendredi: 1,
      samedi: weekend,
      dimanche: weekend,
    };
    d.add('contrat_detail', { contrat_id: contrat.id, semaine: 1, check_histo: since, ...week });
  }
}

/** Two visits behind, one ahead. */
function addVisits(d: Demo, { id: mf_id }: Home, agent: string, kinds: number[]) {
  for (const offset of [-120, -30, 0]) {
    const date = workday(d, offset + d.random() * 20);
    const hour = 8 + Math.floor(d.random() * 7);
    const halfPast = (h: number) => at(date, `${String(h).padStart(2, '0')}:30`);
    d.add('visitemf', {
      id: `${agent}${new Date(date).getTime() + hour * 1000 + d.all('visitemf').length}`,
      personne_id: agent,
      rsg_id: mf_id,
      mf_id,
      ladate: date,
      ladate_fin: day(1, date),
      debut: halfPast(hour),
      fin: halfPast(hour + 1),
      statut: offset < 0 ? 1 : 0,
      type: d.pick(kinds),
    });
  }
}
