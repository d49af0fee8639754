import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

interface Group {
  readonly id: number;
  readonly nom: string;
  readonly membersQty: number;
}
interface Contacts {
  readonly children: readonly { name: string; status: number[]; parents: { email: string }[] }[];
  readonly installations: readonly { groups: readonly { name: string }[] }[];
  readonly groupContacts: readonly { id: string; email: string; groupContact: { name: string } }[];
}

const direction = await signIn('direction');

test('staff can write to the parents of a child, not to all who fetch it; parents see nobody', async () => {
  const { cpe } = backend.databases;
  const { id: personne_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const email = 'grand-mere@demo.example';
  const { id: personne_liee_id } = cpe.save('personne', { personne_type_id: 1, usager: email });
  cpe.save('personne_lien', { personne_id, personne_liee_id, type: -111 });
  const { children } = await direction.get<Contacts>('/api/personne/v2/getAllContacts');
  const lea = children.find(({ name }) => name === 'Tremblay Léa')!;
  assert.deepEqual(lea.status, [0]);
  const emails = lea.parents.map((parent) => parent.email);
  assert.deepEqual([emails.includes('parent@demo.example'), emails.includes(email)], [true, false]);
  const parent = await signIn('parent');
  for (const path of ['personne/v2/getAllContacts', 'email/getGroupContacts', 'puce/puce?typePuce=1'])
    await assert.rejects(parent.get(`/api/${path}`), { status: 400 });
});

test('a child who spends a day in the other building brings no group of that one along', async () => {
  const { cpe } = backend.databases;
  const groupsIn = async () => {
    const { installations } = await direction.get<Contacts>('/api/personne/v2/getAllContacts');
    return installations.map(({ groups }) => groups.map(({ name }) => name));
  };
  const before = await groupsIn();
  const { id: personne_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
  const { id: contrat_id, installation_id } = cpe.one('contrat', { personne_id })!;
  const other = cpe.all('contrat').find((contrat) => contrat.installation_id !== installation_id)!;
  const place = { mf_id: other.mf_id, installation_id: other.installation_id };
  cpe.save('contrat_detail', { contrat_id, semaine: 1, mardi: 1, ...place });
  assert.deepEqual(await groupsIn(), before);
});

test('a group of contacts has the members of its last list', async () => {
  const groups = () => direction.get<Group[]>('/api/email/getGroupContacts');
  const contact = (nom: string) => ({ nom, email: `${nom}@demo.example` });
  await direction.post('/api/email/addGroupContacts', { nom: 'Comité', members: ['a', 'b'].map(contact) });
  const { id, membersQty } = (await groups()).find(({ nom }) => nom === 'Comité')!;
  assert.equal(membersQty, 2);
  const changed = { id, nom: 'Comité de parents', members: [contact('c')] };
  await direction.post('/api/email/updateGroupContactsAndMembers', changed);
  const { groupContacts } = await direction.get<Contacts>('/api/personne/v2/getAllContacts');
  const ours = groupContacts.filter(({ groupContact }) => groupContact.name === 'Comité de parents');
  const [member] = await direction.get<{ id: number }[]>(`/api/email/groupContactMembers?groupId=${id}`);
  assert.deepEqual(
    ours.map((one) => [one.id, one.email]),
    [[`gc-${id}-${member!.id}`, 'c@demo.example']],
  );
  await direction.post('/api/email/deleteGroupContacts', { id });
  assert.ok((await groups()).every((group) => group.id !== id));
});

test('a group of contacts no longer writes to an employee who has left', async () => {
  const { cpe } = backend.databases;
  const employe = cpe.save('personne', { nom: 'Roy', personne_type_id: 2, statut: 208 });
  const member = { nom: 'Roy', email: 'roy@demo.example', personneId: employe.id };
  await direction.post('/api/email/addGroupContacts', { nom: 'Comité social', members: [member] });
  const isOffered = async () => {
    const { groupContacts } = await direction.get<Contacts>('/api/personne/v2/getAllContacts');
    return groupContacts.some(({ email }) => email === member.email);
  };
  assert.equal(await isOffered(), true);
  cpe.save('personne', { id: employe.id, statut: 220 });
  assert.equal(await isOffered(), false);
});

test('a badge is offered until someone has it', async () => {
  const offered = () => direction.get<{ id: number; date: string }[]>('/api/puce/puce?typePuce=1');
  const [badge] = await offered();
  assert.ok(badge!.date);
  const { cpe } = backend.databases;
  cpe.save('personne', { id: cpe.one('personne', { prenom: 'Léa' })!.id, puce_id: badge!.id });
  assert.ok((await offered()).every(({ id }) => id !== badge!.id));
});
