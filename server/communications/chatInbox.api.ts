import { api, check, type OpenCall, Refusal } from '../api.ts';
import { type ChatAccount, chatOf } from './chatAccounts.ts';
import { estPartie } from '../personnes/employes.ts';
import { isOpen } from '../session.ts';

const signed = { user: 'text', signature: 'text' } as const;
const most = 4000;

/** What the inbox in the page asks of the messaging service, which knows its users by their signature alone. */
export default api(({ open: app }) => {
  app.post('/api/chatService/conversations', (call) => {
    const { chat, account } = caller(call);
    return chat.conversations(account).map(({ participants, ...conversation }) => ({
      ...conversation,
      participants: participants.map((one) => ({ id: one.id, name: one.name, hasLeft: !isHere(call, one) })),
    }));
  });

  app.post('/api/chatService/messages', (call) => {
    const { chat, account } = caller(call);
    return chat.messages(account, check(call.body, { conversation: 'text' }).conversation);
  });

  app.post('/api/chatService/write', (call) => {
    const { chat, account } = caller(call);
    const { conversation, id, text } = check(call.body, { conversation: 'text', id: 'text', text: 'text' });
    if (!text.trim() || text.length > most) throw new Refusal(400, `Un message a de 1 à ${most} caractères.`);
    chat.write(account, conversation, { id, text });
  });
});

function isHere(
  { databases }: OpenCall,
  { client, personne_id }: Pick<ChatAccount, 'client' | 'personne_id'>,
) {
  const person = databases[client].one('personne', { id: personne_id });
  return !!person && !estPartie(person);
}

/** A signature lasts for a day's work: who has left, has another address or signed out since then reads no more. */
function caller(call: OpenCall) {
  const { common, body } = call;
  const { user, signature } = check(body, signed);
  const chat = chatOf(common);
  const { account, page } = chat.signer(user, signature) ?? {};
  if (!account || !isHere(call, account) || !isOpen(common, { ...page!, client: account.client }))
    throw new Refusal(403, 'La messagerie doit être ouverte de nouveau.');
  return { chat, account };
}
