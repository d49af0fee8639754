import type { Entity, TypeName } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery, RemoteQuery } from './query.ts';

/** Loads the rows of one log. */
const log = <N extends TypeName>(type: N) => {
  const repository = new AbstractRepository(type);
  return (query?: RemoteQuery<N>): Promise<Entity<N>[]> => repository.getAll(query);
};

/** What was sent to the provincial file transfer, and how it ended. */
export class CsgLogRepository {
  /** The codes that it answers. */
  readonly base = new AbstractRepository('csg_log_code');
  readonly getAllCsgLog = this.base.getAll.bind(this.base);
  private readonly details = new AbstractRepository('csg_log_code_detail');

  readonly getAllCsgLogPresence = log('csg_log_presence');
  readonly getAllCsgLogEntenteAdd = log('csg_log_entente_add');
  readonly getAllCsgLogEntenteUpd = log('csg_log_entente_upd');
  readonly getAllCsgLogEntenteDel = log('csg_log_entente_del');
  readonly getAllCsgLogParentenfantAdd = log('csg_log_parentenfant_add');
  readonly getAllCsgLogParentenfantUpd = log('csg_log_parentenfant_upd');

  /** The codes reported for each transfer. */
  getAllCsgLogDetail(query?: RemoteQuery<'csg_log_code_detail'>): Promise<Entity<'csg_log_code_detail'>[]> {
    return this.details.getAll(query);
  }

  getAllCsgLogDetailSync(query?: LocalQuery<'csg_log_code_detail'>): Entity<'csg_log_code_detail'>[] {
    return this.details.getAllLocalSync(query);
  }
}
