import { Injectable, inject } from '@angular/core';
import { config } from '../../../common/config.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import type { Genre, Ligne } from './listes.ts';

/** Loads, makes and deletes rows of the lists. */
@Injectable({ providedIn: 'root' })
export class TableService {
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);

  /** Brings the rows of a list into the cache; `forceRemote` also those that it holds already. */
  async load(genre: Genre, forceRemote: boolean, systeme = false): Promise<void> {
    const { datacontext: d } = this;
    const forced = { forceRemote: true };
    await {
      groupe: () => d.milieu_familial.getAllStatus(forced),
      allergie: () => d.allergie.base.getAll({ forceRemote }),
      groupe_age: () => d.groupe_age.base.getAll({ forceRemote }),
      medicament: () => (systeme ? d.medicament.getAllSystem(forced) : d.medicament.getAll(forced)),
      service: () => d.service.getAll({ ...forced, all: true }),
      ferie: () => d.ferie.base.getAll({ forceRemote }),
      installation: () => d.installation.getAllStatus(forced),
      alerte: () => Promise.all([d.rappel.getAll(forced), d.suivi.base.getAll(forced)]),
    }[genre]();
  }

  /** The rows in the cache. */
  lignes(genre: Genre, { statut, systeme }: { readonly statut: number; readonly systeme: boolean }): Ligne[] {
    const { datacontext: d } = this;
    return {
      groupe: () => d.milieu_familial.base.getAllLocalSync({ predicate: { statut } }),
      allergie: () => d.allergie.base.getAllLocalSync(),
      groupe_age: () => d.groupe_age.base.getAllLocalSync(),
      medicament: () =>
        d.medicament.base.getAllLocalSync({ predicate: { systeme: systeme ? true : { ne: true } } }),
      service: () => d.service.base.getAllLocalSync(),
      ferie: () => d.ferie.base.getAllLocalSync(),
      installation: () => d.installation.base.getAllLocalSync({ predicate: { statut } }),
      alerte: () => d.rappel.getAllLocalRappelBc(),
    }[genre]();
  }

  /** A new row, which the next save sends. Alerts are made from their definitions. */
  create(genre: Exclude<Genre, 'alerte'>): Ligne {
    const { datacontext: d } = this;
    return {
      groupe: () => d.milieu_familial.create(),
      allergie: () => d.allergie.base.create(),
      groupe_age: () => d.groupe_age.base.create(),
      medicament: () => d.medicament.base.create(),
      service: () => d.service.base.create(),
      ferie: () => d.ferie.base.create(),
      installation: () => d.installation.create(),
    }[genre]();
  }

  /** Nothing names the row. Without an answer, something may. */
  async canDelete(genre: Genre, id: string | number): Promise<boolean> {
    const tableName = genre === 'groupe' ? 'milieu_familial' : genre;
    try {
      return await this.networkManager.ask<boolean>('table/candelete', {
        params: { tableName, id },
        timeout: config.defaultTimeout,
        errorsArePermanent: true,
        noRetryDialog: true,
      });
    } catch {
      return false;
    }
  }
}
