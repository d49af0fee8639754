import type { Entity } from '#domain/entities/index';
import { timeNow } from '#kit/timing/clock';
import { AbstractRepository } from './abstract.ts';
import type { Projected } from './query.ts';

type Appel = Entity<'appel_remplacement'>;
type Remarque = Entity<'liste_rappel_detail'>;
type Issue = Pick<Appel, 'statut' | 'date'>;

/** Outcome of a call that offers a replacement. */
const appelStatut = { Accepte: 0, Refus: 1, NonRejoint: 2 } as const;

/** An employee who may be called for a schedule, with what is known of her. */
export interface Candidat extends Pick<
  Entity<'liste_rappel'>,
  'id' | 'personne_id' | 'cumul_heure' | 'qualifie' | 'anciennete'
> {
  readonly personne_nomcomplet: string | null;
  readonly details?: readonly Pick<Remarque, 'id' | 'description' | 'remplacement_possible'>[];
  /** One of the remarks allows the replacement. */
  readonly remplacement_possible: boolean;
  /** The newest call about this schedule, */
  readonly appel?: Issue;
  /** and about another one of the same days. */
  readonly appel_today?: Issue;
}

/** Employees that the server proposes for widening the list. */
interface Inclus {
  readonly non_dispo?: boolean;
  readonly travaille_deja?: boolean;
  readonly contrainte_horaire?: boolean;
  readonly autre_installation?: boolean;
  readonly heure_semaine_max?: boolean;
}

/** Who can take a shift that nobody has, and the calls made for it. */
export class ListeRappelRepository {
  readonly base = new AbstractRepository('liste_rappel');
  private readonly remarques = new AbstractRepository('liste_rappel_detail');
  private readonly statuts = new AbstractRepository('statut_emploi', { order: 'ordre_liste_rappel' });
  private readonly raisons = new AbstractRepository('appel_raison', { order: 'description' });
  private readonly appels = new AbstractRepository('appel_remplacement', { order: 'date desc' });

  readonly appelStatut = appelStatut;

  /**
   * The employees to call for a schedule, but for those who refused it or did not answer when these are left out.
   * Calls come from the cache: load those of the same days before.
   */
  async getAll({
    forceRemote,
    horaireId,
    statut,
    start,
    end,
    parameters,
    excludeNonRejoint = false,
    excludeRefus = false,
  }: {
    readonly forceRemote?: boolean;
    readonly horaireId: number;
    /** Of one employment status only. */
    readonly statut?: Pick<Entity<'statut_emploi'>, 'id'> | null;
    readonly start: Date;
    /** Not included. */
    readonly end: Date;
    readonly parameters?: Inclus;
    readonly excludeNonRejoint?: boolean;
    readonly excludeRefus?: boolean;
  }): Promise<Candidat[]> {
    if (forceRemote) this.remarques.clearCached();
    await this.base.getAll({
      forceRemote,
      parameters: { horaireId, ...parameters },
      expands: 'liste_rappel_detail',
    });
    const remarques = Map.groupBy(this.remarques.getAllLocalSync(), (remarque) => remarque.liste_rappel_id);
    const appels = Map.groupBy(this.appelsOf(start, end), ({ personne_id }) => personne_id);
    return this.base
      .getAllLocalSync({ predicate: statut ? { statut_emploi_id: statut.id } : undefined })
      .map((row) => candidatOf(row, remarques.get(row.id), appels.get(row.personne_id), horaireId))
      .filter(
        ({ appel }) =>
          !(excludeNonRejoint && appel?.statut === appelStatut.NonRejoint) &&
          !(excludeRefus && appel?.statut === appelStatut.Refus),
      );
  }

  /** The employment statuses that take part, in the order of the calls. */
  async getAllStatut(forceRemote = false): Promise<Entity<'statut_emploi'>[]> {
    const predicate = { ordre_liste_rappel: { ne: null } };
    await this.statuts.getAll({ forceRemote, predicate });
    return this.statuts.getAllLocalSync({ predicate });
  }

  /** What can be noted as the reason of a call. */
  async getAllAppelRaison(forceRemote = false): Promise<Entity<'appel_raison'>[]> {
    await this.raisons.getAll({ forceRemote });
    return this.raisons.getAllLocalSync();
  }

  /** The calls for schedules of some days, the last one not included; newest first. */
  async getAllAppelRemplacement(start: Date, end: Date, forceRemote = false): Promise<Appel[]> {
    await this.appels.getAll({ forceRemote, predicate: between(start, end) });
    return this.appelsOf(start, end);
  }

  /** The cached calls to an employee, as a flat list to show. */
  getAppelRemplacementPartialSync(personne_id: string, start: Date, end: Date): Projected[] {
    return this.appels.getPartialLocal({
      predicate: { personne_id, ...between(start, end) },
      select:
        'id,date,date_remplacement,horaire_id,personne1.nomcomplet,statut,appel_raison.description,note,appel_raison_id',
    });
  }

  /** The same as records, newest first. */
  getAppelsSync(personne_id: string, start: Date, end: Date): Appel[] {
    return this.appelsOf(start, end).filter((appel) => appel.personne_id === personne_id);
  }

  /** Notes a call made now; the next save sends it. */
  addAppelRemplacement({
    statut,
    personne,
    horaire,
    appel_raison_id = null,
    note = null,
  }: {
    readonly statut: (typeof appelStatut)[keyof typeof appelStatut];
    readonly personne: Pick<Entity<'personne'>, 'id'>;
    readonly horaire: Pick<Entity<'horaire'>, 'id' | 'start_time' | 'debut' | 'fin' | 'personne_id'>;
    readonly appel_raison_id?: number | null;
    readonly note?: string | null;
  }): Appel {
    return this.appels.create({
      statut,
      personne_id: personne.id,
      horaire_id: horaire.id,
      date: new Date(timeNow()),
      date_remplacement: horaire.start_time,
      debut_remplacement: horaire.debut,
      fin_remplacement: horaire.fin,
      personne_rempl_id: horaire.personne_id,
      appel_raison_id,
      note,
    });
  }

  private readonly appelsOf = (start: Date, end: Date) =>
    this.appels.getAllLocalSync({ predicate: between(start, end) });
}

const between = (start: Date, end: Date) => ({ date_remplacement: { ge: start, lt: end } });

/** `appels`: newest first. */
function candidatOf(
  { id, personne_id, personne, cumul_heure, qualifie, anciennete }: Entity<'liste_rappel'>,
  remarques: readonly Remarque[] | undefined,
  appels: readonly Appel[] = [],
  horaireId: number,
): Candidat {
  const appel = appels.find(({ horaire_id }) => horaire_id === horaireId);
  const other = appels.find(({ horaire_id }) => horaire_id !== horaireId);
  return {
    id,
    personne_id,
    personne_nomcomplet: personne?.nomcomplet ?? null,
    cumul_heure,
    qualifie,
    anciennete,
    remplacement_possible: !!remarques?.some(({ remplacement_possible }) => remplacement_possible),
    ...(remarques && {
      details: remarques.map((remarque) => ({
        id: remarque.id,
        description: remarque.description,
        remplacement_possible: remarque.remplacement_possible,
      })),
    }),
    ...(appel && { appel: issueOf(appel) }),
    ...(other && { appel_today: issueOf(other) }),
  };
}

const issueOf = ({ statut, date }: Appel): Issue => ({ statut, date });
