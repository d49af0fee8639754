import type { Entity } from '#domain/entities/index';
import { houseTime } from '#kit/timing/house';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

/** Services and periods of the day. */
export class ServiceRepository {
  readonly base = new AbstractRepository('service', { order: 'description' });

  /** The time of a day, on one day for all: so the hours of two days can be compared. */
  keepOnlyTime(time: Date): Date {
    return new Date(1970, 0, 1, time.getHours(), time.getMinutes(), time.getSeconds());
  }

  /** What the clocks of the house show, as `keepOnlyTime` gives it. */
  timeNow(): Date {
    return this.keepOnlyTime(houseTime());
  }

  /** `all`: also those that are no longer offered. The cache has them all from the start, and leaves none out. */
  getAll({ all = false, ...query }: RemoteQuery<'service'> & { readonly all?: boolean } = {}): Promise<
    Entity<'service'>[]
  > {
    return this.base.getAll({
      ...query,
      parameters: { ...query.parameters, all: all || !query.forceRemote },
    });
  }
}
