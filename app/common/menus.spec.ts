import { roles } from '#domain/rules/roles';
import { type Access, firstAvailable, isDrawn, menusOf, opensAnything } from './menus.ts';
import { match } from './navigation.ts';

const everyone: Access = {
  online: true,
  clientType: 'CPE',
  isParent: false,
  isBureau: false,
  isNativeApp: false,
  isUserInRoles: () => true,
  isDocEnfantActivated: () => true,
};

/** Who works at a school's desk, in the desktop host. */
const schoolHost: Partial<Access> = {
  clientType: 'ECOLE',
  isBureau: true,
  isUserInRoles: (asked) => !asked.length || asked.includes(roles.bureau),
};

const titles = (access: Partial<Access>): Record<string, string> =>
  Object.fromEntries(
    menusOf({ ...everyone, ...access })
      .filter(isDrawn)
      .map(({ name, navRoutes }) => [name, navRoutes.map(({ config }) => config.title).join(', ')]),
  );

const web = {
  'Auj.':
    'Accueil, Présence, Calendrier, Inspections, Rapport de visite, Règlement, Journal de bord, Allergies, Messagerie',
  Enfant: 'Liste, Déplacements, Analyse, Historique, Horaire, Signatures, Événements, Rapport',
  Employé:
    'Liste, Congés, Horaire, L. rappel, Remplacer, F. de temps, Événements, Secourismes, Empêchements, Rapport, Cumul des heures, Remplacements',
  RSG: 'RSG, Mon dossier',
  ZIV: 'Envoi de courriels, Envoi de sms, Historique des SMS, Historique des accès, Exportations, Traitements en lot',
  TV: 'Messages, Alertes, Menus, Photos, Anniversaires, Écrans',
  Réglages: 'Utilisateurs, Connexions, Listes, Intégrations, Paramètres',
};

test.each<[string, Partial<Access>, Record<string, string>]>([
  ['a daycare in a browser', {}, web],
  [
    'a daycare in the desktop host',
    { isBureau: true },
    {
      ...web,
      Employé:
        "Liste, Congés, Horaire mobile, Horaire, Disponibilités, Registre d'appel, L. rappel, Remplacer, Historique des présences, " +
        'F. de temps, Événements, Secourismes, Empêchements, Rapport, Cumul des heures, Remplacements',
      ZIV:
        'Envoi de courriels, Envoi de sms, Liste des puces, Historique des SMS, Historique des accès, Exportations, ' +
        'Traitements en lot, Rapport COVID-19',
    },
  ],
  [
    'a daycare in the phone app',
    { isNativeApp: true },
    {
      ...web,
      'Auj.': web['Auj.'].replace(', Messagerie', ''),
      Enfant: 'Liste, Déplacements, Analyse, Historique, Horaire, Signatures',
      Employé: 'Liste, Congés, Horaire, L. rappel, Remplacer, F. de temps',
      ZIV: 'Envoi de sms, Historique des SMS',
    },
  ],
  [
    'without a connection',
    { online: false },
    { 'Auj.': 'Présence, Calendrier, Inspections, Rapport de visite, Règlement', RSG: 'RSG' },
  ],
  [
    'a coordinating office',
    { clientType: 'BC' },
    {
      'Auj.': web['Auj.'],
      Employé: 'Horaire, L. rappel, Remplacer',
      RSG: web.RSG,
      Réglages: 'Utilisateurs, Intégrations, Paramètres',
    },
  ],
  [
    'a home provider',
    { clientType: 'RSG' },
    {
      'Auj.': web['Auj.'].replace(', Messagerie', ''),
      Employé: 'Horaire, L. rappel, Remplacer',
      RSG: web.RSG,
      Réglages: 'Utilisateurs, Intégrations, Paramètres',
    },
  ],
  [
    'a user who only takes attendance',
    { isUserInRoles: (required) => !required.length || required.includes(roles.presence) },
    { 'Auj.': 'Présence, Messagerie', Réglages: 'Paramètres' },
  ],
  [
    'a parent without a role',
    { isParent: true, isUserInRoles: (required) => !required.length },
    { Réglages: 'Paramètres' },
  ],
])('menus of %s', (_, access, expected) => expect(titles(access)).toEqual(expected));

test('a school service', () => {
  const school = { clientType: 'ECOLE' };
  expect(titles(school)).toMatchObject({
    Enfant:
      'Liste, Analyse des présences, Déplacements, Historique des départs, Sommaire des prés., Horaire des enfants',
    Employé: 'Horaire, L. rappel, Remplacer',
  });
  const bureau = titles({ ...school, isBureau: true });
  expect(bureau['Enfant']).toContain('Historique des présences');
  expect(bureau['Employé']).toBe('L. rappel, Remplacer');
});

test('a menu keeps the entries of its sections for the screens that list them', () => {
  const ziv = menusOf(everyone).find(({ name }) => name === 'ZIV');
  const groupes = ziv?.routes.find(({ config }) => config.settings.urlParam === 'groupe');
  expect(groupes?.config.settings).toMatchObject({ section: 'Enfants', id: 'Groups' });
  // An office that has no template yet begins there.
  const office = menusOf({ ...everyone, clientType: 'BC' }).find(({ name }) => name === 'Réglages');
  expect(office?.routes.map(({ config }) => config.title)).toContain("Rapports d'inspection");
});

test.each([
  ['from the start address to the first entry', {}, '/', undefined, '/accueil'],
  [
    "from the start address to a provider's own file, though everybody has the chat",
    {
      isUserInRoles: (required: readonly string[]) =>
        !required.length || required.includes(roles.RsgDeMerlune),
    },
    '/',
    undefined,
    '/current_rsg',
  ],
  ['a file of a child stays', {}, '/enfant/12', undefined, '/enfant/12'],
  ['another group than the current screen: its first entry', {}, '/presence', { name: 'Enfant' }, '/enfants'],
  [
    'another group: the entry opened last in it',
    {},
    '/presence',
    { name: 'Enfant', lastMenu: '/signatures' },
    '/signatures',
  ],
  [
    'the group of the current screen',
    {},
    '/enfant/12',
    { name: 'Enfant', lastMenu: '/signatures' },
    '/enfant/12',
  ],
  [
    'another group: the entry opened last, which shares its screen with another one',
    { clientType: 'BC' },
    '/rsgs',
    { name: 'Auj.', lastMenu: '/rapport_visite' },
    '/rapport_visite',
  ],
  ['an entry that is gone offline', { online: false }, '/enfants', undefined, '/presence'],
  [
    'the recall list, whose address holds optional parts',
    {},
    '/x',
    { name: 'Employé', lastMenu: '/listeRappel' },
    '/listeRappel',
  ],
  ['a group that opens pages of the shell', {}, '/x', { name: 'TV' }, '/'],
  ['entries before it that open views of the desktop host', schoolHost, '/', undefined, '/email'],
  ['a group of nothing but such views', schoolHost, '/email', { name: 'Enfant' }, '/'],
])('first screen: %s', (_, access, path, group, expected) =>
  expect(firstAvailable(menusOf({ ...everyone, ...access }), path, group)).toBe(expected),
);

test.each([
  ['/presence', 'presence', {}],
  ['/presence/', 'presence', {}],
  ['/Presence', undefined, {}],
  ['/table/groupe', 'table', { param: 'groupe' }],
  ['/employe/A%2Fb/1', 'employe', { id: 'A/b', back: '1', menu: undefined }],
  ['/employe', undefined, {}],
  ['/enfant/%E0', 'enfant', { id: '%E0' }],
  ['/dummy_PuceView', undefined, {}],
  ['/historyMenu', undefined, {}],
])('the address %s opens %s', (path, name, params) => {
  const opened = match(path);
  expect(opened?.route.name).toBe(name);
  if (opened) expect(opened.params).toMatchObject(params);
});

test.each([
  ['/inspection_liste/12', false],
  ['/inspection_liste/x', true],
  ['/ft/2026-12-28', false],
  ['/ft/2026-13-28', true],
  ['/journal/new-A12', false],
  ['/listeRappel', false],
  ['/listeRappel/A12/2027/0/4', false],
])('the address %s says nothing to its screen: %s', (path, expected) =>
  expect(match(path)?.isUnreadable).toBe(expected),
);

test('of several entries with one address, the first pattern opens with the rights of the last', () => {
  expect(match('/horaire')?.route.url).toBe('/horaire/:personneId?');
  expect(match('/sms')?.route.config.settings.permissions).toEqual([roles.admin, roles.bureau]);
});

test.each([
  ['communication', 'CPE', false],
  ['demandes', 'CPE', true],
  ['demandes', 'ECOLE', false],
  ['rapport_visite', 'BC', true],
] as const)('the role %s opens something in a house of type %s: %s', (role, type, expected) =>
  expect(opensAnything([roles[role]], type)).toBe(expected),
);
