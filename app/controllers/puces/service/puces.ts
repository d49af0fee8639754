import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { takeOver } from '#kit/entities/saves';
import { NetworkManager, type NetworkRequest } from '../../../services/networkManager.ts';
import type { Puce } from '../../../services/puces/puceDialog.ts';

const jours = ['Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi', 'Dimanche'] as const;
type Jour = (typeof jours)[number];

/** A door, the hours and the days on which the badges that carry the model open it. */
export interface ModeleAcces extends Readonly<Partial<Record<`Is${Jour}` | Jour, boolean>>> {
  readonly HoraireInstallationId: number;
  readonly NomInstallation: string | null;
  readonly NomPorte: string | null;
  readonly Description: string | null;
  readonly Debut: string | null;
  readonly Fin: string | null;
}
export type Porte = Pick<ModeleAcces, 'NomInstallation' | 'NomPorte'>;

/** "Lun - Mer" */
export const joursAcces = (modele: Pick<ModeleAcces, `Is${Jour}` | Jour>): string =>
  jours
    .filter((jour) => modele[`Is${jour}`] ?? modele[jour])
    .map((jour) => jour.slice(0, 3))
    .join(' - ');

/** By installation, then by door. */
export const parPorte = (a: Porte, b: Porte): number =>
  (a.NomInstallation ?? '').localeCompare(b.NomInstallation ?? '', 'fr') ||
  (a.NomPorte ?? '').localeCompare(b.NomPorte ?? '', 'fr');

type Personne = Entity<'personne'>;

/** Badges of children and contacts. What is changed here is so at once on the server, whatever becomes of the file. */
@Injectable({ providedIn: 'root' })
export class Puces {
  private readonly networkManager = inject(NetworkManager);

  /** The badge that a person has. */
  async ofPerson(personne_id: string): Promise<Puce | null> {
    return (await this.ask<readonly Puce[]>('getPuceEnfant', { personne_id }))[0] ?? null;
  }

  /** For attendance. */
  async give(enfant: Personne, { id }: Puce): Promise<void> {
    await this.ask('setPuceEnfant', { personne_id: enfant.id, puce_id: id });
    takeOver(enfant, { puce_id: id });
  }

  async take(enfant: Personne): Promise<void> {
    await this.ask('removePuceEnfant', { personne_id: enfant.id });
    takeOver(enfant, { puce_id: null });
  }

  /** A contact's badge opens the doors that every parent's does. Where there is none, the file's save stores the badge. */
  async giveAccess(personne: Personne, { id }: Puce): Promise<void> {
    const defaults =
      await this.ask<readonly Pick<ModeleAcces, 'HoraireInstallationId'>[]>('puceParentDefaut');
    for (const modele of defaults) await this.addModele(personne, id, modele);
    if (defaults.length) takeOver(personne, { puce_id: id });
    else personne.puce_id = id;
  }

  async exchange(personne: Personne, old: number, { id }: Puce): Promise<void> {
    await this.ask('echangePuce', { oldPuceId: old, newPuceId: id, personneId: personne.id });
    takeOver(personne, { puce_id: id });
  }

  async takeAccess(personne: Personne): Promise<void> {
    await this.ask('removePuceParent', { personneId: personne.id });
    takeOver(personne, { puce_id: null });
  }

  /** What a badge opens. */
  async modelesOf(puceId: number): Promise<readonly ModeleAcces[]> {
    const modeles = await this.ask<readonly ModeleAcces[]>('getListeModeleAccesActif', { puceId });
    return modeles.toSorted(parPorte);
  }

  modeles(): Promise<readonly ModeleAcces[]> {
    return this.ask('puceModeles');
  }

  async addModele(
    { id: personneId }: Personne,
    puceId: number,
    { HoraireInstallationId: horaireInstallationId }: Pick<ModeleAcces, 'HoraireInstallationId'>,
  ): Promise<void> {
    await this.ask('setPuceParent', { personneId, puceId, horaireInstallationId });
  }

  async removeModele(puceId: number, { HoraireInstallationId: modeleId }: ModeleAcces): Promise<void> {
    await this.ask('removeModelePuce', { puceId, modeleId });
  }

  /** The doors that each contact's badge opens. */
  async portes(contacts: readonly string[]): Promise<ReadonlyMap<string, readonly Porte[]>> {
    const found = await this.ask<readonly { PersonneId: string; PuceContact: readonly Porte[] }[] | null>(
      'getContactPuceResume',
      { contactsId: contacts.join(',') },
    );
    return new Map(
      (found ?? []).map(({ PersonneId, PuceContact }) => [PersonneId, PuceContact.toSorted(parPorte)]),
    );
  }

  private ask<T>(path: string, params: NetworkRequest['params'] = {}): Promise<T> {
    return this.networkManager.ask(`puce/${path}`, { params });
  }
}
