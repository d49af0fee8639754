import type { Entity, TypeName } from '#domain/entities/index';
import type { GridColumn, GridSort } from '#kit/grid/column';

/** The lists that administrators keep, as the address names them. */
export type Genre =
  'groupe' | 'allergie' | 'groupe_age' | 'medicament' | 'service' | 'ferie' | 'installation' | 'alerte';

type TypeListe = Extract<
  TypeName,
  | 'milieu_familial'
  | 'allergie'
  | 'groupe_age'
  | 'medicament'
  | 'service'
  | 'ferie'
  | 'installation'
  | 'rappel_bc'
>;
/** Fields are read and written by their names. */
export type Ligne = Entity<TypeListe> & { statut?: number | null };

/** One field of a row's dialog. */
export interface Champ {
  readonly name: string;
  readonly kind: 'text' | 'whole' | 'date' | 'time' | 'phone' | 'check';
  /** Stays open while the accounting software keeps the list. */
  readonly own?: boolean;
  readonly rows?: number;
  readonly max?: number;
  readonly required?: boolean;
  readonly placeholder?: string;
}

export interface Liste {
  readonly title: string;
  readonly type: TypeListe;
  readonly sort: GridSort;
  readonly columns: readonly GridColumn<Ligne>[];
  /** None where the dialog has a form of its own. */
  readonly champs: readonly Champ[];
  /** What its fields don't say by themselves. */
  readonly aide?: string;
  /** Rows are archived, and come back. */
  readonly isArchived?: boolean;
  /** The accounting software may keep it. */
  readonly isSynchronised?: boolean;
  readonly desktopView?: string;
}

const nom: Champ = { name: 'nom', kind: 'text', required: true };
export const note: Champ = { name: 'note', kind: 'text', rows: 4, own: true };
const description: Champ = { name: 'description', kind: 'text', required: true };
const byDescription = { field: 'description' };
const colonneDescription = { field: 'description', title: 'Description' };
const colonnesNom = [
  { field: 'nom', title: 'Nom' },
  { field: 'note', title: 'Note' },
];

const listes = {
  groupe: {
    title: 'Groupes',
    type: 'milieu_familial',
    sort: { field: 'nom' },
    columns: colonnesNom,
    champs: [nom, note],
    isArchived: true,
    isSynchronised: true,
    desktopView: 'GroupeView',
  },
  allergie: {
    title: 'Allergies',
    type: 'allergie',
    sort: byDescription,
    columns: [colonneDescription],
    champs: [description],
    desktopView: 'AllergieView',
  },
  groupe_age: {
    title: "Groupes d'âge",
    type: 'groupe_age',
    sort: { field: 'age_min' },
    columns: [
      colonneDescription,
      { field: 'ratio', title: 'Ratio', width: 120 },
      { field: 'age_min', title: 'Âge minimum', width: 160 },
      { field: 'age_max', title: 'Âge maximum', width: 160 },
    ],
    champs: [
      description,
      { name: 'ratio', kind: 'whole', max: 999, required: true },
      { name: 'age_min', kind: 'whole', max: 999, required: true, placeholder: 'En mois' },
      { name: 'age_max', kind: 'whole', max: 999, required: true, placeholder: 'En mois' },
    ],
    desktopView: 'GroupeAgeView',
  },
  medicament: {
    title: 'Médicaments',
    type: 'medicament',
    sort: byDescription,
    columns: [colonneDescription],
    champs: [description],
  },
  service: {
    title: 'Services',
    type: 'service',
    sort: byDescription,
    columns: [colonneDescription],
    champs: [description],
    isSynchronised: true,
    desktopView: 'ServiceView',
  },
  ferie: {
    title: 'Fériés et jours de fermeture',
    type: 'ferie',
    sort: { field: 'date_ferie', desc: true },
    columns: [{ field: 'date_ferie', title: 'Date', kind: 'date', width: 160 }, colonneDescription],
    champs: [{ name: 'date_ferie', kind: 'date', required: true }, description],
    isSynchronised: true,
  },
  installation: {
    title: 'Installations',
    type: 'installation',
    sort: { field: 'nom' },
    columns: colonnesNom,
    champs: [],
    isArchived: true,
    isSynchronised: true,
    desktopView: 'InstallationView',
  },
  alerte: {
    title: 'Alertes',
    type: 'rappel_bc',
    sort: { field: 'rappel.description' },
    columns: [
      { field: 'rappel.description', title: 'Description' },
      {
        field: 'send_type',
        title: 'Type',
        value: (row) => ['Courriel', 'SMS'][(row as Entity<'rappel_bc'>).send_type ?? -1] ?? '',
        width: 160,
      },
    ],
    champs: [],
  },
} as const satisfies Record<Genre, Liste>;

const horairesService = [
  { field: 'heure_debut', title: 'Début', kind: 'time', width: 120 },
  { field: 'heure_fin', title: 'Fin', kind: 'time', width: 120 },
  { field: 'depart_auto', title: 'Départ automatique', kind: 'boolean', width: 190 },
] as const;

/** The school service keeps its holidays itself, and its services have hours. */
export function listeDe(genre: Genre, isSchool: boolean): Liste {
  const liste: Liste = listes[genre];
  if (isSchool && genre === 'ferie') return { ...liste, isSynchronised: false };
  if (!isSchool || genre !== 'service') return liste;
  return {
    ...liste,
    columns: [...liste.columns, ...horairesService],
    champs: [
      ...liste.champs,
      { name: 'heure_debut', kind: 'time', own: true },
      { name: 'heure_fin', kind: 'time', own: true },
      { name: 'depart_auto', kind: 'check', own: true },
    ],
    aide: 'Laissez les heures vides pour une journée spéciale, comme une journée pédagogique : avec des heures, elle prendrait la place des périodes de tous les jours.',
  };
}

export const isGenre = (name: string | undefined): name is Genre => !!name && Object.hasOwn(listes, name);
