import { AbstractRepository } from './abstract.ts';

/** The client's own record, with the settings that hold for everyone. */
export class BureauCoordRepository {
  readonly base = new AbstractRepository('bureau_coord', { order: 'nom' });
  readonly getBureauCoords = this.base.getAll.bind(this.base);
}
