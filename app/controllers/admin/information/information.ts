import { Component, inject, signal } from '@angular/core';
import { categorieDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { timeNow } from '#kit/timing/clock';
import { Common } from '../../../common/common.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { edit } from '../../../layout/edit.ts';
import { once } from '../../../layout/once.ts';
import { Volet, Volets } from '../../../layout/volets.ts';
import { Datacontext } from '../../../services/datacontext.ts';

const logoOptions = {
  ret: 'base64',
  keepAspect: true,
  useFromBrowser: true,
  useFromImageBank: false,
  useFromDeviceLibrary: true,
  useFromCamera: true,
  useCropperBrowser: true,
  useCropperDeviceLibrary: true,
  useCropperCamera: true,
  size: [{ height: '160', width: '160', crop: true }],
};

/** Name, address and logo of the service, and the city whose weather each installation shows. */
@Component({
  selector: 'app-information',
  templateUrl: './information.html',
  styleUrl: './information.scss',
  imports: [ChoiceField, Field, Icon, Volet, Volets],
})
export class Information {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);

  protected readonly section = signal(routeParams()['section'] ?? null);
  protected readonly client = signal<Entity<'bureau_coord'> | null>(null);
  protected readonly logo = signal<Entity<'documents'> | null>(null);
  protected readonly installations = signal<readonly Entity<'installation'>[]>([]);
  protected readonly villes = signal<readonly { readonly value: number; readonly text: string }[]>([]);

  protected readonly fiche = edit({
    title: 'Information générale',
    loadingTitle: 'Chargement des informations',
    load: (forceRemote) => this.load(forceRemote),
    cancelled: () => this.loadLogo(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  private async load(forceRemote: boolean): Promise<void> {
    const { bureau_coord, installation, weather } = this.datacontext;
    const [[client], installations, villes] = await Promise.all([
      bureau_coord.base.getAll({ forceRemote }),
      installation.base.getAll({ forceRemote }),
      weather.getAllVilles(),
      this.loadLogo(),
    ]);
    this.client.set(client ?? null);
    this.installations.set(installations);
    this.villes.set(villes.map(({ id, nameFr }) => ({ value: id, text: nameFr })));
  }

  private async loadLogo(): Promise<void> {
    this.logo.set(await this.datacontext.documents.getDocumentsLogo());
  }

  /** The picture leaves with the next save. */
  protected readonly chooseLogo = once(async () => {
    const pictures = await this.common.openShellModal<readonly { readonly data: string }[] | false>(
      'SelectPictureComponent',
      { options: logoOptions },
      { css: 'add-modal-box-shadow' },
    );
    if (!pictures || !pictures[0]) return;
    const logo = this.logo() ?? (await this.createLogo());
    Object.assign(logo, { date: new Date(timeNow()), type: 'JPG', file: pictures[0].data });
    this.logo.set(logo);
  });

  private async createLogo(): Promise<Entity<'documents'>> {
    const { documents, personne } = this.datacontext;
    const usager = await personne.getResponsableConnected();
    return Object.assign(documents.create(), {
      personne_id: '-1',
      categorie_id: categorieDocument.logo,
      description: 'Logo',
      file_name: 'Photo',
      usager_id: usager?.id ?? null,
      bc_id: usager?.bc_id ?? null,
    });
  }
}
