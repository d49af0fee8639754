import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';

/** What the client has switched on. */
export class BcSwitchRepository {
  readonly base = new AbstractRepository('bc_switch');

  /** The client's one row; without it, everything reads as off. */
  async getBcSwitch(forceRemote = false): Promise<Partial<Entity<'bc_switch'>>> {
    const [first] = await this.base.getAll({ forceRemote });
    return first ?? {};
  }
}
