import { Injectable, inject } from '@angular/core';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';

export interface ChatUser {
  readonly id: string;
  readonly name: string;
}

export interface Conversation {
  readonly id: string;
  readonly subject: string;
}

/** People to add to a conversation, or to take out of it. */
export type ParticipantsType = 'add' | 'del';

/** For what is new: a second request would make a second one. */
const sentOnce = { once: true, timeout: 60_000 };

/** The user's account at the messaging service, which our server looks after. */
@Injectable({ providedIn: 'root' })
export class ChatService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);

  /** The user's identifier there; empty: she has no account. */
  readonly activated = () => this.call<string>({ url: 'activated' });
  readonly activate = () => this.call<string>({ method: 'POST', url: 'activate' });
  /** While the network is away, the conversations stay in sight. */
  readonly signature = () => this.call<string>({ url: 'signature', ...quietly });
  readonly conversations = () => this.call<readonly Conversation[]>({ url: 'conversations' });

  readonly addConversation = (name: string) =>
    this.call({ method: 'PUT', url: 'conversation', params: { name }, ...sentOnce });
  readonly deleteConversation = (id: string) =>
    this.call({ method: 'DELETE', url: 'conversation', params: { id } });

  readonly users = (type: ParticipantsType, id: string) =>
    this.call<readonly ChatUser[]>({ url: 'users', params: { type, id } });

  changeParticipants(type: ParticipantsType, id: string, users: readonly string[]): Promise<unknown> {
    return this.call({ method: 'POST', url: 'participants', data: { id, users, type } });
  }

  /** Gives the key of the conversation with this person; there is one, whoever begins it. */
  readonly addOneOnOne = (id: string) => this.call<string>({ method: 'POST', url: 'oneonone', data: { id } });

  readonly deleteAccount = () => this.call({ method: 'DELETE', url: 'deleteAccount' });

  /** Says itself what came of it. */
  async sendInvitation(email: string): Promise<void> {
    try {
      await this.call({ url: 'sendInvitation', params: { email }, ...sentOnce });
      await this.confirmDialog.show("L'invitation a été envoyée.");
    } catch (error) {
      await this.confirmDialog.show((error as Error).message);
    }
  }

  private call<T>({ url, ...request }: NetworkRequest): Promise<T> {
    return this.networkManager.ask(`chat/${url}`, request);
  }
}
