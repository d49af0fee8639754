import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Asked = Pick<RemoteQuery<'offline_param'>, 'forceRemote' | 'inBackground'>;

/** Ids of home daycares and installations. */
export type Choice = ReadonlySet<string | number | null>;

/** What to copy on the device for work without a connection: home daycares, or installations. */
export class OfflineParamRepository {
  readonly base = new AbstractRepository('offline_param');
  readonly getAllOfflineParam = this.base.getAll.bind(this.base);
  readonly milieux = new AbstractRepository('offline_param_mf');
  readonly installations = new AbstractRepository('offline_param_installation');
  readonly getAllOfflineParamMf = this.milieux.getAll.bind(this.milieux);
  readonly getAllOfflineParamInstallation = this.installations.getAll.bind(this.installations);
  private readonly networkManager = inject(NetworkManager);

  /** The client's settings, after the server has brought them up to date. */
  async get(query: Asked = {}): Promise<Entity<'offline_param'> | null> {
    await this.networkManager
      .http({
        url: `${config.remoteServiceName}/updateOfflineParam`,
        timeout: 5000,
        raiseErrorIfOffline: true,
        errorsArePermanent: true,
        noRetryDialog: true,
        nbTryBeforeMessage: 1,
      })
      .catch(() => undefined); // older settings still serve
    const [first] = await this.base.getAll(query);
    await Promise.all([this.milieux.getAll(query), this.installations.getAll(query)]);
    return first ?? null;
  }

  /** What goes along on this device. */
  choice(): Choice {
    return new Set(
      this.lines()
        .filter(({ copy_local }) => copy_local)
        .map(placeOf),
    );
  }

  /** A colleague who begins to choose empties the same lines. Gives those that are filled again and have to be saved. */
  async chooseAgain(choice: Choice): Promise<Line[]> {
    const query = { forceRemote: true, noRetryDialog: true };
    await Promise.all([this.milieux.getAll(query), this.installations.getAll(query)]);
    const missing = this.lines().filter((line) => !line.copy_local && choice.has(placeOf(line)));
    for (const line of missing) line.copy_local = true;
    return missing;
  }

  private lines(): Line[] {
    return [...this.milieux.getAllLocalSync(), ...this.installations.getAllLocalSync()];
  }
}

type Line = Entity<'offline_param_mf'> | Entity<'offline_param_installation'>;
const placeOf = (line: Line) => ('mf_id' in line ? line.mf_id : line.installation_id);
