import { Injectable, inject } from '@angular/core';
import { Conflicts } from '../../../services/conflicts/conflicts.ts';
import { type NetworkRequest, NetworkManager } from '../../../services/networkManager.ts';
import { quietly } from '../../../services/networkRules.ts';
import { type AlerteReglage, type AlerteTemplates, frequences, notificationDesc } from './alertes.ts';

/** An alert that waits now, on the dashboard. */
export interface Alerte {
  readonly description: string;
  readonly detail: readonly AlerteDetail[];
}

export interface AlerteDetail {
  readonly destinataire: string;
  readonly titre: string;
  readonly echeance: string | null;
  /** Markup that people wrote. */
  readonly message: string;
  /** Address of the screen where something can be done about it. */
  readonly lien?: string;
}

/** Reminders and notices that the server sends by itself. Nothing is kept: every call asks the server. */
@Injectable({ providedIn: 'root' })
export class AlerteService {
  private readonly conflicts = inject(Conflicts);
  private readonly networkManager = inject(NetworkManager);

  /** What waits now. The dashboard does without rather than cover the screen. */
  async getHome(): Promise<readonly Alerte[]> {
    return (await this.ask<Alerte[] | null>('accueil/alertes', { ...quietly, timeout: 120000 })) ?? [];
  }

  /** The alerts that the client uses. */
  async get(): Promise<readonly AlerteReglage[]> {
    return (await this.ask<AlerteReglage[] | null>('parametres/alertes')) ?? [];
  }

  /** Those that it could use too. */
  async getAvailable(): Promise<readonly { readonly id: number; readonly description: string }[]> {
    const offered = await this.ask<{ id: number; description: string }[] | null>('parametres/alertes_avail');
    return (offered ?? []).sort((a, b) => a.description.localeCompare(b.description, 'fr'));
  }

  /** Begins to use an alert with its usual setting; without an id, every usual one. */
  addDefault(id?: number): Promise<unknown> {
    return this.ask('parametres/alertes_def', { params: id === undefined ? undefined : { id } });
  }

  getTemplates(rappelId: number): Promise<AlerteTemplates> {
    return this.ask('parametres/alerte_templates', { params: { rappelId } });
  }

  /** `former`: as their writer found them. False: she goes back to them. */
  updateTemplates(templates: AlerteTemplates, former: AlerteTemplates): Promise<boolean> {
    const { template, template2 } = former;
    return this.conflicts.sent({ ...templates, changed: true }, { template, template2 }, (data) =>
      this.ask('parametres/updateTemplates', { method: 'POST', data }),
    );
  }

  /** `former`: as its writer found it. False: she goes back to it. */
  update(alerte: AlerteReglage, former: AlerteReglage): Promise<boolean> {
    return this.conflicts.sent(
      reglageOf(alerte),
      reglageOf(former),
      (data) => this.ask('parametres/updatealerte', { method: 'POST', data }),
      {
        sujet: String,
        statut: (statut: number) => notificationDesc({ ...alerte, statut }) ?? '',
        frequence_rappel_suivi: (id: number) => frequences.find(({ value }) => value === id)?.text ?? '',
      },
    );
  }

  /** The client no longer uses the alert. */
  deactivate(rappelId: number): Promise<unknown> {
    return this.ask('parametres/deactivatealert', { params: { rappelId } });
  }

  /** Which alerts are switched on. */
  async switches(): Promise<ReadonlyMap<number, boolean>> {
    const entries = await this.ask<{ RappelId: number; Actif: boolean }[]>('parametres/GetListParamRappelBc');
    return new Map(entries.map(({ RappelId, Actif }) => [RappelId, Actif]));
  }

  async switch(rappelId: number, on: boolean): Promise<void> {
    await this.ask(`parametres/${on ? 'ActivateRappelBc' : 'DeactivateRappelBc'}`, { params: { rappelId } });
  }

  private ask<T>(path: string, request: Omit<NetworkRequest, 'url'> = {}): Promise<T> {
    return this.networkManager.ask(path, request);
  }
}

const reglageOf = ({
  rappel_id,
  sujet,
  statut,
  unite_rappel_suivi,
  frequence_rappel_suivi,
}: AlerteReglage) => ({ rappel_id, sujet, statut, unite_rappel_suivi, frequence_rappel_suivi });
