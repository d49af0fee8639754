import { writeDate } from '#kit/fields/write';
import { AbstractRepository } from './abstract.ts';

/** Holidays of the client. */
export class FerieRepository {
  readonly base = new AbstractRepository('ferie', { order: 'date_ferie desc' });

  /** The cached days on which the house is closed, as `YYYY-MM-DD`, each with its reason. */
  getByDaySync(): ReadonlyMap<string, string> {
    const closed = this.base.getAllLocalSync();
    return new Map(
      closed.flatMap(({ date_ferie, description }) =>
        date_ferie ? [[writeDate(date_ferie), description ?? '']] : [],
      ),
    );
  }
}
