import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { takeOver } from '#kit/entities/saves';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import type { Puce } from '../../../services/puces/puceDialog.ts';
import type { ModeleAcces } from '../../puces/service/puces.ts';

export interface PuceEmploye extends Puce {
  /** 1 attendance, else doors. */
  readonly Type: number;
  readonly NomInstallation: string | null;
}
export const isPresence = ({ Type }: PuceEmploye): boolean => Type === 1;

type Employe = Entity<'personne'>;

/** Badges of employees. What is changed here is so at once on the server, whatever becomes of the file. */
@Injectable({ providedIn: 'root' })
export class PucesEmploye {
  private readonly networkManager = inject(NetworkManager);

  getPuce({ id }: Employe): Promise<readonly PuceEmploye[]> {
    return this.ask('getPuceEmploye', { personne_id: id });
  }

  async setPuceEmploye({ id }: Employe, puce: Puce): Promise<void> {
    await this.ask('setPuceEmploye', { personne_id: id, puce_id: puce.id });
  }

  async echangePucePresenceEmploye(employe: Employe, old: Puce, puce: Puce): Promise<void> {
    const params = { oldPuceId: old.id, newPuceId: puce.id, personneId: employe.id, type: 1 };
    await this.ask('echangePuceEmploye', params);
    if (employe.puce_id === old.id) takeOver(employe, { puce_id: puce.id });
  }

  /** An access badge loses all that it opened. */
  async removePuce(employe: Employe, { id, Type }: PuceEmploye): Promise<void> {
    const isPucePersonne = employe.puce_id === id;
    await this.ask('removePuceEmploye', { personne_id: employe.id, puce_id: id, isPucePersonne, type: Type });
    if (isPucePersonne) takeOver(employe, { puce_id: null });
  }

  /** The badge opens what every employee's does. */
  async setPuceAccesEmploye({ id }: Employe, puce: Puce): Promise<void> {
    await this.ask('setPuceAccesEmployeDefaut', { personneId: id, puceId: puce.id });
  }

  async echangePuceAcces({ id }: Employe, old: Puce, puce: Puce): Promise<void> {
    await this.ask('echangePuceAccesEmploye', { oldPuceId: old.id, newPuceId: puce.id, personneId: id });
  }

  async addModelePuceAccesEmploye({ id }: Employe, puce: Puce, modele: ModeleAcces): Promise<void> {
    const horaireInstallationId = modele.HoraireInstallationId;
    await this.ask('addModelePuceAccesEmploye', { personneId: id, puceId: puce.id, horaireInstallationId });
  }

  private ask<T>(path: string, params: NetworkRequest['params']): Promise<T> {
    return this.networkManager.ask(`puce/${path}`, { params });
  }
}
