import { etat } from '#domain/entities/codes';
import type { FilterGroup } from '../../../services/filters/groups.ts';
import type { LoadedChildren } from '../../../services/filters/pageHeaderFilterHelperNew.ts';

type Enfant = LoadedChildren['persons'][number];

/** A file stands in one of these, which its list and its first section name alike. */
export const statutsDossier = [
  { value: etat.actif, text: 'Actif' },
  { value: etat.inactif, text: 'Inactif' },
  { value: etat.archive, text: 'Archivé' },
] as const;

export const libelleStatut = (statut: number | null): string =>
  statutsDossier.find(({ value }) => value === statut)?.text ?? '';

/** The names of a child's groups, in the order of the filter. */
export const nomsGroupes = ({ groups }: Pick<Enfant, 'groups'>, all: readonly FilterGroup[]): string =>
  all
    .filter(({ id }) => groups.includes(id))
    .map(({ nom }) => nom)
    .join(', ');
