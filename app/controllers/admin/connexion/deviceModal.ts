import { Component, computed, inject, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { houseTime } from '#kit/timing/house';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { once } from '../../../layout/once.ts';
import { Security } from '../../../services/security.ts';
import { Appareil, type LigneAppareil, ligneAppareil } from './appareil.ts';
import { Autorisations, type Sorte } from './autorisations.ts';
import { ConnexionService } from './connexionService.ts';
import { seuil } from './lignesConnexion.ts';

interface Params {
  readonly title: string;
  readonly email: string;
  readonly ipClientId: number;
  readonly emplacement_description: string;
}

const lesquels = {
  all: 'de tous les appareils affichés',
  one: "de l'appareil sélectionné",
  several: 'de tous les appareils sélectionnés',
};

/** The devices of somebody at a place. */
@Component({
  selector: 'app-device-modal',
  template: `
    <app-modal [title]="modal.params.title">
      <div class="tools">
        <button matIconButton type="button" aria-label="Actualiser" (click)="load()">
          <app-icon name="fa-sync" />
        </button>
        {{ modal.params.emplacement_description }}
      </div>
      <app-autorisations [rows]="appareils()" [sorte]="sorte" [loading]="loading()">
        <ng-template let-appareil><app-appareil [ligne]="appareil" /></ng-template>
      </app-autorisations>
    </app-modal>
  `,
  imports: [Appareil, Autorisations, Icon, MatIconButton, ModalFrame],
})
export class DeviceModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly own = inject(Security).getDeviceId();
  private readonly service = inject(ConnexionService);
  protected readonly loading = signal(false);

  protected readonly appareils = computed(() =>
    this.service.cachedData.ipClientEmailDevice().map((device) => ligneAppareil(device, this.own)),
  );
  protected readonly sorte: Sorte<LigneAppareil> = {
    titre: 'Appareil',
    titreAction: 'Action',
    autoriser: 'Autoriser',
    bloquer: 'Bloquer',
    bloques: 'Appareils bloqués automatiquement',
    autorises: 'Appareils autorisés automatiquement',
    fileName: 'Liste des appareils',
    hideSearchBelow500: true,
    sort: { field: 'last_access_str', desc: true },
    rowHeight: 176,
    recherche: ({ filter_text }) => filter_text,
    isOld: ({ last_access_str }) => last_access_str < seuil(houseTime(), 7),
    question: (allowed, nombre) =>
      `L'utilisateur ${this.modal.params.email} ${allowed ? 'pourra maintenant' : 'ne pourra plus'} se connecter à partir ${lesquels[nombre]}. Voulez-vous poursuivre ?`,
    update: (ids, allowed) => this.service.updateIpClientEmailDevice(ids, allowed),
    reload: () => this.read(),
  };

  constructor() {
    // Those of the address that was looked at before.
    this.service.cachedData.ipClientEmailDevice.set([]);
    void this.load();
  }

  protected readonly load = once(async () => {
    this.loading.set(true);
    try {
      await this.read();
    } finally {
      this.loading.set(false);
    }
  });

  private read(): Promise<unknown> {
    const { email, ipClientId } = this.modal.params;
    return this.service.getAllIpClientEmailDevice(email, ipClientId);
  }
}
