import type { StoredOf } from '#domain/entities/index';
import type { Choice } from '#kit/fields/choice';

type Options = Partial<StoredOf<'user_option'>>;
type Value = string | number;

/** One of two ways in which attendance shows or does something. */
export interface Preference {
  readonly field: keyof Options;
  /** Stands above it, and above those that follow without one. */
  readonly heading?: string;
  readonly label: string;
  readonly choices: readonly Choice<Value>[];
  /** What stands for whatever else is stored. */
  readonly other: Value;
}

export interface Case {
  readonly field: keyof Options;
  readonly label: string;
  /** What is stored when the box is ticked. */
  readonly on: 0 | 1;
  readonly schoolOnly?: boolean;
}

export const preferences: readonly Preference[] = [
  {
    field: 'presence_affichage_nom',
    label: 'Affichage du nom',
    choices: [
      { value: 'NOM_PRENOM', text: 'Nom Prénom' },
      { value: 'PRENOM_NOM', text: 'Prénom Nom' },
    ],
    other: 'PRENOM_NOM',
  },
  {
    field: 'presence_type_affichage',
    label: 'Enfants',
    choices: [
      { value: 'text', text: 'Texte' },
      { value: 'photos', text: 'Photo' },
    ],
    other: 'text',
  },
  {
    field: 'presence_dossier_puce',
    label: "Utiliser l'installation",
    choices: [
      { value: 0, text: 'Du dossier' },
      { value: 1, text: 'De la puce' },
    ],
    other: 1,
  },
  {
    field: 'presence_click_simple',
    heading: 'Utiliser la prise de présence',
    label: 'Arrivée',
    choices: [
      { value: 1, text: 'Simple' },
      { value: 0, text: 'Avec sélection du code' },
    ],
    other: 0,
  },
  {
    field: 'depart_click_simple',
    label: 'Départ',
    choices: [
      { value: 1, text: 'Simple' },
      { value: 0, text: 'Avec confirmation' },
    ],
    other: 0,
  },
];

export const cases: readonly Case[] = [
  { field: 'presence_absent_a_la_fin', label: 'Absent à la fin', on: 1 },
  {
    field: 'presence_show_personne_no_contract',
    label: 'Afficher seulement les enfants attendus selon leur entente de service',
    on: 0,
  },
  { field: 'presence_deplacement', label: 'Permettre le déplacement des enfants', on: 1 },
  {
    field: 'presence_ask_service',
    label: 'Demander le service au lancement',
    on: 1,
    schoolOnly: true,
  },
];

export const cadres: Case = {
  field: 'presence_cadre_couleur',
  label: 'Afficher le cadre de couleur autour des photos',
  on: 1,
};

export function chosen({ field, choices, other }: Preference, options: Options | null): Value {
  const stored = options?.[field];
  return choices.find(({ value }) => value === stored)?.value ?? other;
}

export const isTicked = ({ field, on }: Case, options: Options | null): boolean => options?.[field] === on;

/** What a tap on the box stores. */
export const turned = (box: Case, options: Options | null): 0 | 1 =>
  isTicked(box, options) === (box.on === 1) ? 0 : 1;
