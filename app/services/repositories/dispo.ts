import type { Entity } from '#domain/entities/index';
import { type Disponibilite, disponibilite } from '#domain/rules/dispos';
import { AbstractRepository } from './abstract.ts';
import type { RemoteQuery } from './query.ts';

type Dispo = Entity<'dispo'>;
type Installation = Entity<'educatrice_installation'>;

/** Without both ends of the period, the exceptions and long absences of everybody and all times. */
interface Periode {
  readonly forceRemote?: boolean;
  readonly start?: Date | null;
  readonly end?: Date | null;
  readonly personneId?: string | null;
}

/** When and where employees can work: their week, exceptions of single days, long absences, places and seniority. */
export class DispoRepository {
  readonly base = new AbstractRepository('dispo');
  private readonly longTerme = new AbstractRepository('dispo_long_terme');
  private readonly educatrices = new AbstractRepository('educatrice');
  private readonly anciennetes = new AbstractRepository('educatrice_anciennete');
  private readonly installations = new AbstractRepository('educatrice_installation');

  /** Everything that a schedule of the period needs. */
  getAllDispos(periode: Periode) {
    const { forceRemote, personneId } = periode;
    return Promise.all([
      this.getAllEducatrice(personneId, forceRemote),
      this.getAllEducatriceAnciennete(personneId, forceRemote),
      this.getAllEducatriceInstallationFromPersonne(personneId, forceRemote),
      ...this.exceptions(periode),
    ]);
  }

  /** The exceptions and the long absences of a period. */
  getAllDispoExceptionLt(periode: Periode) {
    return Promise.all(this.exceptions(periode));
  }

  getAllEducatrice(personneId?: string | null, forceRemote = false): Promise<Entity<'educatrice'>[]> {
    return personneId
      ? this.educatrices.getAllByFilter({ forceRemote, ...hers(personneId) })
      : this.educatrices.getAll({ forceRemote });
  }

  getAllEducatriceAnciennete(
    personneId?: string | null,
    forceRemote = false,
  ): Promise<Entity<'educatrice_anciennete'>[]> {
    return personneId
      ? this.anciennetes.getAllByFilter({ forceRemote, ...hers(personneId) })
      : this.anciennetes.getAll({ forceRemote });
  }

  getAllEducatriceInstallation(query?: RemoteQuery<'educatrice_installation'>): Promise<Installation[]> {
    return this.installations.getAll(query);
  }

  getAllEducatriceInstallationFromPersonne(
    personneId?: string | null,
    forceRemote = false,
  ): Promise<Installation[]> {
    return personneId
      ? this.installations.getAllByFilter({ forceRemote, ...hers(personneId) })
      : this.installations.getAll({ forceRemote });
  }

  /** Whether and when an employee can work on a date, as far as the cache knows. */
  getAllDispoSync(personneId: string, date: Date): Disponibilite<Dispo> {
    const predicate = { personne_id: personneId };
    return disponibilite(
      {
        semaine: this.getEducatriceByIdSync(personneId),
        exceptions: this.base.getAllLocalSync({ predicate }),
        longTerme: this.longTerme.getAllLocalSync({ predicate }),
      },
      date,
    );
  }

  /** The same for a whole schedule: the cache is read once, and each answer is quick. */
  getAllDisposSync(): (personneId: string, date: Date) => Disponibilite<Dispo> {
    const semaines = new Map(this.educatrices.getAllLocalSync().map((row) => [row.personne_id, row]));
    const exceptions = Map.groupBy(this.base.getAllLocalSync(), ({ personne_id }) => personne_id);
    const longTerme = Map.groupBy(this.longTerme.getAllLocalSync(), ({ personne_id }) => personne_id);
    return (personneId, date) =>
      disponibilite(
        {
          semaine: semaines.get(personneId),
          exceptions: exceptions.get(personneId) ?? [],
          longTerme: longTerme.get(personneId) ?? [],
        },
        date,
      );
  }

  getAllEducatriceSync(): Entity<'educatrice'>[] {
    return this.educatrices.getAllLocalSync();
  }

  getAllEducatriceAncienneteSync(): Entity<'educatrice_anciennete'>[] {
    return this.anciennetes.getAllLocalSync();
  }

  getEducatriceByIdSync(personneId: string): Entity<'educatrice'> | null {
    return this.educatrices.getFirstLocal({ predicate: of(personneId) });
  }

  getEducatriceAncienneteSync(personneId?: string | null): Entity<'educatrice_anciennete'> | null {
    return this.anciennetes.getFirstLocal({ predicate: of(personneId) });
  }

  /** The cached links of a person, of a place, or between both. */
  getAllEducatriceInstallationSync(
    personneId?: string | null,
    installationId?: number | null,
  ): Installation[] {
    return this.installations.getAllLocalSync({
      predicate: { ...of(personneId), ...(installationId && { installation_id: installationId }) },
    });
  }

  getLocalEducatriceInstallation(
    personneId: string,
    installationId: number,
    deleted = false,
  ): Installation | null {
    return this.installations.getLocalById([personneId, installationId], deleted);
  }

  /** An exception for one day, given as its midnight: available until `type` says otherwise. */
  create(personne_id: string, start_time: Date): Dispo {
    return this.base.create({ personne_id, start_time, type: 0 });
  }

  /** Has an employee work in an installation; the next save sends it. */
  createEducatriceInstallation(personne_id: string, installation_id: number): Installation {
    return this.installations.createOrRestore({ personne_id, installation_id });
  }

  removeEducatriceInstallation(lien: Installation): void {
    this.installations.remove(lien);
  }

  private exceptions({ forceRemote, start, end, personneId }: Periode) {
    const query =
      start && end ? { predicate: of(personneId), parameters: { debut: start, fin: end } } : undefined;
    return [
      this.base.getAll({ forceRemote, ...query }),
      this.longTerme.getAll({ forceRemote, ...query }),
    ] as const;
  }
}

const of = (personneId: string | null | undefined) => (personneId ? { personne_id: personneId } : undefined);

/** Asked of the server once for each person, so that the rows of one don't stand for those of others. */
const hers = (personneId: string) => ({ filterField: 'personne_id', filterValue: personneId }) as const;
