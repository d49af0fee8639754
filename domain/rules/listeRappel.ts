import type { Moment } from './cycle.ts';

/** Outcome of a call that offers a replacement. */
export const appelStatut = { Accepte: 0, Refus: 1, NonRejoint: 2 } as const;

interface Candidat {
  readonly id: number | null;
  readonly personne_id: string | null;
}
export interface Remarque {
  readonly id: number | null;
  readonly liste_rappel_id: number | null;
  readonly description: string | null;
  readonly remplacement_possible: boolean | null;
}
export interface Appel {
  readonly personne_id: string | null;
  readonly horaire_id: number | null;
  readonly date: Moment | null;
  readonly statut: number | null;
}
type Issue = Pick<Appel, 'statut' | 'date'>;

export interface Appelable {
  readonly details?: readonly Pick<Remarque, 'id' | 'description' | 'remplacement_possible'>[];
  /** One of the remarks allows the replacement. */
  readonly remplacement_possible: boolean;
  /** The newest call about this schedule, */
  readonly appel?: Issue;
  /** and about another one of the same days. */
  readonly appel_today?: Issue;
}

/** Who may be called for a schedule, with what is known of each; who refused it or did not answer may be left out. */
export function candidats<C extends Candidat>(
  rows: readonly C[],
  {
    remarques,
    appels,
    horaireId,
    excludeNonRejoint,
    excludeRefus,
  }: {
    readonly remarques: readonly Remarque[];
    /** Newest first. */
    readonly appels: readonly Appel[];
    readonly horaireId: number;
    readonly excludeNonRejoint: boolean;
    readonly excludeRefus: boolean;
  },
): (C & Appelable)[] {
  const remarks = Map.groupBy(remarques, ({ liste_rappel_id }) => liste_rappel_id);
  const calls = Map.groupBy(appels, ({ personne_id }) => personne_id);
  const issue = (appel: Appel | undefined) => appel && { statut: appel.statut, date: appel.date };
  return rows
    .map((row) => {
      const details = remarks
        .get(row.id)
        ?.map(({ id, description, remplacement_possible }) => ({ id, description, remplacement_possible }));
      const own = calls.get(row.personne_id) ?? [];
      const appel = issue(own.find(({ horaire_id }) => horaire_id === horaireId));
      const appel_today = issue(own.find(({ horaire_id }) => horaire_id !== horaireId));
      return {
        ...row,
        remplacement_possible: !!details?.some(({ remplacement_possible: possible }) => possible),
        ...(details && { details }),
        ...(appel && { appel }),
        ...(appel_today && { appel_today }),
      };
    })
    .filter(
      ({ appel }) =>
        !(excludeNonRejoint && appel?.statut === appelStatut.NonRejoint) &&
        !(excludeRefus && appel?.statut === appelStatut.Refus),
    );
}
