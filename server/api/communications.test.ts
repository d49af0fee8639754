import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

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
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.post('/api/messages/sendCommunicationEmail', data), { status: 400 });
});
