import assert from 'node:assert/strict';
import { test } from 'node:test';
import { droit, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { backend, hire, signIn } from '../testing.ts';
import type { Visitor } from '../visitor.ts';
import { accountsOf } from './accounts.ts';
import { application, devicesOf } from './devices.ts';
import { endAccess } from './comptes.rules.ts';
import { day } from '../time.ts';

const { bureau, cpe } = backend.databases;
const accounts = accountsOf(backend.common);
const direction = await signIn('direction');
const { password } = accounts.find('direction@demo.example')!;

const employee = (more: Partial<Row<'personne'>>) => ({
  ...{ nom: 'Roy', prenom: 'Anne', personne_type_id: 2, statut: 208, bc_id: 1, ...more },
});
const enter = async (email: string, secret = 'demo') => {
  const visitor = await signIn();
  await visitor.signIn(email, secret);
  return visitor;
};

/** What her letter lets her do. */
async function begin(usager: string): Promise<Visitor> {
  await direction.get(`/api/Account/RegisterAuto?userName=${usager}`);
  const letter = backend.outbox.all('email').findLast(({ recipient }) => recipient === usager)!;
  const { pathname, search } = new URL((letter.content as { link: string }).link);
  await direction.post(pathname + search, { password: 'Soleil1!', confirmation: 'Soleil1!' });
  return enter(usager, 'Soleil1!');
}

for (const [when, leave] of [
  ['whose file is archived', (id: string) => direction.save(['personne', 'Modified', { id, statut: 220 }])],
  [
    'whose last day is over',
    (id: string) => {
      cpe.prepare('UPDATE personne SET date_depart = ? WHERE id = ?').run(day(-40), id);
      endAccess(backend, cpe, day(-1));
    },
  ],
  [
    'whose address was cleared',
    (id: string) => direction.save(['personne', 'Modified', { id, usager: null }]),
  ],
  [
    'who changed her own address before such changes were noted',
    (id: string) => void cpe.prepare('UPDATE personne SET usager = NULL WHERE id = ?').run(id),
  ],
  ['whose file is still open', () => undefined],
] as const) {
  test(`nobody ${when} comes in as the next one who has her address`, async () => {
    const { id, visitor } = await hire([droit.presences]);
    const { usager } = cpe.one('personne', { id })!;
    accounts.setOtp(usager!, 'SECRET');
    await leave(id);
    await direction.get(`/api/Account/SendResetPassword?userName=${usager}`);
    const { link } = backend.outbox.all('email').at(-1)!.content as { link: string };
    const next = `après ${id}`;
    await direction.save(['personne', 'Added', employee({ id: next, usager })]);
    assert.match(direction.notice, /courriel d'activation/);
    await assert.rejects(visitor.get('/api/Account/Roles'), { status: 401 });
    await assert.rejects(enter(usager!), { status: 400 });
    assert.match(await direction.get<string>(new URL(link).pathname + new URL(link).search), /plus valide/);
    const [account] = await direction.get<object[]>(`/api/Account/Users?id=${encodeURIComponent(next)}`);
    assert.deepEqual(account, { email: usager, active: false });

    const her = await begin(usager!);
    const persons = await her.get<{ PersonneId: string }[]>('/api/Account/Modules');
    assert.ok(persons.some(({ PersonneId }) => PersonneId === next));
    await direction.save(['personne', 'Modified', { id: next, telephone1: '5145550101' }]);
    await her.get('/api/Account/Modules');
    // A slip, put right at once, though the old file may still bear her address.
    for (const statut of [209, 208]) await direction.save(['personne', 'Modified', { id: next, statut }]);
    await enter(usager!, 'Soleil1!');
  });
}

for (const isInvited of [false, true]) {
  test(`who comes back gets another address than the one that a colleague ${isInvited ? 'is invited by' : 'uses'} now`, async () => {
    const { id } = await hire([]);
    const { usager } = cpe.one('personne', { id })!;
    await direction.save(['personne', 'Modified', { id, statut: 209 }]);
    await direction.save(['personne', 'Added', employee({ id: `suit ${id}`, usager })]);
    const her = isInvited ? null : await begin(usager!);
    const back = (more: object) => direction.save(['personne', 'Modified', { id, statut: 208, ...more }]);
    for (const dates of [{}, { date_depart: day(-9), date_embauche: day(9) }])
      await assert.rejects(back(dates), { Message: /quelqu'un d'autre/ });
    await back({ usager: `retour.${usager}` });
    const [profile, ...others] = await (her ?? (await begin(usager!))).get<{ PersonneId: string }[]>(
      '/api/Account/Modules',
    );
    assert.deepEqual([profile?.PersonneId, others], [`suit ${id}`, []]);
  });
}

const successor = { nom: 'Tremblay', prenom: 'Zoé' };
for (const [how, ends, changes] of [
  ['her address is misspelt for a moment', false, (usager) => [{ usager: 'faute@demo.example' }, { usager }]],
  ['her file is closed for a moment', false, () => [{ statut: 209 }, { statut: 208 }]],
  ['she has a last day by mistake', false, () => [{ date_depart: day(-1) }, { date_depart: null }]],
  ['she marries, and her first name is corrected', false, () => [{ nom: 'Mariée' }, { prenom: 'Jo' }]],
  ['her file is renamed for her successor', true, () => [successor]],
  ['it is renamed while it is closed', true, () => [{ statut: 209 }, successor, { statut: 208 }]],
  ['it is renamed while it has no address', true, (usager) => [{ usager: null }, successor, { usager }]],
] as [string, boolean, (usager: string) => Partial<Row<'personne'>>[]][]) {
  test(`${how}: the password ${ends ? 'ends' : 'stays'}`, async () => {
    const { id } = await hire([]);
    const { usager } = cpe.one('personne', { id })!;
    for (const change of changes(usager!)) await direction.save(['personne', 'Modified', { id, ...change }]);
    if (ends) await assert.rejects(enter(usager!), { status: 400 });
    else await (await enter(usager!)).get('/api/Account/Roles');
  });
}

test("who keeps all employees' files closes any but an administrator's, and gives none to somebody else", async () => {
  const { visitor } = await hire([droit.employes, droit.tousEmployes]);
  const change = (id: string, more: object) => visitor.save(['personne', 'Modified', { id, ...more }]);
  const admin = await hire([droit.administration], { date_embauche: day(-300) });
  for (const more of [{ statut: 209 }, { date_depart: day(-1) }, { date_depart: day(30) }])
    await assert.rejects(change(admin.id, more), { Message: /plus de droits/ }, JSON.stringify(more));
  const back = await hire([droit.administration], { date_embauche: day(-30), date_depart: day(-300) });
  await assert.rejects(change(back.id, { date_embauche: day(5) }), { Message: /plus de droits/ });
  await change(admin.id, { date_embauche: day(-400), nom: 'Mariée' });
  await assert.rejects(change(admin.id, successor), { Message: /plus de droits/ });
  const { nom, prenom, usager } = cpe.one('personne', { id: admin.id })!;
  const second = cpe.save('personne', employee({ nom, prenom, usager }));
  await assert.rejects(change(second.id!, successor), { Message: /à une autre personne/ });
  const colleague = await hire([droit.presences]);
  await change(colleague.id, { date_depart: day(-1) });
  await assert.rejects(change(colleague.id, { date_depart: null }), { Message: /rouvrir/ });
});

test('who signs in while her file is closed signs in again once it is open, where devices need an approval', async () => {
  const { id } = await hire([]);
  const devices = devicesOf(backend.common);
  devices.enforce('cpe', application, true);
  try {
    await direction.save(['personne', 'Modified', { id, statut: 209 }]);
    const visitor = await enter(`${id}@demo.example`);
    await direction.save(['personne', 'Modified', { id, statut: 208 }]);
    const [profile] = await visitor.get<{ Locked: boolean }[]>('/api/Account/Modules');
    assert.equal(profile!.Locked, true);
  } finally {
    devices.enforce('cpe', application, false);
  }
});

test("who works in another house too keeps her password, and comes in by it as nobody's successor", async () => {
  const { id } = await hire([]);
  const { nom, prenom, usager } = cpe.one('personne', { id })!;
  bureau.save('personne', employee({ nom, prenom, usager }));
  await direction.save(['personne', 'Modified', { id, statut: 220 }]);
  const next = (name: object) => direction.save(['personne', 'Added', employee({ usager, ...name })]);
  await assert.rejects(next({ id: 'autre' }), { Message: /dans un autre service de garde/ });
  await next({ id: 'elle', nom, prenom });
  await enter(usager!);
});

test('an administrator shuts out nobody who comes in by an address already, herself least of all', async () => {
  const usager = 'direction@demo.example';
  const { nom, prenom } = cpe.one('personne', { usager })!;
  // Who had it before her.
  cpe.save('personne', employee({ id: 'ancienne', usager, statut: 220 }));
  const add = (name: object) => direction.save(['personne', 'Added', employee({ usager, ...name })]);
  await assert.rejects(add({ id: 'sans adresse' }), { Message: /vous-même/ });
  await add({ id: 'second dossier', nom, prenom });
  await enter(usager);
  cpe.remove('personne', { id: ['ancienne', 'second dossier'] });
});

test('an administrator who changes her own address is told how she comes in; the last one keeps what opens', async () => {
  const { id, visitor } = await hire([droit.administration]);
  const { usager } = cpe.one('personne', { id })!;
  const change = (address: string) => visitor.save(['personne', 'Modified', { id, usager: address }]);
  await change('nouvelle.adresse@demo.example');
  assert.match(visitor.notice, /courriel d'activation/);
  await change(usager!);
  assert.equal(visitor.notice, '');
  // So is who corrects that of a colleague: she finds the door shut.
  const colleague = await hire([droit.presences]);
  await visitor.save(['personne', 'Modified', { id: colleague.id, usager: 'corrigee@demo.example' }]);
  assert.match(visitor.notice, /ne peut pas encore se connecter/);

  const others = cpe
    .all('role_personne', { role_id: droit.administration })
    .filter(({ personne_id }) => personne_id !== id);
  for (const role of others) cpe.remove('role_personne', role);
  // She has not opened her letter.
  const invited = cpe.save('personne', employee({ usager: 'invitee@demo.example' })).id;
  cpe.save('role_personne', { personne_id: invited, role_id: droit.administration });
  await assert.rejects(change('faute@demo.example'), { Message: /Créer un compte/ });
  await assert.rejects(visitor.save(['personne', 'Modified', { id, statut: 209 }]), { status: 403 });
  accounts.save('nouvelle.adresse@demo.example', { password, active: 1 });
  await change('nouvelle.adresse@demo.example');
  assert.match(visitor.notice, /avec la nouvelle/);
  for (const role of others) cpe.save('role_personne', role);
});

test('who has a second file, or works in another house too, keeps her password', async () => {
  const { id } = await hire([]);
  const { nom, prenom, usager } = cpe.one('personne', { id })!;
  await direction.save([
    'personne',
    'Added',
    employee({ id: `${id} bis`, nom, prenom, usager, personne_type_id: 3 }),
  ]);
  await enter(usager!);
  bureau.save('personne', employee({ nom, prenom, usager }));
  for (const one of [id, `${id} bis`])
    await direction.save(['personne', 'Modified', { id: one, statut: 220 }]);
  await enter(usager!);
});

/** A family whose file is open; the mother of its child has another one in a closed file. */
const child = (id: string, more: Partial<Row<'personne'>> = {}) =>
  cpe.save('personne', { id, prenom: id, nom: 'Dubé', personne_type_id: -1, statut: 208, ...more }).id!;
const parent = (enfant: string, more: Partial<Row<'personne'>>, type = -106) => {
  const values = { nom: 'Dubé', prenom: 'Julie', personne_type_id: typePersonne.parent, statut: 208 };
  const { id } = cpe.save('personne', { ...values, ...more });
  cpe.save('personne_lien', { personne_id: enfant, personne_liee_id: id, type, aut_venir_chercher: true });
  return id!;
};

test("nobody but the administration changes the address by which a parent, or a colleague, comes in: it opens her children's files", async () => {
  const open = child('Maude', { import_key: '812-19' });
  const { visitor } = await hire([droit.enfants, droit.employes, droit.tousEmployes]);
  const colleague = await hire([]);
  const mine = 'moi@demo.example';
  const mother = parent(open, { usager: 'julie@dube.example' });
  accounts.save('julie@dube.example', { password, active: 1 });
  const withOther = parent(open, { prenom: 'Luc', usager: null }, -107);
  cpe.save('personne_lien', { personne_id: child('Aîné'), personne_liee_id: withOther, type: -107 });
  const recrue = cpe.save('personne', employee({ nom: 'Recrue' })).id;
  const old = cpe.one('personne', { id: colleague.id })!;
  for (const rows of [
    [['personne', 'Modified', { id: mother, usager: mine }]],
    [['personne', 'Modified', { id: withOther, usager: mine }]],
    [['personne', 'Modified', { id: colleague.id, email_work: mine }]],
    [
      ['personne', 'Deleted', { id: colleague.id }],
      ['personne', 'Added', { ...old, usager: mine }],
    ],
    [['personne', 'Modified', { id: recrue, usager: mine }]],
  ] as const)
    await assert.rejects(visitor.save(...rows), { Message: /seule l'administration/ }, JSON.stringify(rows));
  await visitor.save(['personne', 'Modified', { id: mother, telephone1: '5145550101' }]);
  await direction.save(['personne', 'Modified', { id: mother, usager: 'julie.dube@dube.example' }]);
});

test("who keeps a child's open file writes the address that a parent lacks, and corrects it until somebody comes in by it", async () => {
  const { visitor } = await hire([droit.enfants]);
  const id = parent(child('Léo', { import_key: '813-19' }), { usager: null });
  const isFree = () => visitor.get<boolean>(`/api/personne/adresseLibre?contactId=${id}`);
  for (const usager of ['fuate@dube.example', 'faute@dube.example']) {
    assert.equal(await isFree(), true);
    await visitor.save(['personne', 'Modified', { id, usager }]);
  }
  accounts.save('faute@dube.example', { password, active: 1 });
  assert.equal(await isFree(), false);
  const change = visitor.save(['personne', 'Modified', { id, usager: null }]);
  await assert.rejects(change, { Message: /seule l'administration/ });
});

test('a mother comes in once, with all of her children; her partner and she as an employee come in apart', async () => {
  const usager = 'famille@dube.example';
  const [ainee, cadet] = [child('Rose'), child('Félix')];
  const first = parent(ainee, { usager });
  parent(ainee, { usager, prenom: 'Luc' }, -107);
  accounts.save(usager, { password, active: 1 });
  const her = await enter(usager);
  const profiles = () => her.get<{ PersonneId: string; personName: string }[]>('/api/Account/Modules');
  const names = async () => (await profiles()).map(({ personName }) => personName);
  assert.deepEqual(await names(), ['Julie Dubé', 'Luc Dubé']);

  const second = parent(cadet, { usager: 'Famille@dube.example', nom: 'DUBÉ', prenom: 'Julie ' });
  assert.deepEqual(await names(), ['Julie Dubé', 'Luc Dubé']);
  assert.equal((await profiles())[0]!.PersonneId, first, 'she stays who she was');
  const children = async () => {
    const persons = await her.get<Row<'personne'>[]>('/breeze/Breeze/personne');
    return persons.filter(({ personne_type_id }) => personne_type_id === -1).map(({ id }) => id);
  };
  assert.deepEqual((await children()).sort(), [cadet, ainee].sort());
  const journal = cpe.save('journal', { personne_id: cadet, fait: 1 });
  await her.get(`/api/Account/SimpleLogbookInfo?logbook_entry_id=${journal.id}`);

  cpe.remove('personne_lien', { personne_liee_id: second });
  assert.deepEqual(await children(), [ainee]);
  cpe.save('personne', employee({ nom: 'Dubé', prenom: 'Julie', usager }));
  assert.equal((await profiles()).length, 3);
});

test("an employee gets a father's address once it opens nothing of his, and not his password", async () => {
  const usager = 'pere@dube.example';
  const pere = parent(child('Éloi'), { usager, prenom: 'Luc' }, -107);
  accounts.save(usager, { password, active: 1 });
  const add = () => direction.save(['personne', 'Added', employee({ id: 'cuisinier', usager })]);
  await assert.rejects(add(), { Message: /comme parent/ });
  await direction.save(['personne', 'Modified', { id: pere, usager: null }]);
  await add();
  await assert.rejects(enter(usager), { status: 400 });
});

test("a child's own address opens nothing", async () => {
  const usager = 'ancien@dube.example';
  child('Zoé', { usager });
  accounts.save(usager, { password, active: 1 });
  const visitor = await enter(usager);
  await assert.rejects(visitor.get('/api/Account/Modules'), { status: 401 });
  // Nor was it hers, once she has left: it is that of her mother, who begins to work here.
  cpe.save('personne', { id: 'Zoé', date_depart: day(-1) });
  endAccess(backend, cpe, day(-1));
  await direction.save(['personne', 'Added', employee({ id: 'mère de Zoé', usager })]);
  await enter(usager);
});
