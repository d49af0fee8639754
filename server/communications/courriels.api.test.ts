import assert from 'node:assert/strict';
import { test } from 'node:test';
import { typePersonne } from '#domain/entities/codes';
import { backend, signIn } from '../testing.ts';
import { messageFor } from './courriels.ts';

interface Details {
  readonly id: number;
  readonly destinataires: readonly {
    id: number;
    email: string;
    status: number;
    errorMessage: string | null;
  }[];
}

const direction = await signIn('direction');
const { cpe } = backend.databases;
const lea = cpe.one('personne', { usager: 'parent@demo.example' })!;
const mother = { id: lea.id, personneId: lea.id, name: lea.nom, email: lea.usager };
const sent = () => backend.outbox.all('email').map(({ recipient }) => recipient);

/** A draft with its text and its recipients. */
async function draft(date: Date, ...destinataires: readonly object[]): Promise<number> {
  const { id } = await direction.get<Details>('/api/email/getDetails?emailId=0');
  const text = { id, subject: 'Sortie', from: 'direction@demo.example', message: '<p>Bonjour {Prenom}</p>' };
  assert.equal(await direction.post('/api/email/saveEmail', { ...text, date }), true);
  await direction.post('/api/email/saveRecipients', { emailId: id, destinataires });
  return id;
}
const move = (id: number, statut: number) =>
  direction.get(`/api/email/changeStatut?emailId=${id}&statut=${statut}`);

test('an e-mail reaches each recipient once, with her own name; a wrong address is told', async () => {
  const wrong = { personneId: '-1', name: 'x', email: 'personne' };
  const shared = { ...mother, name: 'Son père', email: 'Parent@demo.example' };
  const id = await draft(new Date(), shared, mother, wrong);
  const before = sent().length;
  await move(id, 1);
  await move(id, 1);
  assert.deepEqual(sent().slice(before), ['parent@demo.example']);
  const { destinataires } = await direction.get<Details>(`/api/email/getDetails?emailId=${id}`);
  assert.deepEqual(
    destinataires.map(({ status }) => status),
    [1, -1],
  );
  const message = await direction.get(`/api/email/getDestinataireMessage?destId=${destinataires[0]!.id}`);
  assert.equal(message, `<p>Bonjour ${lea.prenom}</p>`);
  const typed = { personne_id: '-1', nom: 'fleurs@essai.example', courriel: 'fleurs@essai.example' };
  assert.equal(messageFor(cpe, { message: 'Bonjour {Prenom},' } as never, typed as never), 'Bonjour,');
  const changed = { id, subject: 'Autre', from: '', message: '', date: new Date() };
  assert.equal(await direction.post('/api/email/saveEmail', changed), false);
});

test('a planned e-mail waits, and one that is cancelled in time never leaves', async () => {
  const soon = new Date(Date.now() + 60_000);
  const [kept, cancelled] = [await draft(soon, mother), await draft(soon, mother)];
  const before = sent().length;
  await move(kept, 1);
  await move(cancelled, 1);
  await move(cancelled, 2);
  assert.equal(sent().length, before);
  cpe.save('email', { id: kept, date: '2026-01-01T00:00:00' });
  cpe.save('email', { id: cancelled, date: '2026-01-01T00:00:00' });
  const folder = { year: 2026, everyone: false, type: 1, text: 'sortie', pagerSize: 50, pageIndex: 0 };
  const { emails } = await direction.post<{ emails: { id: number }[] }>('/api/email/get', folder);
  assert.ok(emails.some(({ id }) => id === kept));
  cpe.save('email', { id: kept, sujet: null });
  assert.deepEqual(await direction.post('/api/email/get', { ...folder, text: 'null' }), {
    emails: [],
    total: 0,
  });
  assert.equal(sent().length, before + 1);
});

test('an e-mail passes over who has left, was removed or wants none since she was chosen, and says why', async () => {
  const archive = { statut: 220 };
  const person = (id: string, personne_type_id: number, more: object = {}) =>
    cpe.save('personne', { id, personne_type_id, statut: 208, usager: `${id}@prevu.example`, ...more });
  const family = (id: string) => {
    const { id: personne_id } = person(`enfant-${id}`, typePersonne.enfant);
    const { id: personne_liee_id } = person(id, typePersonne.parent);
    return cpe.save('personne_lien', { personne_id, personne_liee_id, type: -106 });
  };
  family('reste');
  family('decochee');
  family('depart');
  const removed = family('retiree');
  person('employee', typePersonne.employe);
  person('retraitee', typePersonne.employe, archive);
  const all = ['reste', 'decochee', 'depart', 'retiree', 'employee', 'retraitee', '-1'];
  const id = await draft(
    new Date(Date.now() + 60_000),
    ...all.map((personneId) => ({ personneId, name: personneId, email: `${personneId}@prevu.example` })),
  );
  await move(id, 1);
  cpe.save('personne', { id: 'decochee', email_actif: 0 });
  cpe.save('personne', { id: 'enfant-depart', ...archive });
  cpe.remove('personne_lien', { id: removed.id });
  cpe.save('personne', { id: 'employee', ...archive });
  cpe.save('email', { id, date: '2026-01-01T00:00:00' });
  const before = sent().length;
  const { destinataires } = await direction.get<Details>(`/api/email/getDetails?emailId=${id}`);
  // Who had left before was chosen on purpose.
  const reached = ['reste', 'retraitee', '-1'].map((name) => `${name}@prevu.example`);
  assert.deepEqual(sent().slice(before), reached);
  const reasons = destinataires.flatMap(({ errorMessage }) => errorMessage ?? []);
  assert.deepEqual(
    reasons.map((reason) => /décochée|parent|quitté/.exec(reason)?.[0]),
    ['décochée', 'quitté', 'parent', 'quitté'],
  );

  // So does a draft that has waited, whoever was chosen meanwhile.
  const chosen = ['tante', 'partie'].map((personneId) => ({
    personneId,
    email: `${personneId}@prevu.example`,
  }));
  family('tante');
  person('partie', typePersonne.employe, archive);
  const waiting = await draft(new Date(), chosen[0]!);
  cpe.save('personne', { id: 'enfant-tante', ...archive });
  const now = [{ ...chosen[0]!, personneId: '-1' }, chosen[1]!];
  await direction.post('/api/email/saveRecipients', { emailId: waiting, destinataires: now });
  const left = sent().length;
  await move(waiting, 1);
  assert.deepEqual(sent().slice(left), ['partie@prevu.example']);
});

test('an address that is corrected in a file holds for groups and for e-mails that have not left', async () => {
  const groupe_contact_id = cpe.save('groupe_contact', { nom: 'Comité' }).id!;
  const { nom, usager: email, id: personne_id } = lea;
  const member = cpe.save('groupe_contact_membre', { groupe_contact_id, nom, email, personne_id });
  const later = new Date(Date.now() + 60_000);
  const inGroup = { ...mother, personneId: `gc-${groupe_contact_id}-${member.id}` };
  const planned = [await draft(later, mother), await draft(later, inGroup)];
  for (const id of planned) await move(id, 1);
  const before = sent().length;
  cpe.save('personne', { id: lea.id, usager: 'lea@nouvelle.example' });
  for (const id of planned) cpe.save('email', { id, date: '2026-01-01T00:00:00' });
  await direction.get(`/api/email/getDetails?emailId=${planned[0]}`);
  assert.deepEqual(sent().slice(before), ['lea@nouvelle.example', 'lea@nouvelle.example']);
  assert.equal(cpe.one('groupe_contact_membre', { id: member.id })!.email, 'lea@nouvelle.example');
  cpe.save('personne', { id: lea.id, usager: lea.usager });
  cpe.remove('groupe_contact_membre', { id: member.id });
  cpe.remove('groupe_contact', { id: groupe_contact_id });
});

test('whoever cancels a planned e-mail too late is told so, and nobody gets it twice', async () => {
  const id = await draft(new Date(Date.now() + 60_000), mother);
  await move(id, 1);
  const before = sent().length;
  cpe.save('email', { id, date: '2026-01-01T00:00:00' });
  await assert.rejects(move(id, 2), { status: 400 });
  await direction.get(`/api/email/getDetails?emailId=${id}`);
  assert.deepEqual(sent().slice(before), ['parent@demo.example']);
});

test('an e-mail leaves with its files; afterwards neither they nor it can be destroyed', async () => {
  const id = await draft(new Date(), mother);
  const upload = () => {
    const form = new FormData();
    const fields = { categoryId: '-100', referenceId: `${id}`, referenceTable: 'email' };
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    form.append('file', new File(['x'], 'Menu.pdf'), 'Menu.pdf');
    return direction.post<{ fileData: { id: number } }>('/api/file/uploadFile', form);
  };
  const { fileData } = await upload();
  await move(id, 1);
  assert.deepEqual((backend.outbox.all('email').at(-1)!.content as { files: string[] }).files, ['Menu.pdf']);
  const remove = `/api/file/deleteFile?fileId=${fileData.id}&categoryId=-100&referenceTable=email`;
  for (const refused of [
    upload,
    () => direction.get(remove),
    () => direction.get(`/api/email/deleteEmail?emailId=${id}`),
  ])
    await assert.rejects(refused(), { status: 400 });
});

test('a planned e-mail leaves at its hour, though nobody opens the mailbox', async ({ mock }) => {
  const id = await draft(new Date(Date.now() + 60_000), mother);
  await move(id, 1);
  const before = sent().length;
  cpe.save('email', { id, date: '2026-01-01T00:00:00' });
  mock.timers.enable({ apis: ['setInterval'] });
  await backend.listen();
  mock.timers.tick(120_000);
  // The alerts of the morning may leave too.
  const received = sent()
    .slice(before)
    .filter((recipient) => recipient === 'parent@demo.example');
  assert.equal(received.length, 1);
});

test('the mailbox belongs to the office', async () => {
  const educatrice = await signIn('educatrice');
  await assert.rejects(educatrice.get('/api/email/getDetails?emailId=0'), { status: 400 });
});

test('an e-mail to a group calls its members by their names, also after the group was edited', async () => {
  const member = { nom: `${lea.nom} ${lea.prenom}`, email: lea.usager, personneId: lea.id };
  const traiteur = { nom: 'Traiteur Roy', email: 'traiteur@essai.example' };
  await direction.post('/api/email/addGroupContacts', { nom: 'Fête', members: [member, traiteur] });
  const group = cpe.one('groupe_contact', { nom: 'Fête' })!;
  const members = () =>
    cpe.all('groupe_contact_membre', { groupe_contact_id: group.id }).map(({ id, email }) => ({ id, email }));
  const [first, second] = members();
  await direction.post('/api/email/updateGroupContactsAndMembers', {
    id: group.id,
    nom: 'Fête',
    members: [traiteur, member, { nom: 'Fleuriste', email: 'fleurs@essai.example' }],
  });
  assert.deepEqual(members().slice(0, 2), [first, second]);

  const message = (id: number | null) =>
    messageFor(
      cpe,
      { message: 'Bonjour {Prenom} {Nom},' } as never,
      {
        personne_id: `gc-${group.id}-${id}`,
        nom: 'Traiteur Roy',
      } as never,
    );
  assert.equal(message(first!.id), `Bonjour ${lea.prenom} ${lea.nom},`);
  assert.equal(message(second!.id), 'Bonjour Traiteur Roy,');

  // A group may be made of another one, which is deleted later.
  const again = { ...member, personneId: `gc-${group.id}-${first!.id}` };
  await direction.post('/api/email/addGroupContacts', { nom: 'Bal', members: [again] });
  assert.equal(cpe.all('groupe_contact_membre').at(-1)!.personne_id, lea.id);
});

test('an e-mail ends as its sender has written in her file; notes about an employee stay there', () => {
  const written = (personne_type_id: number, note: string | null) => {
    const { id } = cpe.save('personne', { prenom: 'Ève', nom: 'Roy', personne_type_id, note });
    const email = { usager_id: id, message: '<p>Merci !</p><p>{Signature}</p>' };
    return messageFor(cpe, email as never, { personne_id: '-1', nom: '' } as never);
  };
  const house = cpe.all('bureau_coord')[0]!.nom!;
  const signature = '<p><b>Ève</b></p><p>Direction adjointe</p>';
  const usual = `<p>Merci !</p><div>Ève Roy<br>${house}</div>`;
  assert.equal(written(typePersonne.utilisateur, signature), `<p>Merci !</p><div>${signature}</div>`);
  assert.equal(written(typePersonne.utilisateur, '<p>&nbsp;</p>'), usual);
  assert.equal(written(typePersonne.employe, signature), usual);
});

test('an e-mail that was planned and taken back leaves at once when it is sent anew', async () => {
  const id = await draft(new Date(Date.now() + 86_400_000), mother);
  await move(id, 1);
  await move(id, 0);
  const before = sent().length;
  await move(id, 1);
  assert.equal(sent().length, before + 1);
});
