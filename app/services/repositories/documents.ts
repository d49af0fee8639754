import { inject } from '@angular/core';
import { categorieDocument } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { derniere, photoParmi } from '#domain/rules/photos';
import { timeNow } from '#kit/timing/clock';
import { Common } from '../../common/common.ts';
import { Database } from '../database.ts';
import { getPhotoGrayscale } from '../files/grayscale.ts';
import { deletePhotos } from '../files/keptPhotos.ts';
import { PersonPhotos } from '../files/photos.ts';
import { Transfers } from '../files/transfers.ts';
import { Security } from '../security.ts';
import { AbstractRepository } from './abstract.ts';

type Document = Entity<'documents'>;
type Personne = Entity<'personne'>;

/** How the shell lets somebody take or choose the photo of a person. */
const photoOptions = {
  ret: 'base64',
  keepAspect: true,
  useFromBrowser: true,
  useFromImageBank: false,
  useFromDeviceLibrary: true,
  useFromCamera: true,
  useCropperBrowser: true,
  useCropperDeviceLibrary: true,
  size: [{ height: '136', width: '100', crop: true }],
};

/** Stored documents and photos of persons, and files on their way between the server and the device. */
export class DocumentsRepository {
  readonly base = new AbstractRepository('documents', { order: 'personne.nom, personne.prenom' });
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly photos = new PersonPhotos();
  private readonly security = inject(Security);
  private readonly transfers = new Transfers();

  readonly loadAllPhotos = this.photos.loadAllPhotos;
  readonly saveAllPhotos = this.photos.saveAllPhotos;
  readonly waitForPhotos = this.photos.waitForPhotos;
  readonly getDocumentsOfGroup = this.photos.getDocumentsOfGroup;
  readonly loadPhotosOfGroupes = this.photos.loadPhotosOfGroupes;
  readonly loadAllPhotosLocally = this.photos.loadAllPhotosLocally;
  readonly saveAllPhotosLocally = this.photos.saveAllPhotosLocally;
  readonly savePhotoLocally = this.photos.savePhotoLocally;
  readonly deleteAllPhotosLocally = deletePhotos;
  readonly deleteOldPhotosDir = deletePhotos;
  readonly getPhotoGrayscale = getPhotoGrayscale;
  readonly openDownloadFile = this.transfers.openDownloadFile;
  readonly openPdf = this.transfers.openPdf;
  readonly downloadAnyFile = this.transfers.downloadAnyFile;
  readonly uploadAnyFile = this.transfers.uploadAnyFile;
  readonly getAuthorizedFileExtensionList = this.transfers.getAuthorizedFileExtensionList;

  create(): Document {
    return this.base.create({ id: crypto.randomUUID(), date: new Date(timeNow()), mf_id: '-1' });
  }

  /** Keeps the pending documents on the device; true while changes wait there to be sent. */
  saveLocal(): Promise<boolean> {
    return this.database.saveAllEntityOfTypes(['documents'], this.base.manager);
  }

  /** A person's documents as the server has them now, and those of the persons tied to her; each then shows its photo. */
  getDocumentsOfPersonne({ id }: Pick<Personne, 'id'>, includePersonneLien = false): Promise<Document[]> {
    return this.base.getFromSelect<Document>({
      predicate: includePersonneLien ? undefined : { personne_id: id },
      parameters: { personneId: id, offline: false, includePersonneLien },
    });
  }

  async getDocumentsLogo(): Promise<Document | null> {
    const logos = await this.base.getFromSelect<Document>({ forceRemote: true, parameters: { logo: true } });
    return derniere(logos) ?? null;
  }

  /** Has the user take or choose a person's photo; the next save sends it. Nothing changes when she gives up. */
  async takePhotoPersonne(personne: Personne): Promise<Document | null> {
    const pictures = await this.common.openShellModal<readonly { readonly data: string }[] | false>(
      'SelectPictureComponent',
      { options: photoOptions },
      { css: 'add-modal-box-shadow' },
    );
    if (!pictures || !pictures[0]) return null;
    const document = photoParmi(personne.documents) ?? this.createPhoto(personne);
    void this.photos.forget(personne.id!);
    Object.assign(document, { date: new Date(timeNow()), file_name: 'Photo' });
    return this.setPhoto(document, pictures[0].data);
  }

  /** Gives a document its picture, in base 64; whatever shows its `photo` follows. */
  setPhoto(document: Document, file: string, type = 'JPG'): Document {
    return Object.assign(document, { file, type });
  }

  /** Shows a document as a person's photo; one that she has already stays, unless `force`. */
  setDocumentPhotoToPersonne(
    personne: Personne | null,
    document: Pick<Document, 'file' | 'photo'>,
    force = false,
  ): void {
    if (personne && (force || !personne.documentPhoto)) personne.documentPhoto = document;
  }

  /** A text that the support staff can read; the next save sends it. */
  createDocumentSauvegarde(bc_id: number, responsable: Pick<Personne, 'id'>, text: string): Document {
    const bytes = new TextEncoder().encode(text);
    return Object.assign(this.create(), {
      description: 'Sauvegarde',
      categorie_id: categorieDocument.sauvegarde,
      usager_id: responsable.id,
      type: 'TXT',
      bc_id,
      file_name: 'sauvegarde.txt',
      file: btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')),
    });
  }

  private createPhoto({ id }: Personne): Document {
    return Object.assign(this.create(), {
      personne_id: id,
      description: 'Photo',
      categorie_id: categorieDocument.photo,
      usager_id: this.security.getUserId(),
      bc_id: -1,
    });
  }
}
