import { Injectable, inject } from '@angular/core';
import { writeTo } from '#bridge/storage';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';

/** Screens that have a tried sister in the desktop version. */
const alternatives: Record<string, string> = {
  presenceHistoEnfant: "l'historique des présences",
  horaireEnfant: "l'horaire des enfants",
};

/** Whether a screen still counts as a beta version, and the warning that goes with it. */
@Injectable({ providedIn: 'root' })
export class BetaService {
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly networkManager = inject(NetworkManager);

  /** The server's answer for a screen; warns the first time on this device. False on any failure. */
  async trace(name: string): Promise<boolean> {
    try {
      const isBeta = await this.networkManager.ask<boolean>('account/beta', { ...quietly, params: { name } });
      const key = `betawarning_${name}`;
      if (isBeta && !localStorage.getItem(key)) {
        writeTo(localStorage, key, 'true');
        this.warning(name);
      }
      return !!isBeta;
    } catch {
      return false;
    }
  }

  warning(name: string): void {
    const instead = alternatives[name];
    const texts = [
      'Cette page est présentement en mode Beta. Elle peut présenter certaines anomalies.',
      instead ? `Vous pouvez aussi utiliser ${instead} de la version bureau au besoin.` : '',
      "N'hésitez pas à communiquer avec le service à la clientèle pour rapporter tout problème ou commentaire à ce sujet.",
    ];
    void this.confirmDialog.show(texts.filter(Boolean).join(' '));
  }
}
