import { Component, computed, inject } from '@angular/core';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { Autorisations, type Sorte } from './autorisations.ts';
import { ConnexionService } from './connexionService.ts';
import { Emplacement, type LigneEmplacement, ligneEmplacement } from './emplacement.ts';

type Ligne = LigneEmplacement & { readonly allowed: boolean };

const lesquels = {
  all: ['Tous les emplacements affichés seront', 's'],
  one: ['Cet emplacement sera', ''],
  several: ['Ces emplacements seront', 's'],
} as const;

/** The places of an application from which everybody may sign in. */
@Component({
  selector: 'app-ip-client-default-modal',
  template: `
    <app-modal title="Autorisations par défaut">
      <app-autorisations [rows]="emplacements()" [sorte]="sorte">
        <ng-template let-emplacement><app-emplacement [ligne]="emplacement" /></ng-template>
      </app-autorisations>
    </app-modal>
  `,
  imports: [Autorisations, Emplacement, ModalFrame],
})
export class IpClientDefaultModal {
  readonly modal = inject<Modal<{ readonly application: string }, void>>(Modal);
  private readonly service = inject(ConnexionService);

  protected readonly emplacements = computed((): readonly Ligne[] =>
    this.service.cachedData
      .ipClient()
      .filter(({ app }) => app === this.modal.params.application)
      .map((client) => ({
        ...ligneEmplacement(client),
        allowed: client.allowed,
        status: client.allowed
          ? 'Les utilisateurs sont automatiquement autorisés'
          : 'Une autorisation est requise pour chaque utilisateur',
      }))
      .sort((a, b) => a.emplacement.localeCompare(b.emplacement, 'fr')),
  );
  protected readonly sorte: Sorte<Ligne> = {
    titre: 'Emplacement',
    titreAction: 'Autorisation par défaut',
    autoriser: 'Autoriser par défaut',
    bloquer: 'Bloquer par défaut',
    bloques: 'Emplacements bloqués automatiquement',
    autorises: 'Emplacements autorisés automatiquement',
    sort: { field: 'emplacement_description' },
    rowHeight: 112,
    recherche: ({ emplacement_description }) => emplacement_description,
    question: (allowed, nombre) => {
      const [places, s] = lesquels[nombre];
      return allowed
        ? `${places} ajouté${s} à la liste des emplacements autorisés automatiquement. Les utilisateurs se connectant à partir de ces emplacements seront automatiquement autorisés. Voulez-vous poursuivre ?`
        : `${places} retiré${s} de la liste des emplacements autorisés automatiquement. Les utilisateurs déjà autorisés pourront toujours se connecter. Voulez-vous poursuivre ?`;
    },
    update: (ids, allowed) => this.service.updateIpClient(ids, allowed),
  };
}
