import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit, typeDocument } from '#domain/entities/codes';
import type { TypeName } from '#domain/entities/index';
import { rightsOf } from '#domain/rights/index';
import type { Holder } from '#domain/rights/model';
import { types } from './entity-service/model.ts';
import { backend, type Declared, declaredCalls, hire, signIn } from './testing.ts';
import { day } from './time.ts';
import type { Visitor } from './visitor.ts';

/*
 * Rights begin with nobody. These tables name what is open all the same, and why: a new type or call that belongs to no
 * role fails here until its reason stands among them.
 */

/** Calls that ask for no role: for whoever is signed in, and for everybody who works here. */
const callsWithoutRole: Readonly<Record<string, readonly string[]>> = {
  'her own account, profiles and rights': [
    ...['Account/Modules', 'Account/Roles', 'Account/Installations', 'Account/userOption'],
    ...['Account/setInstallation', 'Account/IsTolvanex', 'account/otp', 'account/reset_otp'],
    ...['Account/delete', 'TermsConditions/AcceptTermCondition'],
  ],
  'notices on her own phone': ['PushNotification/register'],
  'pictures and documents, each by the rights of its row': [
    ...['Photo/getPhoto', 'Photo/getPhotoPerson', 'Document/getDocument', 'Document/getPhotos'],
  ],
  'what the page says of itself': ['account/database_info', 'account/beta', 'version/message'],
  'everybody who works here may write to the others': [
    ...['chat/activated', 'chat/activate', 'chat/signature', 'chat/conversations', 'chat/conversation'],
    ...['chat/users', 'chat/participants', 'chat/oneonone', 'chat/deleteAccount', 'chat/sendInvitation'],
  ],
};

/** Types of which everybody who works here reads more than rows about herself. */
const typesWithoutRole: Readonly<Record<string, readonly TypeName[]>> = {
  'names and pictures of colleagues, and the logo': ['personne', 'documents'],
  'what things, places and groups are called': [
    ...([
      'allergie',
      'allergie_severite',
      'bc_switch',
      'bureau_coord',
      'covid_questionnaire_question',
    ] as const),
    ...(['enfant_document_type', 'ferie', 'fonction', 'groupe_age', 'horairecode', 'installation'] as const),
    ...(['medicament', 'milieu_familial', 'presence_arrivee_depart_action'] as const),
    ...(['presence_arrivee_depart_status', 'role', 'service', 'suivi'] as const),
  ],
  'the menus go by which documents the house uses': ['enfant_document_type_defaut'],
  "her account's page says whether a code is asked of her": ['client_option', 'parameter'],
  'what the support desk publishes': ['issuelink', 'issuevote', 'jiraaction', 'jiraissue'],
};

type Who = 'employee' | 'provider' | 'parent' | 'attendance';
const holders: Readonly<Record<Who, Holder>> = {
  employee: { isParent: false, roles: new Set() },
  provider: { isParent: false, isProvider: true, roles: new Set([droit.milieuFamilial]) },
  parent: { isParent: true, roles: new Set([droit.enfants, droit.journal]) },
  attendance: { isParent: false, roles: new Set([droit.presences]) },
};

/** What the others read beyond that: a provider of her own home alone, and whoever takes attendance with no other role. */
const moreTypes: Readonly<Record<Exclude<Who, 'employee'>, Readonly<Record<string, readonly TypeName[]>>>> = {
  provider: {
    'her household, and whom the children of her home belong to': ['personne_lien', 'personne_mf'],
    'her own file at the office': [
      ...(['heure_ouverture', 'suivi_date', 'suivi_date_mf'] as const),
      ...(['suivi_date_personne', 'suivi_date_rsg'] as const),
    ],
  },
  parent: { 'when the house plans, and what it asks parents': ['horaire_periode', 'horaire_sondage'] },
  attendance: {
    'the children who are expected, there or away, and who fetches them': [
      ...(['C_current_contrat_service', 'C_current_contrat_detail_service', 'enfant'] as const),
      ...(['C_current_presence_histo_detail', 'horaire', 'presence_debuts', 'presence_fins'] as const),
      ...(['presence_debuts_reader_info', 'presence_fins_reader_info', 'presence_histo'] as const),
      ...(['presence_lieu', 'presence_depart_personne', 'personne_lien', 'v_personne_lien'] as const),
      ...(['presence_arrivee_depart', 'presence_arrivee_depart_notification', 'personne_mf'] as const),
    ],
    'what may hurt them': ['allergie_personne', 'medicament_personne', 'covid_questionnaire'],
    'in which installation somebody is today': ['C_employe_installation', 'educatrice_installation', 'puce'],
    'what she takes along when there is no network': [
      ...(['offline_param', 'offline_param_installation', 'offline_param_mf'] as const),
    ],
  },
};

/** What the role for attendance changes beyond her own settings; nobody else here changes anything that isn't her own or her family's. */
const attendanceChanges: readonly TypeName[] = [
  ...(['documents', 'horaire', 'presence_debuts', 'presence_fins', 'presence_histo'] as const),
  ...(['presence_lieu', 'presence_depart_personne', 'presence_arrivee_depart'] as const),
  ...(['presence_arrivee_depart_notification'] as const),
  ...(['offline_param', 'offline_param_installation', 'offline_param_mf'] as const),
];

const calls = await declaredCalls();
const send = (who: Visitor, { method, path }: Declared): Promise<unknown> =>
  who[method](path.replace(/:\w+/g, 'x'), method === 'get' || method === 'delete' ? undefined : {});

/** Refused for who she is, before the call looks at what was sent. */
const isNotForHer = ({ Message }: { readonly Message?: string }) =>
  /rôle|Réservé à l'administration|réservée au personnel/.test(Message ?? '');

const named = (table: Readonly<Record<string, readonly string[]>>) => Object.values(table).flat().sort();
const names = Object.keys(rightsOf) as TypeName[];
/** Types of which somebody reads or changes what is neither hers nor her family's. */
const reaches = (who: Who, what: 'read' | 'change') =>
  names.filter((name) =>
    rightsOf[name][what].some(
      (grant) =>
        grant.isHeldBy(holders[who]) &&
        !(grant.terms.to === 'parents' && grant.terms.rows) &&
        grant.terms.rows !== 'own',
    ),
  );

test("a role for one kind of people or papers reaches no other by a key that she isn't shown", async () => {
  const { cpe } = backend.databases;
  const colleague = (await hire([])).id;
  const child = cpe.one('personne', { personne_type_id: -1 })!.id;
  const period = { horaire_periode_id: 1, type: 0, start_time: day(), description: 'Maladie' };
  const shift = cpe.save('horaire', { ...period, personne_id: colleague }).id;
  const enfant_document_type_id = typeDocument.photos;
  const paper = cpe.save('enfant_document', { personne_id: child, enfant_document_type_id }).id;
  const dates = `dateDebut=${day()}&dateFin=${day()}`;
  const papers = { enfantDocumentTypeId: enfant_document_type_id, enfantDocumentIds: [paper] };

  type Attempt = (visitor: Visitor) => Promise<unknown>;
  for (const [role, attempt] of [
    [droit.enfants, (her) => her.get(`/api/horaires/enfants?personneId=${colleague}&${dates}`)],
    [droit.enfants, (her) => her.get('/api/puce/puce?typePuce=2')],
    [droit.signatures, (her) => her.post('/api/ficheprotocole/checkDefault', { personneId: colleague })],
    [droit.incidents, (her) => her.post('/api/ficheprotocole/deleteallincident', papers)],
    [droit.bureau, (her) => her.post('/api/secourismes/getSecourisme', { personneId: child })],
    [
      droit.listeRappel,
      (her) => her.get(`/api/liste_rappel/remplace?horaireId=${shift}&personneId=${child}`),
    ],
  ] as readonly (readonly [number, Attempt])[]) {
    const { visitor } = await hire([role]);
    await assert.rejects(attempt(visitor), { status: 400 }, `role ${role}`);
  }
  assert.ok(cpe.one('enfant_document', { id: paper }));

  cpe.save('personne', { id: colleague, puce_id: cpe.save('puce', { code: '04A1' }).id });
  const { visitor: hers } = await hire([droit.enfants]);
  const [badge] = await hers.get<{ name: string | null }[]>(
    `/api/puce/getPuceEnfant?personne_id=${colleague}`,
  );
  assert.equal(badge?.name, null);

  const { id, visitor } = await hire([droit.employes]);
  const own = `personneId=${id}&horairePeriodeId=1&horaireId=${shift}&${dates}`;
  assert.deepEqual(await visitor.get(`/api/horaires/horaires?${own}`), []);
});

test('calls that ask for no role are the ones that are named', () => {
  const open = calls.filter(({ word }) => word === 'everyone' || word === 'everyEmployee');
  const paths = open.map(({ path }) => path.replace('/api/', ''));
  assert.deepEqual([...new Set(paths)].sort(), named(callsWithoutRole));
});

test('an employee without a role is refused at every other call', async () => {
  const { visitor } = await hire([]);
  for (const call of calls.filter(({ word }) => word.startsWith('for'))) {
    await assert.rejects(send(visitor, call), isNotForHer, call.path);
  }
});

test("she reads of every other type nothing but rows about herself, and changes nobody else's row", async () => {
  const { id, visitor } = await hire([]);
  const { cpe } = backend.databases;
  assert.deepEqual(reaches('employee', 'read').sort(), named(typesWithoutRole));
  assert.deepEqual(reaches('employee', 'change'), []);
  for (const { name, service, key } of types.values()) {
    const type = name as TypeName;
    const rows = await visitor.get<Record<string, unknown>[]>(`/breeze/${service}/${type}`);
    const isHers = (row: Record<string, unknown>) => (row['personne_id'] ?? row['id']) === id;
    if (!named(typesWithoutRole).includes(type)) assert.ok(rows.every(isHers), type);

    const row = cpe.all(type).find((one) => !isHers(one as Record<string, unknown>));
    if (!row || cpe.computed.has(type)) continue;
    const isRefused = { status: 403 };
    await assert.rejects(visitor.save([type, 'Deleted', row]), isRefused, `${type} deleted`);
    const fresh = { ...row, [key[0]!]: typeof Object(row)[key[0]!] === 'number' ? -1 : 'nouveau' };
    await assert.rejects(visitor.save([type, 'Added', fresh]), isRefused, `${type} added`);
  }
});

test('a provider, a parent and whoever takes attendance read more by the tables alone', () => {
  const known = named(typesWithoutRole);
  for (const who of ['provider', 'parent', 'attendance'] as const) {
    const more = reaches(who, 'read').filter((name) => !known.includes(name));
    assert.deepEqual(more.sort(), named(moreTypes[who]), who);
  }
  assert.deepEqual(reaches('provider', 'change'), []);
  assert.deepEqual(reaches('parent', 'change'), []);
  assert.deepEqual(reaches('attendance', 'change').sort(), [...attendanceChanges].sort());
});

test('providers and parents are refused at the calls of the staff, and one role opens no call of another', async () => {
  const [provider, parent] = [await signIn('rsg'), await signIn('parent')];
  const { visitor: attendance } = await hire([droit.presences]);
  for (const call of calls.filter(({ word }) => word.startsWith('for'))) {
    const { path, roles, word } = call;
    const isOfHerDay =
      word !== 'for' && [droit.presences, droit.journal].some((role) => roles.includes(role));
    if (!isOfHerDay) await assert.rejects(send(provider, call), isNotForHer, path);
    if (word !== 'forFamilies') await assert.rejects(send(parent, call), isNotForHer, path);
    if (!roles.includes(droit.presences)) await assert.rejects(send(attendance, call), isNotForHer, path);
  }
});
