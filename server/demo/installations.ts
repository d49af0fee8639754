import { clients } from '../accounts/clients.ts';
import { day, demo, monday, type Demo } from '../demo.ts';
import { groupesOf } from './figures/groupes.ts';
import { workdays } from './figures/jours.ts';

const organisations = {
  cpe: {
    nom: 'CPE La Ribambelle des Érables',
    adresse: '1250, rue des Érables',
    sites: [
      { nom: 'Installation des Érables', adresse: '1250, rue des Érables', ville: 'Québec', weekend: true },
      { nom: 'Installation de la Rivière', adresse: '48, chemin du Moulin', ville: 'Québec', weekend: false },
    ],
  },
  ecole: {
    nom: 'Service de garde des Trois-Ruisseaux',
    adresse: '300, rue du Collège',
    sites: [
      { nom: 'École des Trois-Ruisseaux', adresse: '300, rue du Collège', ville: 'Lévis', weekend: false },
    ],
  },
  bureau: {
    nom: 'Bureau coordonnateur Entre-Deux-Rives',
    adresse: '77, avenue du Parc',
    sites: [{ nom: 'Bureau coordonnateur', adresse: '77, avenue du Parc', ville: 'Lévis', weekend: false }],
  },
} as const;

const weekend = ['samedi', 'dimanche'] as const;

/** The client, its sites, groups and age groups. */
export default demo(100, fill, goOn);

function fill(d: Demo) {
  const { client, size, add } = d;
  const { id: bc_id } = clients[client];
  const { nom, adresse, sites } = organisations[client];
  add('bureau_coord', {
    id: bc_id,
    nom,
    adresse,
    type: Number(clients[client].type),
    ville: sites[0].ville,
    code_postal: 'G1K 4H7',
    indicatif1: '418',
    tel1part1: '555',
    tel1part2: `011${bc_id}`,
    presence_allow_edit: 1,
    public_key: `demo-${client}`,
  });
  add('bc_switch', {
    show_pickup: client === 'ecole',
    modif_enfant: 1,
    modif_contact: 1,
    old_contact_system: 0,
    show_bureau_ft: 0,
    absence_sms_remplacement: 1,
    remplacement_sms_horaire: 1,
    is_presence_history_activated: 1,
  });
  add('user_dashboard', {});

  const groupes = groupesOf(client, size);
  for (const [i, site] of sites.entries()) {
    const places = groupes.filter(({ installation }) => installation === i);
    const open = { debut: 'PT7H', fin: 'PT18H' };
    add('installation', {
      ...site,
      bc_id,
      statut: 208,
      type: 0,
      place_total: places.reduce((sum, groupe) => sum + groupe.places, 0) || null,
      place_poupon: places.reduce((sum, { ages, places: n }) => sum + (ages[1] < 18 ? n : 0), 0),
      license: `${3000 + bc_id}-${4100 + i}`,
      code_postal: 'G1K 4H7',
      telephone1: `41855501${bc_id}${i}`,
      heure_ouverture: open.debut,
      heure_fermeture: open.fin,
      ...hours([...workdays, ...(site.weekend ? weekend : [])], open),
      collation_am: 'PT9H30M',
      heure_diner: 'PT11H45M',
      collation_pm: 'PT15H',
      meteo_id: d.one('weather_mm_current', { nameFr: site.ville })!.id,
    });
  }
  for (const groupe of groupes) {
    add('milieu_familial', {
      nom: groupe.nom,
      statut: 208,
      bc_id,
      place_total: groupe.places,
      date_modif: day(-200),
      check_histo: day(-200),
    });
  }
  addAges(d);
  addServices(d);
  const year = new Date().getFullYear();
  addHolidays(d, [year - 1, year, year + 1]);
}

/** The office enters the holidays of a year before it begins. */
function goOn(d: Demo) {
  const next = new Date().getFullYear() + 1;
  const known = new Set(d.all('ferie').map(({ date_ferie }) => date_ferie?.slice(0, 4)));
  addHolidays(
    d,
    [next - 1, next].filter((year) => !known.has(`${year}`)),
  );
}

const hours = (days: readonly string[], { debut, fin }: { debut: string; fin: string }) =>
  Object.fromEntries(
    days.flatMap((name) => [
      [`debut_${name}`, debut],
      [`fin_${name}`, fin],
    ]),
  );

function addAges({ client, add }: Demo) {
  const ages =
    client === 'ecole'
      ? [
          ['Maternelle', 48, 71, 20],
          ['Primaire', 72, 155, 20],
        ]
      : [
          ['0 à 17 mois', 0, 17, 5],
          ['18 à 47 mois', 18, 47, 8],
          ['4 ans et plus', 48, 71, 10],
        ];
  for (const [description, age_min, age_max, ratio] of ages as [string, number, number, number][]) {
    add('groupe_age', { description, age_min, age_max, ratio });
  }
}

function addServices({ client, add }: Demo) {
  if (client !== 'ecole') {
    add('service', {
      description: 'Garde de jour',
      heure_debut: 'PT7H',
      heure_fin: 'PT18H',
      depart_auto: false,
    });
    return;
  }
  add('service', { description: 'Matin', heure_debut: 'PT7H', heure_fin: 'PT8H10M', depart_auto: true });
  add('service', { description: 'Midi', heure_debut: 'PT11H35M', heure_fin: 'PT12H50M', depart_auto: true });
  add('service', {
    description: 'Après-midi',
    heure_debut: 'PT15H10M',
    heure_fin: 'PT18H',
    depart_auto: false,
  });
}

/** The public holidays of some years. Who starts the demonstration on one of them finds the house open all the same. */
function addHolidays({ add }: Demo, years: readonly number[]) {
  for (const y of years) {
    const easter = easterOf(y);
    for (const [description, date_ferie] of [
      ["Jour de l'An", day(0, new Date(y, 0, 1))],
      ['Lundi de Pâques', day(1, easter)],
      ['Journée nationale des patriotes', monday(new Date(y, 4, 24))],
      ['Fête nationale du Québec', day(0, new Date(y, 5, 24))],
      ['Fête du Canada', day(0, new Date(y, 6, 1))],
      ['Fête du Travail', monday(new Date(y, 8, 7))],
      ['Action de grâces', monday(new Date(y, 9, 14))],
      ['Noël', day(0, new Date(y, 11, 25))],
    ] as const) {
      if (date_ferie !== day()) add('ferie', { description, date_ferie });
    }
  }
}

/** Gauss's Easter, for the Gregorian calendar. */
function easterOf(year: number): Date {
  const century = Math.floor(year / 100);
  const moon =
    (19 * (year % 19) + 15 + century - Math.floor(century / 4) - Math.floor((8 * century + 13) / 25)) % 30;
  const full = moon - (moon === 29 || (moon === 28 && year % 19 > 10) ? 1 : 0);
  const sunday = new Date(year, 2, 21 + full + 1);
  sunday.setDate(sunday.getDate() + ((7 - sunday.getDay()) % 7));
  return sunday;
}
