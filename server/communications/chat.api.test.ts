import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chatOf } from './chatAccounts.ts';
import { backend, signIn } from '../testing.ts';

interface Conversation {
  readonly id: string;
  readonly subject: string;
  readonly unread: number;
}

const [direction, educatrice, ecole] = await Promise.all(
  ['direction', 'educatrice', 'ecole'].map((one) => signIn(one)),
);
const visitor = await signIn();

/** What the page of somebody sends to the messaging service. */
async function identityOf(person: typeof visitor) {
  const user = await person.post<string>('/api/chat/activate');
  return { user, signature: await person.get<string>('/api/chat/signature') };
}
const ask = <T>(what: string, data: object) => visitor.post<T>(`/api/chatService/${what}`, data);

test('a message that is sent twice stands there once, and is unread until it is read', async () => {
  const [one, other] = [await identityOf(direction!), await identityOf(educatrice!)];
  const conversation = await direction!.put<string>('/api/chat/conversation?name=A%26B');
  const say = { ...one, conversation, id: 'm1', text: 'Bonjour' };
  // Nobody would read it.
  await assert.rejects(ask('write', say), { status: 400 });
  await assert.rejects(ask('messages', { ...other, conversation }), { status: 400 });
  await direction!.post('/api/chat/participants', { id: conversation, users: [other.user], type: 'add' });
  await ask('write', say);
  await ask('write', say);
  const unread = async () =>
    (await ask<Conversation[]>('conversations', other)).find(({ id }) => id === conversation)!;
  assert.deepEqual([(await unread()).subject, (await unread()).unread], ['A&B', 1]);
  assert.equal((await ask<object[]>('messages', { ...other, conversation })).length, 1);
  assert.equal((await unread()).unread, 0);
});

test('nobody reads with the signature of another, or with an old one', async () => {
  const [one, other] = [await identityOf(direction!), await identityOf(educatrice!)];
  const [expires, seal] = one.signature.split('.');
  for (const signature of [other.signature, `${Number(expires) + 1}.${seal}`, `1.${seal}`, '']) {
    await assert.rejects(ask('conversations', { user: one.user, signature }), { status: 403 });
  }
  await assert.rejects((await signIn('parent')).get('/api/chat/activated'), { status: 400 });
});

test('whoever was invited finds the conversation once her messaging is active', async () => {
  await identityOf(ecole!);
  await ecole!.delete('/api/chat/deleteAccount');
  assert.equal(await ecole!.get('/api/chat/activated'), '');
  await direction!.get('/api/chat/sendInvitation?email=Ecole@demo.example');
  const conversations = await ask<Conversation[]>('conversations', await identityOf(ecole!));
  assert.equal(conversations.length, 1);
  const letters = backend.outbox.all('email').length;
  for (const email of ['personne', 'parent@demo.example', 'inconnue@demo.example'])
    await assert.rejects(direction!.get(`/api/chat/sendInvitation?email=${email}`), { status: 400 });
  assert.equal(backend.outbox.all('email').length, letters);
  // Nobody's mailbox is filled.
  const invite = () => direction!.get('/api/chat/sendInvitation?email=ecole@demo.example');
  for (let sent = 1; sent < 5; sent++) await invite();
  await assert.rejects(invite(), { Message: /Réessayez dans une heure/ });
});

test('who has another name is called by it as soon as she opens her messaging', async () => {
  await identityOf(direction!);
  const { user } = await identityOf(educatrice!);
  const nameOf = async () => {
    const users = await direction!.get<{ id: string; name: string }[]>('/api/chat/users?type=add&id=x');
    return users.find(({ id }) => id === user)!.name;
  };
  const { cpe } = backend.databases;
  const { id, nom, prenom } = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  assert.equal(await nameOf(), `${prenom} ${nom}`);
  cpe.save('personne', { id, nom: 'Lavoie' });
  await educatrice!.get('/api/chat/signature');
  cpe.save('personne', { id, nom });
  assert.equal(await nameOf(), `${prenom} Lavoie`);
});

test('the provider of a home daycare writes to her office, and finds no other provider', async () => {
  const { bureau } = backend.databases;
  const colleague = bureau
    .all('personne', { personne_type_id: 2 })
    .find(({ usager }) => usager !== 'rsg@demo.example')!;
  const { id } = chatOf(backend.common).open({
    client: 'bureau',
    personne_id: colleague.id!,
    name: 'Une collègue',
    email: colleague.usager!,
  });
  const [rsg, agente] = await Promise.all([signIn('rsg'), signIn('bureau')]);
  const { user: office } = await identityOf(agente);
  await identityOf(rsg);
  const found = async (who: typeof visitor) =>
    (await who.get<{ id: string }[]>('/api/chat/users?type=add&id=')).map((one) => one.id);
  assert.ok((await found(agente)).includes(id));
  assert.ok((await found(rsg)).includes(office));
  assert.ok(!(await found(rsg)).includes(id));
  await assert.rejects(rsg.post('/api/chat/oneonone', { id }), { status: 400 });
});

test('nobody writes to a colleague who has left as if she read it', async () => {
  const [one, other] = [await identityOf(direction!), await identityOf(educatrice!)];
  const id = await direction!.post<string>('/api/chat/oneonone', { id: other.user });
  const hasLeft = async () => {
    type Participant = { id: string; hasLeft: boolean };
    const all = await ask<{ id: string; participants: Participant[] }[]>('conversations', one);
    const { participants } = all.find((conversation) => conversation.id === id)!;
    return participants.find((participant) => participant.id === other.user)!.hasLeft;
  };
  const { cpe } = backend.databases;
  const person = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  assert.equal(await hasLeft(), false);
  cpe.save('personne', { id: person.id, statut: 220 });
  assert.equal(await hasLeft(), true);
});
