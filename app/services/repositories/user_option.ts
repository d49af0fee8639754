import { inject } from '@angular/core';
import type { Entity, StoredOf } from '#domain/entities/index';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

/** What holds for a user who has chosen nothing yet. */
export const defaultOptions = {
  presence_affichage_nom: 'NOM_PRENOM',
  presence_type_affichage: 'photos',
  presence_dossier_puce: 0,
  presence_click_simple: 1,
  depart_click_simple: 1,
  presence_absent_a_la_fin: 1,
  presence_show_personne_no_contract: 1,
  presence_deplacement: 1,
  presence_ask_service: 1,
  presence_cadre_couleur: 1,
} as const satisfies Partial<StoredOf<'user_option'>>;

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
    return this.getLocal() ?? this.base.create({ id: this.security.getUserId(), ...defaultOptions });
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
