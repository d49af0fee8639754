import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { estIci } from '#domain/rules/arriveeDepart';
import type { Etat, Personne } from './etat.ts';

type Enfant = -1;
type Employe = 2;
export type PersonneType = Enfant | Employe;

/** A card of the screen: a group and the persons who are in it now. */
export interface Groupe {
  /** None for the children without a group. */
  readonly id: string | null;
  readonly nom: string;
  readonly personne_type_id: PersonneType;
  readonly personnes: readonly Personne[];
  /** One of its children is in another group today. */
  readonly hasSkipped: boolean;
}

export interface Lieu {
  readonly installationId: number | null;
  readonly instSrc: 'dossier' | 'puce';
  readonly puces: ReadonlyMap<number | null, Entity<'puce'>>;
}

/** Whether the person belongs to the installation; the day's record knows better than the file. */
export function filtrerPersonneInstallation(
  personne: Personne,
  presence: Entity<'presence_histo'> | null | undefined,
  { installationId, instSrc, puces }: Lieu,
): boolean {
  const isHere = (id: number | null | undefined) => !!id && id === installationId;
  const puce = puces.get(personne.puce_id);
  if (personne.personne_type_id === typePersonne.enfant) {
    const record = instSrc === 'puce' ? presence?.installation_puce_id : presence?.installation_id;
    if (record) return isHere(record);
    return isHere(instSrc === 'puce' && puce ? puce.installation_id : personne.installation_id);
  }
  return (
    isHere(puce?.installation_id) ||
    personne.educatrice_puce.some((link) => isHere(link.puce?.installation_id)) ||
    isHere(personne.installation_id) ||
    personne.educatrice_installation.some((link) => isHere(link.installation_id))
  );
}

/** From the day of hiring or admission to the end of the last day. */
export const isPersonneActive = (personne: Personne, now: Date): boolean => estIci(personne, now);

/** Puts every person into the group where she is now. Who is here today counts, even without a group. */
export function placerPersonnes({
  groupes,
  enfants,
  employes,
  placeOf,
  isExpected,
}: {
  readonly groupes: readonly Pick<Entity<'milieu_familial'>, 'id' | 'nom'>[];
  readonly enfants: readonly Personne[];
  readonly employes: readonly Personne[];
  readonly placeOf: (enfant: Personne) => string | null;
  readonly isExpected: (enfant: Personne) => boolean;
}): Groupe[] {
  const places = new Map(enfants.map((enfant) => [enfant, placeOf(enfant)]));
  const lieuOf = (enfant: Personne) => places.get(enfant) ?? null;
  const placed = Map.groupBy(enfants, lieuOf);
  const moved = enfants.filter((enfant) => lieuOf(enfant) !== enfant.mf_id);
  const skipped = new Set(moved.map(({ mf_id }) => mf_id));
  const known = new Set(groupes.map(({ id }) => id));
  const sansGroupe = enfants.filter((enfant) => !known.has(lieuOf(enfant)) && isExpected(enfant));
  const enfant = { personne_type_id: typePersonne.enfant, hasSkipped: false } as const;
  return [
    ...groupes.map(({ id, nom }) => ({
      id,
      ...enfant,
      nom: nom ?? '',
      personnes: placed.get(id) ?? [],
      hasSkipped: skipped.has(id),
    })),
    ...(sansGroupe.length ? [{ ...enfant, id: null, nom: 'Sans groupe', personnes: sansGroupe }] : []),
    {
      id: 'Emp',
      nom: 'Employé',
      personne_type_id: typePersonne.employe,
      personnes: employes,
      hasSkipped: false,
    },
  ];
}

const collator = new Intl.Collator('fr', { sensitivity: 'base' });

/** By name; `absentALaFin` puts those who are there before those who are not. */
export function sortPersonnes(
  personnes: readonly Personne[],
  {
    etat,
    nomPrenomFirst,
    absentALaFin,
  }: {
    readonly etat: (personne: Personne) => Etat;
    readonly nomPrenomFirst: 'nom' | 'prenom';
    readonly absentALaFin: boolean;
  },
): Personne[] {
  const key = (personne: Personne) => ({
    personne,
    rank: absentALaFin ? rankOf(etat(personne)) : 0,
    name:
      nomPrenomFirst === 'nom'
        ? `${personne.nom ?? ''} ${personne.prenom ?? ''}`
        : `${personne.prenom ?? ''} ${personne.nom ?? ''}`,
  });
  return personnes
    .map(key)
    .sort((a, b) => a.rank - b.rank || collator.compare(a.name, b.name))
    .map(({ personne }) => personne);
}

function rankOf({ present, absent, attente, sansHoraire, isPresenceConfirmer }: Etat): number {
  if (present || isPresenceConfirmer) return 0;
  if (attente) return 1;
  if (absent) return 2;
  return sansHoraire ? 3 : 1;
}

export interface Totaux {
  readonly total: number;
  readonly totalPresent: number;
  readonly totalAbsent: number;
  readonly totalAttente: number;
}

/** Who has left, and children whom nobody expects, count nowhere. */
export function calculTotaux(personnes: readonly Personne[], etat: (personne: Personne) => Etat): Totaux {
  let [totalPresent, totalAbsent, totalAttente] = [0, 0, 0];
  for (const personne of personnes) {
    const { present, absent, attente, visible, sansHoraire, isPresenceConfirmer } = etat(personne);
    const isAwaited =
      attente && visible && (!sansHoraire || personne.personne_type_id === typePersonne.employe);
    if (present) totalPresent++;
    else if (isAwaited || isPresenceConfirmer) totalAttente++;
    else if (absent) totalAbsent++;
  }
  return { total: totalPresent + totalAbsent + totalAttente, totalPresent, totalAbsent, totalAttente };
}
