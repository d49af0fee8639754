import { type DataProperty, DataType, type Entity, type EntityError } from 'breeze-client';
import { valueAt } from '#kit/grid/column';

/** By which people know a record, its own name or that of what it is about. */
const names = [
  'nomcomplet',
  'nom',
  'allergie.description',
  'medicament.description',
  'personne_liee.nomcomplet',
  'detail_description',
  'personne.nomcomplet',
  'description',
  'code',
];
export const nameOf = (row: Entity): string =>
  String(names.map((path) => valueAt(row, path)).find((name) => !!name) ?? '');

/** The type and the key of whom a row is about. */
export type Subject = readonly [type: string, id: string | number | null | undefined];
/** Visits and their reports are about the home daycare or installation; their person is who plans or writes them. */
export function subjectOf(row: object): Subject {
  const { personne_id, mf_id, installation_id, rapport_visite_id, rsg_id } = row as Partial<
    Record<
      'personne_id' | 'mf_id' | 'installation_id' | 'rapport_visite_id' | 'rsg_id',
      string | number | null
    >
  >;
  if (!rapport_visite_id && !rsg_id) return ['personne', personne_id];
  return mf_id ? ['milieu_familial', mf_id] : ['installation', installation_id];
}

/** Rows whose name is that of somebody else, or that have none. */
const kinds: Readonly<Record<string, string>> = {
  personne_lien: 'Contact',
  allergie_personne: 'Allergie',
  medicament_personne: 'Médicament',
  contrat: 'Entente de service',
  contrat_detail: "Jours d'une entente de service",
  enfant: "Dossier d'enfant",
  role_personne: 'Rôle',
  demande_employe: 'Demande de congé',
  dispo: 'Disponibilité',
  journal: 'Journal',
  horaire: 'Horaire',
  presence_ft: 'Feuille de temps',
  presence_histo: 'Présence',
};
export const kindOf = (type: string): string | undefined => kinds[type];

/** What somebody else has deleted, when nothing else is wrong with a save. */
export function deletedRows(errors: readonly EntityError[]): readonly Entity[] {
  const rows = errors.flatMap(({ entity, errorName }) => (entity && errorName === 'deleted' ? entity : []));
  return rows.length === errors.length ? rows : [];
}

/** The rows, with the new ones that belong to them. */
export function withNewParts(rows: readonly Entity[], among: Iterable<Entity>): ReadonlySet<Entity> {
  const all = new Set(rows);
  for (const row of among) {
    const owners = row.entityType.navigationProperties
      .filter(({ foreignKeyNames }) => foreignKeyNames?.length)
      .map(({ name }) => row.getProperty!(name) as Entity);
    if (row.entityAspect.entityState.isAdded() && owners.some((owner) => all.has(owner))) all.add(row);
  }
  return all;
}

/** Keys of other rows are texts too. */
const isWritten = ({ dataType, relatedNavigationProperty }: DataProperty): boolean =>
  dataType === DataType.String && !relatedNavigationProperty;

/** Names what is gone, with the texts that were written there: nobody else has them. */
export function tellDeleted(rows: Iterable<Entity>): string {
  const lines = [...rows].map((row) => {
    const name = [kindOf(row.entityType.shortName), nameOf(row)].filter(Boolean).join(' : ');
    const texts = Object.keys(row.entityAspect.originalValues)
      .filter((field) => isWritten(row.entityType.getDataProperty(field)))
      .flatMap((field) => row.getProperty!(field) || []);
    return `${name || 'Un enregistrement'}${texts.length ? ` (vous aviez écrit : ${texts.join(', ')})` : ''}`;
  });
  return `Supprimé entre-temps par quelqu'un d'autre :
${[...new Set(lines)].join('\n')}

Vos autres modifications sont enregistrées.`;
}
