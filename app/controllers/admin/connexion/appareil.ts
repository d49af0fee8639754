import { Component, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../../common/choices.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { once } from '../../../layout/once.ts';
import { ConnexionService, type IpClientEmailDevice } from './connexionService.ts';
import { ecrit } from './lignesConnexion.ts';

export type LigneAppareil = ReturnType<typeof ligneAppareil>;

/** `own`: the device that shows it. */
export function ligneAppareil(device: IpClientEmailDevice, own: string | null) {
  const { id, device_id, device_description, allowed } = device;
  const last_access_str = ecrit(device.last_access);
  const date_added_str = ecrit(device.date_added);
  const status = allowed ? 'Autorisée' : 'Bloquée';
  return {
    id,
    device_description,
    allowed,
    last_access_str,
    date_added_str,
    status,
    current: device_id === own,
    filter_text: `${last_access_str} ${date_added_str}${device_description}${status}`,
  };
}

/** A device of somebody at a place, with what was decided on it. */
@Component({
  selector: 'app-appareil',
  template: `
    @let a = ligne();
    <span>
      <b>{{ a.device_description }}</b>
      @if (a.current) {
        <b><app-icon name="fa-mobile" /> Appareil courant</b>
      }
      <small>Dernière tentative le {{ a.last_access_str }}</small>
      <small>Depuis le {{ a.date_added_str }}</small>
      <b>
        <app-icon
          [class]="a.allowed ? 'permis' : 'bloque'"
          [name]="a.allowed ? 'fa-shield-check' : 'fa-ban'"
        />
        {{ a.status }}
      </b>
      <button matButton type="button" (click)="showHistory()">Historique</button>
    </span>
  `,
  styleUrl: './carte.scss',
  imports: [Icon, MatButton],
})
export class Appareil {
  private readonly choices = inject(Choices);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(ConnexionService);
  readonly ligne = input.required<LigneAppareil>();

  protected readonly showHistory = once(async () => {
    const accesses = await this.service.getAllIpClientEmailDeviceAccess(this.ligne().id);
    if (accesses.length) await this.choices.showList('Historique', accesses, 'description');
    else await this.confirmDialog.show("Aucun historique n'est disponible.");
  });
}
