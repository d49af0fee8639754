import { inject } from '@angular/core';
import type { Entity } from '../../../domain/entities/index.ts';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { NetworkManager } from '../networkManager.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

interface StoredPhoto {
  readonly personne_id: string;
  /** Base 64. */
  readonly photo: string;
}

/** Stored documents and photos of persons. */
export class DocumentsRepository {
  readonly base = new AbstractRepository('documents', { order: 'personne1.nom, personne1.prenom' });
  private readonly personnes = new AbstractRepository('personne');
  private readonly common = inject(Common);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);

  create(): Entity<'documents'> {
    return this.base.create({ id: crypto.randomUUID() });
  }

  /** A text that the support staff can read; the next save sends it. */
  createDocumentSauvegarde(
    bc_id: number,
    responsable: Pick<Entity<'personne'>, 'id'>,
    text: string,
  ): Entity<'documents'> {
    const bytes = new TextEncoder().encode(text);
    const document = this.base.create({
      id: crypto.randomUUID(),
      description: 'Sauvegarde',
      date: new Date(),
      categorie_id: -1000,
      usager_id: responsable.id,
      type: 'TXT',
      bc_id,
      mf_id: '-1',
      file_name: 'sauvegarde.txt',
      file: btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')),
    });
    document.isNew = true;
    return document;
  }

  /** Gives every person a photo, few requests at a time: the screens' own come first. */
  async loadAllPhotos(): Promise<void> {
    this.common.broadcast(config.events.loadingPhotoStarted);
    const personnes = this.personnes.getAllLocalSync();
    const groups = Array.from({ length: Math.ceil(personnes.length / 15) }, (_, i) =>
      personnes.slice(i * 15, i * 15 + 15),
    );
    const next = async (): Promise<void> => {
      const group = groups.shift();
      if (!group) return;
      await this.loadPhotos(group).catch((error: unknown) => console.error(error));
      return next();
    };
    await Promise.all([next(), next()]);
    this.common.broadcast(config.events.loadingPhotoCompleted);
  }

  private async loadPhotos(personnes: readonly Entity<'personne'>[]): Promise<void> {
    const { data } = await this.networkManager.http<readonly StoredPhoto[]>({
      url: `${config.getApiUrl}Document/getPhotos`,
      params: { personneIds: personnes.map(({ id }) => id).join(','), key: this.security.getModule() },
      timeout: 60_000,
      noRetryDialog: true,
      timeBeforelongLoadingMessage: -1,
    });
    const photos = new Map(data.map(({ personne_id, photo }) => [personne_id, photo]));
    for (const personne of personnes) {
      const file = photos.get(personne.id!);
      if (file) personne.documentPhoto = { file, photo: `data:image/PNG;base64,${file}` };
    }
  }
}
