import { Injectable, inject, untracked } from '@angular/core';
import { statutPresence, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { typedInHouse } from '#kit/timing/house';
import { config } from '../../../common/config.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';
import { Enregistrement } from './enregistrement.ts';
import type { Personne, Pointage } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Pointages } from './pointages.ts';

/** Corrections of today's punches. */
@Injectable()
export class Heures {
  private readonly datacontext = inject(Datacontext);
  private readonly enregistrement = inject(Enregistrement);
  private readonly jour = inject(Jour);
  private readonly networkManager = inject(NetworkManager);
  private readonly pointages = inject(Pointages);

  canEdit({ personne_type_id }: Personne): boolean {
    const { hasPresenceEnfantEdit, hasPresenceEmployeEdit } = this.jour.droits();
    return personne_type_id === typePersonne.enfant ? hasPresenceEnfantEdit : hasPresenceEmployeEdit;
  }

  async change(personne: Personne, { punch, dateHeure, typePresence }: Pointage, time: Date): Promise<void> {
    if (dateHeure?.getTime() === time.getTime()) return;
    const moment = typedInHouse(time);
    if (typePresence === 'Debut') (punch as Entity<'presence_debuts'>).debut = moment;
    else (punch as Entity<'presence_fins'>).fin = moment;
    await this.save(personne, [punch]);
  }

  isLastArrivee(personne: Personne, { punch, typePresence }: Pointage): boolean {
    const { presenceDebutsFins } = untracked(() => this.jour.etat(personne));
    return (
      typePresence === 'Debut' &&
      presenceDebutsFins.every((other) => other.typePresence === 'Fin' || other.punch === punch)
    );
  }

  /** Without its last arrival, the period begins anew: its departures go too, and no stay of it counts any more. */
  async remove(personne: Personne, pointage: Pointage): Promise<void> {
    const isLast = this.isLastArrivee(personne, pointage);
    const gone = isLast ? untracked(() => this.jour.etat(personne)).presenceDebutsFins : [pointage];
    // What she did in another installation still holds, and so does an absence that was noted before.
    const isStayHere = ({ installation_id, statut }: Entity<'presence_histo'>) =>
      installation_id === pointage.punch.installation_id && statut === statutPresence.sejour;
    const records = isLast ? this.pointages.presencesOf(personne).filter(isStayHere) : [];
    // Whoever was not received here after all is still where she was.
    const departs =
      pointage.typePresence === 'Debut'
        ? this.pointages.departsAilleurs(personne, pointage.punch as Entity<'presence_debuts'>)
        : [];
    for (const depart of departs) this.datacontext.presence_fins.remove(depart);
    for (const { punch, typePresence } of gone) {
      if (typePresence === 'Debut')
        this.datacontext.presence_debuts.remove(punch as Entity<'presence_debuts'>);
      else this.datacontext.presence_fins.remove(punch as Entity<'presence_fins'>);
    }
    for (const record of records) record.supprimer = true;
    const remplacements = isLast ? this.pointages.removeRemplacements(personne) : [];
    const rows = [...gone.map(({ punch }) => punch), ...departs, ...remplacements];
    if (await this.save(personne, rows)) return;
    for (const record of records) record.supprimer = false;
  }

  /** When a board at a door saw the person's badge last. */
  async getLastBoardPresence({ puce_id }: Personne): Promise<Date | null> {
    if (!puce_id || !untracked(this.datacontext.database.isOnline)) return null;
    const request = { url: `${config.getApiUrl}puce/puceinfo`, params: { id: puce_id }, ...quietly };
    try {
      const { data } = await this.networkManager.http<{ lastBoardPresence?: string | null }>(request);
      return data.lastBoardPresence ? new Date(data.lastBoardPresence) : null;
    } catch {
      return null;
    }
  }

  private save(personne: Personne, rows: readonly object[]): Promise<boolean> {
    return this.enregistrement.savePresence(`${prenomNom(personne)}, heures`, rows);
  }
}
