import { AbstractRepository } from './abstract.ts';

/** Switches that turn features of the client on and off. */
export class BcSwitchRepository {
  readonly base = new AbstractRepository('bc_switch');
}
