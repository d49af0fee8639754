import { Injectable, inject } from '@angular/core';
import { config } from '../../../../common/config.ts';
import { NetworkManager, type NetworkRequest } from '../../../../services/networkManager.ts';
import type { Puce } from '../../../../services/puces/puceDialog.ts';

const jours = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi', 'Dimanche'] as const;
type Jour = (typeof jours)[number];

/** When a badge opens a door. */
export interface ModeleAcces extends Readonly<Partial<Record<`Is${Jour}` | Jour, boolean>>> {
  readonly HoraireInstallationId: number;
  readonly NomInstallation: string | null;
  readonly NomPorte: string | null;
  readonly Description: string | null;
  readonly Debut: string | null;
  readonly Fin: string | null;
}

/** The days on which a model opens its door, as "Lun - Mer". */
export const joursAcces = (modele: ModeleAcces): string =>
  jours
    .filter((jour) => modele[`Is${jour}`] ?? modele[jour])
    .map((jour) => jour.slice(0, 3))
    .join(' - ');

/** Badges of children and contacts. What changes here is so at once on the server; a failure is the caller's to show. */
@Injectable({ providedIn: 'root' })
export class Puces {
  private readonly networkManager = inject(NetworkManager);

  /** The badge that a person has. */
  async ofPerson(personne_id: string): Promise<Puce | null> {
    return (await this.ask<Puce[]>('getPuceEnfant', { personne_id }))?.[0] ?? null;
  }

  /** For attendance. */
  async give(personne_id: string, { id: puce_id }: Puce): Promise<void> {
    await this.ask('setPuceEnfant', { personne_id, puce_id });
  }

  async take(personne_id: string): Promise<void> {
    await this.ask('removePuceEnfant', { personne_id });
  }

  private async ask<T>(path: string, params: NetworkRequest['params'] = {}): Promise<T> {
    return (await this.networkManager.http<T>({ url: `${config.getApiUrl}puce/${path}`, params })).data;
  }
}
