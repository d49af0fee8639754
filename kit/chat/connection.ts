import { signal } from '@angular/core';
import { wait } from '../timing/wait.ts';
import { HttpAborted, type HttpFailure, send } from '../http/http.ts';
import { holdPage } from '../page/hold.ts';

interface ChatIdentity {
  /** Where the messaging service answers, ended by "/". */
  readonly address: string;
  /** The application's identifier there. */
  readonly account: string;
  readonly user: string;
  /** Asks the application's server to vouch for this user; what it gives holds for some hours. */
  readonly sign: () => Promise<string>;
}

export interface ChatMessage {
  readonly id: string;
  /** The user who wrote it. */
  readonly author: string;
  readonly text: string;
  /** ISO instant. */
  readonly date: string;
  /** It has not reached the service yet, or the service did not want it. */
  readonly state?: 'waiting' | 'refused';
}

export interface ChatConversation {
  readonly id: string;
  readonly subject: string;
  readonly participants: readonly {
    readonly id: string;
    readonly name: string;
    /** She reads nothing any more; her name stays above what she wrote. */
    readonly hasLeft?: boolean;
  }[];
  readonly last: ChatMessage | null;
  readonly unread: number;
}

const pause = 3000;
const timeout = 20_000;

/** One user's link to the messaging service. It keeps asking for news until `end`. */
export class ChatConnection {
  readonly user: string;
  readonly conversations = signal<readonly ChatConversation[] | null>(null);
  readonly messages = signal<readonly ChatMessage[]>([]);
  /** What is open now. */
  readonly selected = signal<string | null>(null);
  /** Why there is no news; empty while all is well. */
  readonly problem = signal('');

  private readonly identity: ChatIdentity;
  private readonly ended = new AbortController();
  private sending: Promise<void> = Promise.resolve();
  private timer?: ReturnType<typeof setTimeout>;
  private asked = 0;
  private signature?: Promise<string>;

  constructor(identity: ChatIdentity) {
    this.identity = identity;
    this.user = identity.user;
    void this.refresh();
  }

  open(conversation: string | null): void {
    if (conversation === this.selected()) return;
    this.selected.set(conversation);
    this.messages.set([]);
    void this.refresh();
  }

  /** It shows at once. Without an answer it is sent again with the same key, also after `end`, and arrives once. */
  async write(text: string): Promise<void> {
    const conversation = this.selected();
    if (!conversation) return;
    const id = crypto.randomUUID();
    const message = {
      id,
      author: this.user,
      text,
      date: new Date().toISOString(),
      state: 'waiting',
    } as const;
    this.messages.update((messages) => [...messages, message]);
    const release = holdPage();
    // One after the other: they are read in the order in which they arrive.
    this.sending = this.sending.then(async () => {
      while (!(await this.deliver(conversation, message))) await wait(pause);
      release();
    });
    await this.sending;
    if (!this.ended.signal.aborted) await this.refresh();
  }

  end(): void {
    this.ended.abort();
    clearTimeout(this.timer);
  }

  /** False: it may not have arrived. */
  private async deliver(conversation: string, { id, text }: ChatMessage): Promise<boolean> {
    try {
      await this.ask('write', { conversation, id, text });
    } catch (error) {
      this.tell(error);
      const { status } = error as HttpFailure;
      if (status < 400 || status >= 500) return false;
      this.messages.update((messages) =>
        messages.map((one) => (one.id === id ? { ...one, state: 'refused' } : one)),
      );
    }
    return true;
  }

  /** Asks for the news, and again after a pause. Of two questions the later one counts. */
  private async refresh(): Promise<void> {
    clearTimeout(this.timer);
    const turn = ++this.asked;
    const conversation = this.selected();
    try {
      const { signal } = this.ended;
      const messages = conversation && (await this.ask<ChatMessage[]>('messages', { conversation }, signal));
      const conversations = await this.ask<ChatConversation[]>('conversations', {}, signal);
      if (turn !== this.asked) return;
      this.conversations.set(conversations);
      if (messages) this.show(messages);
      this.problem.set('');
    } catch (error) {
      if (turn !== this.asked || error instanceof HttpAborted) return;
      // Somebody has deleted the conversation, or taken her out of it: the others go on.
      if (conversation && (error as HttpFailure).status === 400) return this.open(null);
      this.tell(error);
    }
    if (!this.ended.signal.aborted) this.timer = setTimeout(() => void this.refresh(), pause);
  }

  /** What the service does not have stays at the end. */
  private show(messages: readonly ChatMessage[]): void {
    const known = new Set(messages.map(({ id }) => id));
    const now = [...messages, ...this.messages().filter(({ id, state }) => state && !known.has(id))];
    // An unchanged list stays where its reader has scrolled it.
    const keyOf = (list: readonly ChatMessage[]) => list.map(({ id, state }) => `${id} ${state}`).join();
    if (keyOf(now) !== keyOf(this.messages())) this.messages.set(now);
  }

  private tell(error: unknown): void {
    this.problem.set((error as Error).message);
  }

  private async ask<T>(what: string, data: object = {}, signal?: AbortSignal, isAgain = false): Promise<T> {
    const { address, account, user } = this.identity;
    try {
      const signature = await (this.signature ??= this.sign());
      const request = { method: 'POST', url: address + what, signal, timeout };
      return (await send<T>({ ...request, data: { account, user, signature, ...data } })).data;
    } catch (error) {
      if ((error as HttpFailure).status !== 403 || isAgain) throw error;
      // It held for some hours.
      this.signature = undefined;
      return this.ask(what, data, signal, true);
    }
  }

  private async sign(): Promise<string> {
    try {
      return await this.identity.sign();
    } catch (error) {
      this.signature = undefined;
      throw error;
    }
  }
}
