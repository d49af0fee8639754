import type { Entity } from '#domain/entities/index';

/** A stretch of an employee's day under one code. */
export interface Ligne {
  readonly description: string;
  readonly installation_id: number | null;
  readonly start_time: Date | null;
  readonly end_time: Date | null;
  /** Can be ended by itself: tasks can, while the day's presence ends with everything else. */
  readonly terminerVisible: boolean;
  /** Comes from the server; the others were begun on this screen. */
  readonly isLoaded: boolean;
}

type Code = Pick<Entity<'horairecode'>, 'description' | 'defaut_presence'>;

export const commencer = (code: Code, installation_id: number | null, start_time: Date): Ligne => ({
  description: code.description ?? '',
  installation_id,
  start_time,
  end_time: null,
  terminerVisible: !code.defaut_presence,
  isLoaded: false,
});

/** A line that has ended stays as it is. */
export const terminer = (ligne: Ligne, end_time: Date): Ligne =>
  ligne.end_time ? ligne : { ...ligne, end_time, terminerVisible: false };

export const ligneOf = ({
  horairecode,
  installation_id,
  start_time,
  end_time,
}: Pick<Entity<'presence_histo'>, 'horairecode' | 'installation_id' | 'start_time' | 'end_time'>): Ligne => ({
  description: horairecode?.description ?? '',
  installation_id,
  start_time,
  end_time,
  terminerVisible: !horairecode?.defaut_presence && !end_time,
  isLoaded: true,
});
