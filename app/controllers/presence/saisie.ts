import { Injectable, inject } from '@angular/core';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import type { Personne } from './etat.ts';
import { Jour } from './jour.ts';

/** Records what a tap on a card says: first in the cache, so that the card changes at once, then on the server. */
@Injectable()
export class Saisie {
  private readonly datacontext = inject(Datacontext);
  private readonly jour = inject(Jour);
  private readonly security = inject(Security);

  async clickPersonne(personne: Personne): Promise<void> {
    if (!this.jour.allowEdit()) return;
    const { datacontext } = this;
    const now = new Date();
    const values = {
      personne_id: personne.id,
      bc_id: personne.bc_id,
      installation_id: this.security.getInstallationId(),
      service_id: this.jour.currentService()?.id ?? null,
      date: new Date(now.getFullYear(), now.getMonth(), now.getDate()),
    };
    if (this.jour.etat(personne).present) datacontext.presence_fins.create({ ...values, fin: now });
    else datacontext.presence_debuts.create({ ...values, debut: now });
    await datacontext.save();
  }
}
