import { TestBed } from '@angular/core/testing';
import { ChatService } from '../controllers/ziv/chat/chatService.ts';
import { parents } from '../controllers/ziv/envoi/recipients.ts';
import { ZivCommunicationService } from '../controllers/ziv/envoi/zivCommunicationService.ts';
import { EMAIL_STATUS_DELETE, EmailService } from '../services/emailService.ts';
import { Security } from '../services/security.ts';
import { startBackend } from './backend.ts';

const { cpe, messages, outbox, signIn } = await startBackend();

test('a template of e-mails is made, changed and deleted', async () => {
  await signIn('direction');
  const emails = TestBed.inject(EmailService);
  const piqueniques = async () =>
    (await emails.getAllEmailTemplates()).filter(({ description }) => description.startsWith('Pique-nique'));
  await emails.addEmailTemplate('Pique-nique', '<p>Bonjour {Prenom}</p>');
  const [first] = await piqueniques();
  expect(await emails.updateEmailTemplate({ ...first!, description: 'Pique-nique au parc' }, first!)).toBe(
    true,
  );
  expect(await piqueniques()).toEqual([{ ...first, description: 'Pique-nique au parc' }]);
  await emails.deleteEmailTemplate(first!.id);
  expect(await piqueniques()).toEqual([]);
});

test('a group of contacts gets another name and another member, and goes', async () => {
  await signIn('direction');
  const emails = TestBed.inject(EmailService);
  const group = async () => {
    const found = (await emails.getAllGroupContacts()).find(({ nom }) => nom.startsWith('Conseil'));
    return found && { ...found, members: await emails.getAllGroupContactMembers(found.id) };
  };
  const anne = { nom: 'Anne', email: 'anne@a.example', note: '', personneId: '-1' };
  const luc = { nom: 'Luc', email: 'luc@a.example', note: 'Trésorier', personneId: '-1' };
  await emails.addGroupContacts('Conseil', [anne]);
  const first = (await group())!;
  expect(await emails.updateGroupContacts({ id: first.id, nom: 'Conseil 2027' }, first)).toBe(true);
  const named = (await group())!;
  const changed = { ...named, members: [...named.members, luc] };
  expect(await emails.updateGroupContactsAndMembers(changed, named)).toBe(true);
  expect(await group()).toMatchObject({ nom: 'Conseil 2027', membersQty: 2, members: [anne, luc] });
  await emails.deleteGroupContacts(first.id);
  expect(await group()).toBeUndefined();
});

test('an e-mail goes from the bin for good', async () => {
  await signIn('direction');
  const emails = TestBed.inject(EmailService);
  const { id } = await emails.getEmailDetails(0);
  await emails.changeStatut(id, EMAIL_STATUS_DELETE);
  await emails.deleteEmail(id);
  expect(cpe.one('email', { id })).toBeUndefined();
});

test('an e-mail to the parents of a group leaves for them alone', async () => {
  await signIn('direction');
  const service = TestBed.inject(ZivCommunicationService);
  const offered = await service.getGroupes();
  const groupe = offered.find(({ nom }) => nom === 'Les Poussins')!;
  const installations = TestBed.inject(Security)
    .getInstallations()
    .filter(({ id }) => id === groupe.installationId);
  const before = outbox.all('email').length;
  const message = { subject: 'Chauffage', message: '<p>Il est en panne.</p>' };
  await service.send('email', { types: [parents], installations, groupes: [groupe], offered, ...message });
  const letters = outbox.all('email').slice(before);
  expect(messages()).toEqual([`${letters.length} courriels envoyés.`]);
  const enfants = cpe.all('personne', { mf_id: groupe.id }).map(({ id }) => id);
  const liens = cpe.all('personne_lien').filter(({ personne_id }) => enfants.includes(personne_id));
  const familles = liens.map(({ personne_liee_id: id }) => cpe.one('personne', { id })?.usager);
  expect(letters.filter(({ recipient }) => !familles.includes(recipient))).toEqual([]);
});

test('whoever uses the messaging invites a colleague, ends a conversation, and leaves', async () => {
  await signIn('direction');
  const chat = TestBed.inject(ChatService);
  const subjects = async () => (await chat.conversations()).map(({ subject }) => subject);
  await chat.activate();
  await chat.addConversation('Fête de Noël');
  const conversation = (await chat.conversations()).find(({ subject }) => subject === 'Fête de Noël')!;
  await chat.deleteConversation(conversation.id);
  expect(await subjects()).not.toContain('Fête de Noël');
  await chat.sendInvitation('educatrice@demo.example');
  expect(messages()).toEqual(["L'invitation a été envoyée."]);
  expect(outbox.all('email').at(-1)!.recipient).toBe('educatrice@demo.example');
  await chat.deleteAccount();
});
