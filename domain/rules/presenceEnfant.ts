import { codeJour, statutPresence } from '../entities/codes.ts';

interface Personne {
  readonly personne_type_id: number | null;
  readonly mf_id: string | null;
}
interface DayRecord {
  readonly personne_id: string | null;
  readonly service_id: number | null;
  readonly statut: number | null;
  readonly horairecode_id?: number | null;
  readonly personne: Personne | null;
}
interface Entente {
  readonly personne_id: string | null;
  readonly mf_id: string | null;
  readonly service_id: number | null;
  readonly personne: Personne | null;
}

export interface GroupePresence<G, P, E> {
  readonly groupe: G;
  readonly presences: readonly P[];
  readonly absences: readonly P[];
  /** Agreements of children who are expected and have no record yet. */
  readonly attentes: readonly E[];
}

/**
 * Who of each group is there, who is away and who is still expected. Records count in the group of the person's own
 * file, agreements in the group that they name. Who has no group, or a closed one, stands in the group whose id is null,
 * where there is one. Only persons of the given types are there or away.
 */
export function presenceEnfant<
  G extends { readonly id: string | null },
  P extends DayRecord,
  E extends Entente,
>({
  groupes,
  types,
  ententes,
  presences,
}: {
  readonly groupes: readonly G[];
  readonly types: readonly number[];
  readonly ententes: readonly E[];
  readonly presences: readonly P[];
}): GroupePresence<G, P, E>[] {
  const ids = new Set(groupes.map(({ id }) => id));
  const known = (...found: readonly (string | null | undefined)[]) =>
    found.find((id) => id && ids.has(id)) ?? null;
  // Whom her parents have confirmed is still on her way.
  const isConfirmed = ({ statut, horairecode_id }: P) =>
    statut === statutPresence.codeJour && horairecode_id === codeJour.confirme;
  const records = Map.groupBy(
    presences.filter(
      (presence) =>
        presence.personne &&
        types.includes(presence.personne.personne_type_id ?? NaN) &&
        !isConfirmed(presence),
    ),
    ({ personne }) => known(personne!.mf_id),
  );
  const expected = Map.groupBy(
    ententes.filter(({ personne }) => personne),
    ({ mf_id, personne }) => known(mf_id, personne!.mf_id),
  );
  return groupes.map((groupe) => {
    const ofGroup = records.get(groupe.id) ?? [];
    const recorded = Map.groupBy(ofGroup, ({ personne_id }) => personne_id);
    return {
      groupe,
      presences: ofGroup.filter(({ statut }) => statut !== statutPresence.codeJour),
      absences: ofGroup.filter(({ statut }) => statut === statutPresence.codeJour),
      attentes: (expected.get(groupe.id) ?? []).filter(
        (entente) =>
          !recorded
            .get(entente.personne_id)
            ?.some(({ service_id }) => !service_id || service_id === entente.service_id),
      ),
    };
  });
}
