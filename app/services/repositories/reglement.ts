import type { Entity } from '#domain/entities/index';
import { AbstractRepository } from './abstract.ts';
import type { LocalQuery } from './query.ts';

type Article = Entity<'reglement_detail'>;

/** The articles of the regulations, which visitors look up; each stands in a section of a chapter. */
export class ReglementRepository {
  readonly base = new AbstractRepository('reglement_detail');
  private readonly reglements = new AbstractRepository('reglement');
  private readonly chapitres = new AbstractRepository('reglement_chapitre');
  private readonly sections = new AbstractRepository('reglement_section');

  /** The articles, with all that stands above them. */
  async getAll({ forceRemote }: { readonly forceRemote?: boolean } = {}): Promise<Article[]> {
    const [articles] = await Promise.all([
      this.base.getAll({ forceRemote }),
      this.sections.getAll({ forceRemote }),
      this.chapitres.getAll({ forceRemote }),
      this.reglements.getAll({ forceRemote }),
    ]);
    return articles;
  }

  getAllReglementLocal(query?: LocalQuery<'reglement'>): Entity<'reglement'>[] {
    return this.reglements.getAllLocalSync(query);
  }
}
