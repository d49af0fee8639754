/*
 * Describes the choices of the analysis screen and where they are kept. What the rows stand for is
 * remembered on the device through `readOptions` and `saveOptions`, while the counting options are
 * translated to and from the columns of the user's options by `comptageDe` and `enOptions`. The
 * lists `affichages` and `comptages` drive the options dialog, so their field names, order and
 * first choices shape what it shows and what it hands back.
 */
import { readJson, writeStored } from '#bridge/storage';
import type { StoredOf } from '#domain/entities/index';
import type { Comptage } from '#domain/rules/analysePresences';
import type { Choice } from '#kit/fields/choice';

/** What the rows of the analysis stand for; the id is the place in the list. */
export const modeAffichages = [
  { id: 0, label: 'Sommaire', court: 'Som.' },
  { id: 1, label: "Groupes d'âges", court: "Groupes d'âges" },
  { id: 2, label: 'Groupes', court: 'Groupes' },
  { id: 3, label: 'Analyse', court: 'Analyse' },
] as const;
/**
 * Names for the ids of `modeAffichages`, in the same order; the two must change together.
 */
export const [sommaire, parAges, parGroupes, archive] = [0, 1, 2, 3] as const;

export const typeAffichages = [
  { id: 0, label: 'Présences', court: 'Prés.' },
  { id: 1, label: 'Éducatrices requises', court: 'Édu.' },
] as const;

/** What the menus of the screen offer. */
export const choicesOf = (all: readonly { id: number; label: string }[]): readonly Choice<number>[] =>
  all.map(({ id, label }) => ({ value: id, text: label }));

/** What this device remembers of the screen. */
export interface OptionsAnalyse {
  readonly selectedTypeAffichage: number;
  readonly selectedModeAffichage: number;
  /** Kept for other versions of the application. */
  readonly dayOrHour: number;
}

/**
 * The stored object is spread last, so its values win, and a field it lacks keeps the 0 given
 * here. With nothing stored, all three are 0: the summary, showing attendance.
 */
export const readOptions = (): OptionsAnalyse => ({
  selectedTypeAffichage: 0,
  selectedModeAffichage: 0,
  dayOrHour: 0,
  ...readJson<OptionsAnalyse>('optionsAnalyseAffName'),
});
/**
 * Replaces the whole stored object, so pass on the fields that were read, `dayOrHour` included,
 * and not just the changed one.
 */
export const saveOptions = (options: OptionsAnalyse): void =>
  writeStored('optionsAnalyseAffName', JSON.stringify(options));

/**
 * The position sets the value: the first text stands for 0, the second for 1. The two rounding
 * options name their texts in opposite order, so 0 means "précédent" for an arrival but "suivant"
 * for a departure.
 */
const first = (zero: string, one: string): readonly Choice<number>[] => [
  { value: 0, text: zero },
  { value: 1, text: one },
];

export type Affichage = Pick<OptionsAnalyse, 'selectedModeAffichage' | 'selectedTypeAffichage'>;

/** The menus of the screen as the dialog of phones has them. */
export const affichages = [
  {
    field: 'selectedModeAffichage',
    label: 'Affichage par',
    choices: modeAffichages.map(({ id, court }) => ({ value: id, text: court })),
  },
  {
    field: 'selectedTypeAffichage',
    label: "Type d'affichage",
    choices: choicesOf(typeAffichages),
  },
] as const;

/** How attendance is counted, in the order of the dialog. */
export const comptages: readonly {
  /**
   * Doubles as the id of the label in the dialog, so each field may appear once. The dialog builds
   * its whole `Comptage` from this list; a field missing here would be missing from what it
   * applies.
   */
  readonly field: keyof Comptage;
  readonly label: string;
  /**
   * The first one stands in for a stored value that is not listed, which makes it the default.
   */
  readonly choices: readonly Choice<number>[];
}[] = [
  { field: 'modeInstallation', label: "Utiliser l'installation", choices: first('Dossier', 'Puce') },
  {
    field: 'modeGroupeAge',
    label: 'Âge utilisé',
    choices: first("Groupe d'âge au dossier", "Âge de l'enfant"),
  },
  {
    field: 'intervalMinute',
    label: 'Affichage',
    choices: [
      { value: 15, text: '15 minutes' },
      { value: 5, text: '5 minutes' },
    ],
  },
  {
    field: 'debutRounding',
    label: "L'arrivée de l'enfant est comptabilisée dans l'intervalle",
    choices: first('précédent', 'suivant'),
  },
  {
    field: 'finRounding',
    label: "Le départ de l'enfant est comptabilisé dans l'intervalle",
    choices: first('suivant', 'précédent'),
  },
];

type Options = Pick<
  StoredOf<'user_option'>,
  | 'presence_dossier_puce'
  | 'presence_groupe_age'
  | 'presence_minute'
  | 'presence_debut_rounding'
  | 'presence_fin_rounding'
>;

/**
 * Without stored options each value is 0. For `intervalMinute` that is not one of the choices, and
 * the dialog turns it into 15; a caller that uses the result directly gets the 0. A stored 0 is
 * kept, since `??` replaces just null and undefined.
 */
export const comptageDe = (options: Options | null): Comptage => ({
  modeInstallation: options?.presence_dossier_puce ?? 0,
  modeGroupeAge: options?.presence_groupe_age ?? 0,
  intervalMinute: options?.presence_minute ?? 0,
  debutRounding: options?.presence_debut_rounding ?? 0,
  finRounding: options?.presence_fin_rounding ?? 0,
});

/**
 * The reverse of `comptageDe`: the pairs of names must stay the same in both, or an option would
 * come back under another meaning. A new option needs its line in each of them and in `comptages`.
 */
export const enOptions = (comptage: Comptage): Options => ({
  presence_dossier_puce: comptage.modeInstallation,
  presence_groupe_age: comptage.modeGroupeAge,
  presence_minute: comptage.intervalMinute,
  presence_debut_rounding: comptage.debutRounding,
  presence_fin_rounding: comptage.finRounding,
});
