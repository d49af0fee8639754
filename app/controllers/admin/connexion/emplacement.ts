import { Component, input } from '@angular/core';
import { Icon } from '#kit/icons/icon';
import type { IpClient } from './connexionService.ts';
import { ecrit } from './lignesConnexion.ts';

export interface LigneEmplacement extends Pick<IpClient, 'id' | 'emplacement' | 'ip' | 'current'> {
  /** Absent where the state is not shown. */
  readonly allowed?: boolean;
  readonly last_access_str: string;
  readonly emplacement_description: string;
}

export const ligneEmplacement = ({ id, emplacement, ip, current, last_access }: IpClient) => ({
  id,
  emplacement,
  ip,
  current,
  last_access_str: ecrit(last_access),
  emplacement_description: `${emplacement} ${ip}`,
});

/** A place from which people sign in. */
@Component({
  selector: 'app-emplacement',
  template: `
    @let e = ligne();
    @if (e.allowed !== undefined) {
      <app-icon
        [class]="e.allowed ? 'permis' : 'bloque'"
        [name]="e.allowed ? 'fa-shield-check' : 'fa-ban'"
        [label]="e.allowed ? 'Autorisé automatiquement' : 'Bloqué automatiquement'"
      />
    }
    <span>
      {{ e.emplacement }}
      <span>{{ e.ip }}</span>
      @if (e.current) {
        <b><app-icon name="fa-map-marker-alt" /> Vous êtes ici</b>
      }
      <small>Dernière tentative le {{ e.last_access_str }}</small>
    </span>
  `,
  styleUrl: './carte.scss',
  imports: [Icon],
})
export class Emplacement {
  readonly ligne = input.required<LigneEmplacement>();
}
