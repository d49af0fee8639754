import { inject, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { events } from '../../common/events.ts';
import { Database } from '../database.ts';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from '../repositories/abstract.ts';
import { Security } from '../security.ts';
import { type Photos, keepPhotos, readPhotos } from './keptPhotos.ts';

type Personne = Entity<'personne'>;

interface StoredPhoto {
  readonly personne_id: string;
  /** Base 64. */
  readonly photo: string;
}

/** Persons whose photos are loaded together. */
interface PhotoGroup {
  readonly personne: readonly Personne[];
}

const groupSize = 15;

/** Gives every person a photo. No screen waits for it: initials stand in until a photo comes. */
export class PersonPhotos {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly personnes = new AbstractRepository('personne');
  private loading?: Promise<boolean>;

  /** A phone shows what it keeps and asks for the others only. False: some have not come. */
  readonly loadAllPhotos = (): Promise<boolean> => this.begin(readPhotos);

  /** Loads every photo anew, also those that a phone keeps: these stay until the new ones are there. */
  readonly saveAllPhotos = async (): Promise<boolean> => {
    await this.loading;
    const steps = Math.ceil(this.personnes.getAllLocalSync().length / groupSize);
    this.common.broadcast(events.refreshStart, { steps, title: 'Téléchargement des photos' });
    try {
      return await this.begin(
        async () => ({}),
        () => this.common.broadcast(events.progressStep),
      );
    } finally {
      this.common.broadcast(events.refreshEnd);
    }
  };

  /** After a person's photo was changed: the next start asks for the one that was saved. */
  forget(personneId: string): Promise<void> {
    return keepPhotos({ [personneId]: null });
  }

  /** Ends when no photo is on its way. */
  readonly waitForPhotos = async (): Promise<void> => {
    await this.loading;
  };

  /** Asks the server for the photos of these persons and shows them. */
  readonly getDocumentsOfGroup = ({ personne }: PhotoGroup): Promise<Photos> => this.download(personne);
  readonly loadPhotosOfGroupes = (groupes: readonly PhotoGroup[]): Promise<Photos> =>
    this.download(groupes.flatMap(({ personne }) => personne));

  /** Shows what the phone keeps of these persons' photos. False: it keeps none of them. */
  readonly loadAllPhotosLocally = async (personnes: readonly Personne[]): Promise<boolean> => {
    const kept = await readPhotos();
    for (const personne of personnes) show(personne, kept[personne.id!]);
    return !personnes.length || personnes.some(({ id }) => kept[id!]);
  };

  /** Loads these persons' photos anew; a phone keeps them. False: some have not come. */
  readonly saveAllPhotosLocally = async (personnes: readonly Personne[]): Promise<boolean> => {
    const loaded = await this.download(personnes);
    await keepPhotos(loaded);
    return Object.keys(loaded).length === personnes.length;
  };
  readonly savePhotoLocally = (personne: Personne): Promise<boolean> => this.saveAllPhotosLocally([personne]);

  private begin(known: () => Promise<Photos>, onGroup = () => {}): Promise<boolean> {
    return (this.loading ??= this.load(known, onGroup));
  }

  private async load(known: () => Promise<Photos>, onGroup: () => void): Promise<boolean> {
    this.common.broadcast(events.loadingPhotoStarted);
    try {
      const kept = await known();
      const personnes = this.personnes.getAllLocalSync();
      for (const personne of personnes) show(personne, kept[personne.id!]);
      // Without a connection, what the phone keeps is all there is.
      if (!untracked(this.database.isOnline)) return false;
      const missing = personnes.filter(({ id }) => !kept[id!]);
      const loaded = await this.download(missing, onGroup);
      await keepPhotos({ ...leftBehind(kept, personnes), ...loaded });
      return Object.keys(loaded).length === missing.length;
    } finally {
      this.loading = undefined;
      this.common.broadcast(events.loadingPhotoCompleted);
    }
  }

  /** Few requests at a time: those of the screens come first. Persons of a lost request are missing in the result. */
  private async download(personnes: readonly Personne[], onGroup = () => {}): Promise<Photos> {
    const photos: Record<string, string | null> = {};
    const groups = Array.from({ length: Math.ceil(personnes.length / groupSize) }, (_, i) =>
      personnes.slice(i * groupSize, (i + 1) * groupSize),
    );
    const next = async (): Promise<void> => {
      const group = groups.shift();
      if (!group) return;
      const answer = await this.ask(group).catch((error: unknown) => console.error(error));
      const found = new Map(answer?.map(({ personne_id, photo }) => [personne_id, photo]));
      for (const personne of answer ? group : [])
        show(personne, (photos[personne.id!] = found.get(personne.id!) ?? null));
      onGroup();
      return next();
    };
    await Promise.all([next(), next()]);
    return photos;
  }

  private async ask(personnes: readonly Personne[]): Promise<readonly StoredPhoto[]> {
    const { data } = await this.networkManager.http<readonly StoredPhoto[]>({
      url: `${config.getApiUrl}Document/getPhotos`,
      params: { personneIds: personnes.map(({ id }) => id).join(','), key: this.security.getModule() },
      timeout: 60_000,
      noRetryDialog: true,
      isUnseen: true,
      timeBeforelongLoadingMessage: -1,
    });
    return data;
  }
}

/**
 * The photos of people who have left the house, to be deleted. Until they outnumber the others they stay: they may belong
 * to another profile of this phone.
 */
function leftBehind(kept: Photos, personnes: readonly Personne[]): Photos {
  const known = new Set(personnes.map(({ id }) => id));
  const others = Object.keys(kept).filter((id) => !known.has(id));
  return others.length > personnes.length ? Object.fromEntries(others.map((id) => [id, null])) : {};
}

function show(personne: Personne, file: string | null | undefined): void {
  if (file) personne.documentPhoto = { file, photo: `data:image/PNG;base64,${file}` };
}
