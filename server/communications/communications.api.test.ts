import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';

const { cpe } = backend.databases;
const direction = await signIn('direction');
const [parents, employes] = [{ id: 0 }, { id: 1 }];

const sent = (kind: 'sms' | 'email') => backend.outbox.all(kind).map(({ recipient }) => recipient);
const groupes = await direction.get<{ id: string; installationId: number }[]>('/api/groupe/get');
const body = { selectedInstallations: [], selectedGroupes: [], Subject: 'Fermé', message: 'Fermé demain.' };

test('the parents of the chosen groups get one SMS a phone, and nobody else does', async () => {
  const [first, ...others] = groupes;
  const send = async (selectedGroupes: object[]) => {
    const before = sent('sms').length;
    const data = { ...body, selectedTypes: [parents], selectedGroupes };
    const count = await direction.post('/api/messages/sendCommunicationSms', data);
    const numbers = sent('sms').slice(before);
    assert.equal(count, numbers.length);
    assert.equal(new Set(numbers).size, numbers.length);
    return numbers;
  };
  const [one, rest] = [await send([first!]), await send(others)];
  assert.ok(one.length && rest.length);
  assert.ok(one.some((number) => !rest.includes(number)));
  assert.deepEqual(await send([]), []);
});

test('a child without a group is reached with the whole installation, and with no part of it', async () => {
  const { id, installation_id, personne_id } = cpe
    .all('contrat')
    .find((one) => one.installation_id === groupes[0]!.installationId && one.mf_id)!;
  const child = cpe.one('personne', { id: personne_id })!;
  const parent = cpe.save('personne', { id: 'seul', personne_type_id: 1, telephone3: '4185550199' });
  cpe.save('personne_lien', { personne_id: child.id, personne_liee_id: parent.id, type: -106 });
  for (const one of cpe.all('contrat', { personne_id })) cpe.save('contrat', { id: one.id, mf_id: null });
  for (const one of cpe.all('contrat_detail', { contrat_id: id })) {
    cpe.save('contrat_detail', { id: one.id, mf_id: null });
  }
  const here = groupes.filter(({ installationId }) => installationId === installation_id);
  const reached = async (selectedGroupes: object[]) => {
    const before = sent('sms').length;
    const selectedInstallations = [{ id: installation_id }];
    const data = { ...body, selectedTypes: [parents], selectedInstallations, selectedGroupes };
    await direction.post('/api/messages/sendCommunicationSms', data);
    return sent('sms').slice(before).includes('4185550199');
  };
  assert.deepEqual([await reached(here), await reached(here.slice(1))], [true, false]);
  // Whoever wants no SMS gets none, and neither does a family whose child has left.
  for (const change of [
    { id: parent.id, sms_actif: 0 },
    { id: child.id, statut: 220 },
  ]) {
    const before = cpe.one('personne', { id: change.id })!;
    cpe.save('personne', change);
    assert.equal(await reached(here), false);
    cpe.save('personne', before);
  }
  assert.equal(await reached(here), true);
});

test('between two years, a school writes to the parents of those who begin next, with or without groups', async () => {
  const { id: installation_id } = cpe.save('installation', { nom: 'École' });
  const { id: mf_id } = cpe.save('milieu_familial', { id: 'maternelle', nom: 'Maternelle' });
  const pupil = (id: string, telephone3: string, more: object) => {
    cpe.save('personne', { id, personne_type_id: -1, statut: 208 });
    cpe.save('personne', { id: `parent-${id}`, personne_type_id: 1, telephone3 });
    cpe.save('personne_lien', { personne_id: id, personne_liee_id: `parent-${id}`, type: -106 });
    return cpe.save('contrat', { personne_id: id, installation_id, periodicite: 1, ...more });
  };
  pupil('grand', '4185550200', { mf_id, date_debut: day(-300), date_fin: day(-10) });
  pupil('petit', '4185550201', { date_debut: day(40) });
  const inGroup = pupil('moyen', '4185550202', { mf_id, date_debut: day(41) });
  const reached = async () => {
    const before = sent('sms').length;
    const offered = await direction.get<typeof groupes>('/api/groupe/get');
    const selectedGroupes = offered.filter(({ installationId }) => installationId === installation_id);
    const selectedInstallations = [{ id: installation_id }];
    const data = { ...body, selectedTypes: [parents], selectedInstallations, selectedGroupes };
    await direction.post('/api/messages/sendCommunicationSms', data);
    return [selectedGroupes.length, ...sent('sms').slice(before).sort()];
  };
  assert.deepEqual(await reached(), [1, '4185550201', '4185550202']);
  cpe.save('contrat', { id: inGroup.id, mf_id: null });
  assert.deepEqual(await reached(), [0, '4185550201', '4185550202']);
});

test('an e-mail to the employees of an installation stands among the sent e-mails', async () => {
  const selectedInstallations = [{ id: cpe.all('installation')[0]!.id }];
  const data = { ...body, selectedTypes: [employes], selectedInstallations };
  const before = sent('email').length;
  const count = await direction.post('/api/messages/sendCommunicationEmail', data);
  const addresses = sent('email').slice(before);
  assert.equal(count, addresses.length);
  assert.ok(addresses.includes('educatrice@demo.example'));
  assert.ok(!addresses.includes('parent@demo.example'));
  assert.equal(cpe.one('email', { sujet: 'Fermé' })!.statut, 1);

  const { id, usager } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  // Some employees have given their address at work alone.
  const atWork = 'audrey@travail.example';
  cpe.save('personne', { id, usager: null, email_work: atWork });
  assert.equal(await direction.post('/api/messages/sendCommunicationEmail', data), count);
  assert.ok(sent('email').includes(atWork));
  const { employes: offered } = await direction.get<{ employes: { email: string }[] }>(
    '/api/personne/v2/getAllContacts',
  );
  assert.ok(offered.some(({ email }) => email === atWork));

  cpe.save('personne', { id, usager, email_work: null, email_actif: 0 });
  assert.equal(await direction.post('/api/messages/sendCommunicationEmail', data), Number(count) - 1);
  const { employes: known } = await direction.get<{ employes: { id: string; declines: boolean }[] }>(
    '/api/personne/v2/getAllContacts',
  );
  assert.equal(known.find((one) => one.id === id)!.declines, true);
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.post('/api/messages/sendCommunicationEmail', data), { status: 400 });
});
