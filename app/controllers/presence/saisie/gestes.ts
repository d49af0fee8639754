import { Injectable, inject } from '@angular/core';
import { prenomNom } from '#domain/rules/noms';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import type { Suite } from '../../../services/unsent/unsent.ts';
import { type Geste, textes } from './choix.ts';
import { Enregistrement } from './enregistrement.ts';
import type { Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { nettoyage } from './nettoyage.ts';
import { Pointages } from './pointages.ts';
import { Ramassage } from './ramassage.ts';

type Rows = readonly object[];
/** Makes rows that are saved with an arrival or a departure, once it is certain that there is one. */
type More = () => Rows;
const nothing: More = () => [];

/** Arrivals, departures and day codes, from the tap to the server. */
@Injectable()
export class Gestes {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly enregistrement = inject(Enregistrement);
  private readonly jour = inject(Jour);
  private readonly pointages = inject(Pointages);
  private readonly ramassage = inject(Ramassage);

  /** An arrival, or the departure of who is there. False: nothing was recorded. */
  async notePresencePersonne(personne: Personne, more = nothing, puis?: Suite): Promise<boolean> {
    if (!this.jour.allowEdit()) return false;
    return this.jour.etat(personne).present
      ? this.noterDepart(personne, more, puis)
      : this.noterArriver(personne, more, puis);
  }

  /** What the presence popup offers. */
  async notePresenceHistoPersonne(personne: Personne, geste: Geste): Promise<void> {
    const { jour, pointages } = this;
    const serviceId = jour.currentService()?.id ?? null;
    const { isRemplacement, present } = jour.etat(personne);
    if (geste === 'D') {
      if (present) await this.noterDepart(personne);
      return;
    }
    // Another device may have been faster while the popup was open.
    if (present && jour.allowEdit()) return;
    if (geste === 'Attente') {
      const rows = [...pointages.removePresenceHistos(personne), ...pointages.removeHoraires(personne)];
      await this.save(geste, personne, rows, nettoyage.deleteHoraireToday(personne, serviceId));
    } else if (jour.allowEdit() && geste === 'P' && isRemplacement) {
      await this.arriverSansRemplacement(personne);
    } else if (jour.allowEdit() && (geste === 'P' || geste === 'R')) {
      const isNew = geste === 'R' && !isRemplacement;
      await this.noterArriver(personne, () => (isNew ? [pointages.createHoraire(personne, geste)] : []));
    } else {
      const before = geste === 'P' ? pointages.removeHoraires(personne) : [];
      const rows = [...before, ...pointages.createPresenceHisto(personne, geste)];
      await this.save(geste, personne, rows, nettoyage.fixDuplicatePresenceHistoAndHorairePersonne(personne));
    }
  }

  /** The child comes on a day of its own after all. */
  async arriverSansRemplacement(personne: Personne, more = nothing): Promise<boolean> {
    const serviceId = this.jour.currentService()?.id ?? null;
    const rows = () => [...more(), ...this.pointages.removeHoraires(personne)];
    return this.noterArriver(personne, rows, nettoyage.deleteHoraireToday(personne, serviceId));
  }

  private async noterArriver(personne: Personne, more = nothing, puis?: Suite): Promise<boolean> {
    // Without a question the card follows at once.
    if (this.jour.etat(personne).presenceAilleurs && !(await this.isHereNow(personne))) return false;
    const { presenceAilleurs } = this.jour.etat(personne);
    const rows = presenceAilleurs
      ? this.pointages.noterArriverDe(personne, presenceAilleurs)
      : [this.pointages.noterArriver(personne)];
    return this.save('P', personne, [...more(), ...rows], puis);
  }

  /** Nobody is in two installations at once: a tap on the wrong card would count the child in both. */
  private async isHereNow(personne: Personne): Promise<boolean> {
    const { currentPresenceInstallation } = this.jour.etat(personne);
    const message = `${prenomNom(personne)} est à un autre endroit : ${currentPresenceInstallation}. L'enfant vient-il d'arriver ici? Son départ de l'autre endroit sera inscrit aussi.`;
    // A colleague may have received the child meanwhile.
    return (await this.confirmDialog.agrees(message)) && !this.jour.etat(personne).present;
  }

  private async noterDepart(personne: Personne, more = nothing, puis?: Suite): Promise<boolean> {
    const pickup = await this.ramassage.selectPickup(personne);
    if (!pickup || !this.jour.etat(personne).present) return false;
    const depart = this.pointages.noterDepart(personne);
    return this.save('D', personne, [...more(), ...pickup(depart), depart], puis);
  }

  private save(geste: Geste, personne: Personne, rows: Rows, puis?: Suite): Promise<boolean> {
    return this.enregistrement.savePresence(`${prenomNom(personne)}, « ${textes[geste]} »`, rows, puis);
  }
}
