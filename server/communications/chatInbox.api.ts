import { api, check, type OpenCall, Refusal } from '../api.ts';
import { chatOf } from './chatAccounts.ts';
import { estPartie } from '../personnes/employes.ts';
import { isOpen } from '../session.ts';

const signed = { user: 'text', signature: 'text' } as const;
const most = 4000;

/** What the inbox in the page asks of the messaging service, which knows its users by their signature alone. */
export default api(({ open: app }) => {
  app.post('/api/chatService/conversations', (call) => {
    const { chat, account } = caller(call);
    return chat.conversations(account);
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

/** A signature lasts for a day's work: who has left or signed out since then reads no more. */
function caller({ common, databases, body }: OpenCall) {
  const { user, signature } = check(body, signed);
  const chat = chatOf(common);
  const { account, signIn = '' } = chat.signer(user, signature) ?? {};
  const person = account && databases[account.client].one('personne', { id: account.personne_id });
  if (!person || estPartie(person) || !isOpen(common, { signIn, client: account.client }))
    throw new Refusal(403, 'La messagerie doit être ouverte de nouveau.');
  return { chat, account };
}
