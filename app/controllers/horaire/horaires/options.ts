import { readStored, writeStored } from '#bridge/storage';

/** What the schedule of the employees shows of a shift, and in which order they stand. */
export interface OptionsHoraire {
  readonly code: boolean;
  readonly installation: boolean;
  readonly groupe: boolean;
  readonly heures: boolean;
  readonly note: boolean;
  readonly photo: boolean;
  readonly ordre: (typeof ordre)[keyof typeof ordre];
}
export const ordre = { nom: 0, anciennete: 1 } as const;

const defaut: OptionsHoraire = {
  code: true,
  installation: true,
  groupe: true,
  heures: true,
  note: true,
  photo: true,
  ordre: ordre.nom,
};

/** What is stored stands for all options: one that is missing is off. */
export function readOptions(): OptionsHoraire {
  try {
    const stored: Partial<OptionsHoraire> | null = JSON.parse(readStored('optionsAffName') ?? 'null');
    if (!stored) return defaut;
    const off = { code: false, installation: false, groupe: false, heures: false, note: false, photo: false };
    return { ...off, ordre: ordre.nom, ...stored };
  } catch {
    return defaut;
  }
}

export const saveOptions = (options: OptionsHoraire): void =>
  writeStored('optionsAffName', JSON.stringify(options));
