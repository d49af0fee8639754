import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { ClientName } from '../accounts/clients.ts';
import { refuse } from '../errors.ts';
import type { Session } from '../session.ts';

/** Somebody of the staff of any client who has opened her messaging. */
export interface ChatAccount {
  readonly id: string;
  readonly client: ClientName;
  readonly personne_id: string;
  readonly name: string;
  readonly email: string;
}

interface ChatMessage {
  readonly id: string;
  readonly author: string;
  readonly text: string;
  /** ISO instant. */
  readonly date: string;
}

const tables = `
  CREATE TABLE IF NOT EXISTS chat_key (value TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS chat_account (id TEXT PRIMARY KEY, client TEXT NOT NULL, personne_id TEXT NOT NULL,
    name TEXT NOT NULL, email TEXT NOT NULL, UNIQUE (client, personne_id));
  CREATE TABLE IF NOT EXISTS chat_conversation (id TEXT PRIMARY KEY, subject TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS chat_participant (conversation_id TEXT NOT NULL, account_id TEXT NOT NULL,
    seen TEXT NOT NULL DEFAULT '', PRIMARY KEY (conversation_id, account_id));
  CREATE TABLE IF NOT EXISTS chat_message (id TEXT PRIMARY KEY, conversation_id TEXT NOT NULL,
    account_id TEXT NOT NULL, text TEXT NOT NULL, date TEXT NOT NULL);
  CREATE INDEX IF NOT EXISTS chat_message_date ON chat_message (conversation_id, date);
  CREATE TABLE IF NOT EXISTS chat_invitation (email TEXT NOT NULL, account_id TEXT NOT NULL,
    PRIMARY KEY (email, account_id));
`;

type Page = Pick<Session, 'signIn' | 'key'>;

/** A working day; the screen asks for a new one each time that it opens. */
const signatureLife = 12 * 3600_000;
const group = 'grp_';

/** The messaging service: one for all clients, since people also write to other organisations. */
class Chat {
  readonly #db: DatabaseSync;
  readonly #key: string;

  constructor(db: DatabaseSync) {
    db.exec(tables);
    this.#db = db;
    const kept = this.#all<{ value: string }>('SELECT value FROM chat_key')[0];
    this.#key = kept?.value ?? randomBytes(32).toString('base64url');
    if (!kept) this.#run('INSERT INTO chat_key VALUES (?)', this.#key);
  }

  isUsed(): boolean {
    return this.#all('SELECT id FROM chat_account LIMIT 1').length > 0;
  }

  accountOf(client: ClientName, personneId: string): ChatAccount | undefined {
    return this.#all<ChatAccount>(
      'SELECT * FROM chat_account WHERE client = ? AND personne_id = ?',
      client,
      personneId,
    )[0];
  }

  /** Once more, it takes over her new name or address. Those who invited her before find their conversation with her. */
  open(person: Omit<ChatAccount, 'id'>): ChatAccount {
    const known = this.accountOf(person.client, person.personne_id);
    const account = { ...person, email: person.email.toLowerCase(), id: known?.id ?? randomUUID() };
    const { id, client, personne_id, name, email } = account;
    this.#run(
      `INSERT INTO chat_account VALUES (?, ?, ?, ?, ?)
        ON CONFLICT (id) DO UPDATE SET name = excluded.name, email = excluded.email`,
      ...[id, client, personne_id, name, email],
    );
    const invitations = this.#all<{ account_id: string }>(
      'SELECT account_id FROM chat_invitation WHERE email = ?',
      email,
    );
    for (const { account_id } of invitations) this.addPrivate(account_id, id);
    this.#run('DELETE FROM chat_invitation WHERE email = ?', email);
    return account;
  }

  /** What she wrote goes with her. */
  close({ id }: ChatAccount): void {
    for (const table of ['chat_message', 'chat_participant', 'chat_invitation']) {
      this.#run(`DELETE FROM ${table} WHERE account_id = ?`, id);
    }
    this.#run('DELETE FROM chat_account WHERE id = ?', id);
    this.#run(
      `DELETE FROM chat_message WHERE conversation_id NOT IN (SELECT conversation_id FROM chat_participant)`,
    );
    this.#run('DELETE FROM chat_conversation WHERE id NOT IN (SELECT conversation_id FROM chat_participant)');
  }

  /** Lets the page of this account speak to the service for a while, as long as its user is signed in with this profile. */
  sign({ id }: ChatAccount, { signIn, key }: Page, expires = Date.now() + signatureLife): string {
    const page = `${expires}.${signIn}.${key}`;
    const seal = createHmac('sha256', this.#key).update(`${id} ${page}`).digest('base64url');
    return `${page}.${seal}`;
  }

  /** Who has signed, and on which page. */
  signer(id: string, signature: string): { account: ChatAccount; page: Page } | undefined {
    const account = this.#all<ChatAccount>('SELECT * FROM chat_account WHERE id = ?', id)[0];
    const [end, signIn = '', key = ''] = signature.split('.');
    const expires = Number(end);
    if (!account || !(expires > Date.now())) return undefined;
    const [given, expected] = [signature, this.sign(account, { signIn, key }, expires)].map((text) =>
      Buffer.from(text),
    );
    const isIntact = given!.length === expected!.length && timingSafeEqual(given!, expected!);
    return isIntact ? { account, page: { signIn, key } } : undefined;
  }

  /** The conversations of an account, the latest first. One between two persons has the other one's name. */
  conversations({ id }: ChatAccount) {
    const own = this.#all<{ id: string; subject: string; seen: string }>(
      `SELECT c.id, c.subject, p.seen FROM chat_conversation c
        JOIN chat_participant p ON p.conversation_id = c.id AND p.account_id = ?`,
      id,
    );
    return own
      .map(({ seen, ...conversation }) => {
        const participants = this.#participants(conversation.id);
        const others = participants.filter((one) => one.id !== id);
        const [last] = this.#messages(conversation.id, 'ORDER BY date DESC LIMIT 1');
        const [{ unread }] = this.#all<{ unread: number }>(
          'SELECT count(*) unread FROM chat_message WHERE conversation_id = ? AND account_id <> ? AND date > ?',
          conversation.id,
          id,
          seen,
        ) as [{ unread: number }];
        const name = others.map((one) => one.name).join(', ');
        const isGroup = conversation.id.startsWith(group);
        const subject = isGroup ? conversation.subject : name || 'Messagerie désactivée';
        return { ...conversation, subject, participants, last: last ?? null, unread };
      })
      .sort((a, b) => (b.last?.date ?? '9').localeCompare(a.last?.date ?? '9'));
  }

  #participants(conversationId: string): Omit<ChatAccount, 'email'>[] {
    return this.#all(
      `SELECT a.id, a.client, a.personne_id, a.name FROM chat_account a JOIN chat_participant p ON p.account_id = a.id
        WHERE p.conversation_id = ? ORDER BY a.name`,
      conversationId,
    );
  }

  /** Colleagues, and people of other organisations with whom she speaks already, who are not in the conversation yet. */
  candidates(
    { id, client }: ChatAccount,
    conversationId: string,
  ): Pick<ChatAccount, 'id' | 'name' | 'client' | 'personne_id'>[] {
    return this.#all(
      `SELECT id, name, client, personne_id FROM chat_account WHERE (client = ? OR id IN (SELECT b.account_id FROM chat_participant a
          JOIN chat_participant b ON b.conversation_id = a.conversation_id WHERE a.account_id = ?))
        AND id <> ? AND id NOT IN (SELECT account_id FROM chat_participant WHERE conversation_id = ?) ORDER BY name`,
      client,
      id,
      id,
      conversationId,
    );
  }

  /** Reading them marks them as read. */
  messages(account: ChatAccount, conversationId: string): ChatMessage[] {
    this.#check(account, conversationId);
    const messages = this.#messages(conversationId, 'ORDER BY date DESC LIMIT 500').reverse();
    this.#markRead(account, conversationId, messages.at(-1)?.date ?? '');
    return messages;
  }

  /** A message that comes twice, since no answer reached its author, is one message. */
  write(
    account: ChatAccount,
    conversationId: string,
    { id, text, date = new Date().toISOString() }: { id: string; text: string; date?: string },
  ): void {
    this.#check(account, conversationId);
    if (this.#participants(conversationId).length < 2)
      refuse("Personne d'autre ne participe à cette conversation.");
    const values = [id, conversationId, account.id, text, date];
    this.#run('INSERT OR IGNORE INTO chat_message VALUES (?, ?, ?, ?, ?)', ...values);
    this.#markRead(account, conversationId, date);
  }

  addGroup(account: ChatAccount, subject: string): string {
    const id = group + randomUUID();
    this.#run('INSERT INTO chat_conversation VALUES (?, ?)', id, subject);
    this.#join(id, [account.id]);
    return id;
  }

  /** Two persons have one conversation, whoever begins it. */
  addPrivate(one: string, other: string): string {
    const id = `one_${[one, other].sort().join('_')}`;
    this.#run('INSERT OR IGNORE INTO chat_conversation VALUES (?, ?)', id, '');
    this.#join(id, [one, other]);
    return id;
  }

  /** A group is gone for all; between two persons only the messages go. */
  remove(account: ChatAccount, conversationId: string): void {
    this.#check(account, conversationId);
    this.#run('DELETE FROM chat_message WHERE conversation_id = ?', conversationId);
    if (!conversationId.startsWith(group)) return;
    this.#run('DELETE FROM chat_participant WHERE conversation_id = ?', conversationId);
    this.#run('DELETE FROM chat_conversation WHERE id = ?', conversationId);
  }

  addParticipants(account: ChatAccount, conversationId: string, ids: readonly string[]): void {
    this.#checkGroup(account, conversationId);
    const candidates = this.candidates(account, conversationId).map(({ id }) => id);
    this.#join(
      conversationId,
      ids.filter((id) => candidates.includes(id)),
    );
  }

  removeParticipants(account: ChatAccount, conversationId: string, ids: readonly string[]): void {
    this.#checkGroup(account, conversationId);
    for (const id of ids) {
      this.#run(
        'DELETE FROM chat_participant WHERE conversation_id = ? AND account_id = ?',
        conversationId,
        id,
      );
    }
  }

  /** True: she has her messaging already, and their conversation is there. */
  invite(account: ChatAccount, address: string): boolean {
    const email = address.trim().toLowerCase();
    if (email === account.email) return refuse('Cette adresse est la vôtre.');
    const known = this.#all<ChatAccount>('SELECT * FROM chat_account WHERE email = ?', email);
    for (const { id } of known) this.addPrivate(account.id, id);
    if (!known.length) this.#run('INSERT OR IGNORE INTO chat_invitation VALUES (?, ?)', email, account.id);
    return known.length > 0;
  }

  #markRead({ id }: ChatAccount, conversationId: string, date: string): void {
    const own = 'conversation_id = ? AND account_id = ?';
    this.#run(`UPDATE chat_participant SET seen = max(seen, ?) WHERE ${own}`, date, conversationId, id);
  }

  #join(conversationId: string, ids: readonly string[]): void {
    for (const id of ids) {
      this.#run(
        'INSERT OR IGNORE INTO chat_participant (conversation_id, account_id) VALUES (?, ?)',
        conversationId,
        id,
      );
    }
  }

  #messages(conversationId: string, order: string): ChatMessage[] {
    const fields = 'id, account_id author, text, date';
    return this.#all(`SELECT ${fields} FROM chat_message WHERE conversation_id = ? ${order}`, conversationId);
  }

  #check({ id }: ChatAccount, conversationId: string): void {
    if (!this.#participants(conversationId).some((one) => one.id === id)) {
      refuse('Vous ne participez pas à cette conversation.');
    }
  }

  #checkGroup(account: ChatAccount, conversationId: string): void {
    this.#check(account, conversationId);
    if (!conversationId.startsWith(group)) refuse('Une conversation privée garde ses deux participants.');
  }

  #all<T>(text: string, ...values: string[]): T[] {
    return this.#db.prepare(text).all(...values) as T[];
  }

  #run(text: string, ...values: string[]): void {
    this.#db.prepare(text).run(...values);
  }
}

const opened = new WeakMap<DatabaseSync, Chat>();

export function chatOf(common: DatabaseSync): Chat {
  let chat = opened.get(common);
  if (!chat) opened.set(common, (chat = new Chat(common)));
  return chat;
}
