import { personnel } from '#domain/entities/codes';
import { prenomNom } from '#domain/rules/noms';
import { openedBy } from '../accounts/access.ts';
import { fold } from '../accounts/accounts.ts';
import { countInvitation } from '../accounts/tries.ts';
import { api, check, refuse, type Call } from '../api.ts';
import { estPartie } from '../personnes/employes.ts';
import { type ChatAccount, chatOf } from './chatAccounts.ts';
import { isAddress } from './courriels.ts';
import { isProvider } from '../session.ts';

/** Links the staff, and the providers of home daycares, to the messaging service. */
export default api((all) => {
  const app = all.everyEmployee;

  app.get('/api/chat/activated', (call) => mine(call)?.id ?? '');

  app.post('/api/chat/activate', (call) => open(call).id);

  app.get('/api/chat/signature', (call) =>
    mine(call) ? chatOf(call.common).sign(open(call), call.user) : '',
  );

  app.get('/api/chat/conversations', (call) =>
    chatOf(call.common)
      .conversations(active(call))
      .map(({ id, subject }) => ({ id, subject })),
  );

  app.put('/api/chat/conversation', (call) => {
    const { name } = check(call.query, { name: 'text?' });
    return chatOf(call.common).addGroup(active(call), name?.trim() || 'Nouvelle conversation');
  });

  app.delete('/api/chat/conversation', (call) => {
    chatOf(call.common).remove(active(call), check(call.query, { id: 'text' }).id);
  });

  app.get('/api/chat/users', (call) => {
    const { type, id } = check(call.query, { type: 'text', id: 'text' });
    if (type === 'add') return candidates(call, id).map(({ id, name }) => ({ id, name }));
    const conversation = chatOf(call.common)
      .conversations(active(call))
      .find((one) => one.id === id);
    return conversation?.participants.map(({ id, name }) => ({ id, name })) ?? [];
  });

  app.post('/api/chat/participants', (call) => {
    const { id, users, type } = check(call.body, { id: 'text', users: ['text'], type: 'text' });
    const [chat, account] = [chatOf(call.common), active(call)];
    const known = candidates(call, id).map((one) => one.id);
    if (type === 'add')
      chat.addParticipants(
        account,
        id,
        users.filter((one) => known.includes(one)),
      );
    else chat.removeParticipants(account, id, users);
  });

  app.post('/api/chat/oneonone', (call) => {
    const { id } = check(call.body, { id: 'text' });
    const [chat, account] = [chatOf(call.common), active(call)];
    if (!candidates(call, '').some((one) => one.id === id)) return refuse('Cette personne est inconnue.');
    return chat.addPrivate(account.id, id);
  });

  app.delete('/api/chat/deleteAccount', (call) => chatOf(call.common).close(active(call)));

  app.get('/api/chat/sendInvitation', (call) => {
    const { email } = check(call.query, { email: 'text' });
    if (!isAddress(email.trim())) return refuse("L'adresse courriel n'est pas valide.");
    const account = active(call);
    countInvitation(call.common, account.id, email);
    if (!hasMessaging(call, email))
      refuse(
        "La messagerie est réservée au personnel, et cette adresse n'est celle d'aucun employé ni utilisateur de Tolvanex.",
      );
    const isThere = chatOf(call.common).invite(account, email);
    const message = isThere
      ? `${account.name} vous a écrit dans la messagerie de Tolvanex.`
      : `${account.name} vous invite à clavarder. Activez votre messagerie dans Tolvanex pour lui répondre.`;
    call.outbox.send('email', email.trim(), { subject: 'Invitation à la messagerie', message });
  });
});

/** Whoever else were invited could activate nothing. */
const hasMessaging = ({ databases }: Call, email: string): boolean =>
  Object.values(databases)
    .flatMap((db) => db.all('personne', { personne_type_id: personnel }))
    .some((person) => openedBy(person).includes(fold(email)));

const mine = ({ common, user }: Call): ChatAccount | undefined =>
  chatOf(common).accountOf(user.client, user.personneId);

function open({ common, db, user }: Call): ChatAccount {
  const name = prenomNom(db.one('personne', { id: user.personneId })) || user.email;
  const { client, personneId: personne_id, email } = user;
  return chatOf(common).open({ client, personne_id, name, email });
}

const active = (call: Call): ChatAccount => mine(call) ?? refuse("Votre messagerie n'est pas activée.");

/** Whom she may write to. Providers of home daycares find their office, not one another. */
function candidates(call: Call, conversationId: string) {
  const { common, db, user } = call;
  const { client } = user;
  const roles = Map.groupBy(db.all('role_personne'), ({ personne_id }) => personne_id);
  const hidden = db.all('personne').filter((one) => {
    const held = new Set((roles.get(one.id) ?? []).map(({ role_id }) => role_id!));
    const them = { client, personneTypeId: one.personne_type_id ?? 0, roles: held };
    return estPartie(one) || (isProvider(user) && isProvider(them));
  });
  const ids = new Set(hidden.map(({ id }) => id));
  return chatOf(common)
    .candidates(active(call), conversationId)
    .filter((one) => one.client !== client || !ids.has(one.personne_id));
}
