import { inject, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { Database } from '../database.ts';
import { NetworkManager } from '../networkManager.ts';
import { AbstractRepository } from '../repositories/abstract.ts';
import { Security } from '../security.ts';
import { keepPhotos, readPhotos } from './keptPhotos.ts';

type Personne = Entity<'personne'>;

interface StoredPhoto {
  readonly personne_id: string;
  /** Base 64. */
  readonly photo: string;
}

const groupSize = 15;
const { events } = config;

/** Gives every person a photo. No screen waits for it: initials stand in until a photo comes. */
export class PersonPhotos {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly personnes = new AbstractRepository('personne');
  private loading?: Promise<void>;

  /** A phone shows what it keeps and asks for the others only. */
  readonly loadAllPhotos = (onGroup = () => {}): Promise<void> => (this.loading ??= this.load(onGroup));

  /** Loads every photo anew, also those that a phone keeps. */
  readonly saveAllPhotos = async (): Promise<void> => {
    await this.loading;
    // Without a connection, what the phone keeps is all there is.
    if (!untracked(this.database.isOnline)) return;
    await keepPhotos({});
    const steps = Math.ceil(this.personnes.getAllLocalSync().length / groupSize);
    this.common.broadcast(events.refreshStart, { steps, title: 'Téléchargement des photos' });
    await this.loadAllPhotos(() => this.common.broadcast(events.progressStep));
    this.common.broadcast(events.refreshEnd);
  };

  /** After a person's photo was changed: the next start asks for the one that was saved. */
  async forget(personneId: string): Promise<void> {
    const { [personneId]: old, ...others } = await readPhotos();
    if (old) await keepPhotos(others);
  }

  private async load(onGroup: () => void): Promise<void> {
    this.common.broadcast(events.loadingPhotoStarted);
    try {
      const kept = await readPhotos();
      const personnes = this.personnes.getAllLocalSync();
      for (const personne of personnes) show(personne, kept[personne.id!]);
      if (!untracked(this.database.isOnline)) return;
      const loaded = await this.download(
        personnes.filter(({ id }) => !kept[id!]),
        onGroup,
      );
      if (Object.keys(loaded).length) await keepPhotos({ ...kept, ...loaded });
    } finally {
      this.loading = undefined;
      this.common.broadcast(events.loadingPhotoCompleted);
    }
  }

  /** Few requests at a time: those of the screens come first. */
  private async download(personnes: readonly Personne[], onGroup: () => void) {
    const photos: Record<string, string> = {};
    const groups = Array.from({ length: Math.ceil(personnes.length / groupSize) }, (_, i) =>
      personnes.slice(i * groupSize, (i + 1) * groupSize),
    );
    const next = async (): Promise<void> => {
      const group = groups.shift();
      if (!group) return;
      const answer = await this.ask(group).catch((error: unknown) => console.error(error));
      for (const { personne_id, photo } of answer ?? []) photos[personne_id] = photo;
      for (const personne of group) show(personne, photos[personne.id!]);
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
      timeBeforelongLoadingMessage: -1,
    });
    return data;
  }
}

function show(personne: Personne, file: string | undefined): void {
  if (file) personne.documentPhoto = { file, photo: `data:image/PNG;base64,${file}` };
}
