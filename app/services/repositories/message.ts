import { AbstractRepository } from './abstract.ts';

/** Messages sent, and what became of them. */
export class MessageRepository {
  readonly base = new AbstractRepository('message_destinataire');
}
