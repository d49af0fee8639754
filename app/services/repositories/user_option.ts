import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { optionsInitiales } from '#domain/rules/optionsUsager';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

/** Display and behaviour settings, one row a user. */
export class UserOptionRepository {
  readonly base = new AbstractRepository('user_option');
  private readonly dashboards = new AbstractRepository('user_dashboard');
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  /** The signed-in user's settings. */
  getLocal(): Entity<'user_option'> | null {
    const id = this.security.getUserId();
    return id ? this.base.getLocalById(id) : null;
  }

  /** The same, to change them: the first choice keeps all others as they were. */
  getOwn(): Entity<'user_option'> {
    return this.getLocal() ?? this.base.create({ id: this.security.getUserId(), ...optionsInitiales });
  }

  async getUserDashboard(forceRemote = false): Promise<Entity<'user_dashboard'> | null> {
    const [first] = await this.dashboards.getAll({ forceRemote });
    return first ?? null;
  }

  /** Has the server count the figures of the home dashboard anew, and says whether it did. */
  async refreshDashboard(): Promise<boolean> {
    try {
      await this.networkManager.http({ url: `${config.hostName}/api/accueil/refresh`, timeout: 60_000 });
      return true;
    } catch {
      return false;
    }
  }
}
