import { Injectable, inject } from '@angular/core';
import type { EntityManager } from 'breeze-client';
import { additions } from '#domain/entities/additions';
import type { TypeName } from '#domain/entities/index';
import { registerAdditions } from '#kit/entities/additions';
import { newEntityManager, newMetadataStore, setUpEntityClient } from '#kit/entities/client';
import { config } from '../common/config.ts';
import { NetworkManager } from './networkManager.ts';
import { applyValidators, registerValidators } from './validation.ts';

const debutFin = ['debut', 'fin'];
/** Hours that people plan, meet and are paid by: those of the house, also when they are typed in another time zone. */
const heures = {
  appel_remplacement: ['debut_remplacement', 'fin_remplacement'],
  dispo: debutFin,
  horaire: debutFin,
  horaire_base_modele: debutFin,
  liste_rappel_param: ['presence_delai'],
  presence_ft: debutFin,
  // Taps have times of their own; here the office writes hours.
  presence_histo: ['start_time', 'end_time'],
  visitemf: debutFin,
} satisfies Partial<Record<TypeName, readonly string[]>>;

/** The application's one entity cache and the metadata that it works with. */
@Injectable({ providedIn: 'root' })
export class EntityManagerFactory {
  readonly metadataStore = newMetadataStore();
  readonly manager: EntityManager;

  constructor() {
    const networkManager = inject(NetworkManager);
    setUpEntityClient((request) => networkManager.sendEntityRequest(request), heures);
    registerAdditions(this.metadataStore, additions);
    registerValidators();
    this.manager = newEntityManager(config.remoteServiceName, this.metadataStore);
  }

  /** Once there is metadata: the application's own rules, and every type under its own name. */
  extendMetadata(): void {
    applyValidators(this.metadataStore);
    for (const type of this.metadataStore.getEntityTypes()) {
      this.metadataStore.setEntityTypeForResourceName(type.shortName, type.name);
    }
  }
}
