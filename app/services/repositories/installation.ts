import { AbstractRepository } from './abstract.ts';

/** The client's sites. */
export class InstallationRepository {
  readonly base = new AbstractRepository('installation', { order: 'nom' });
}
