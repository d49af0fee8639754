import type { Choice } from '#kit/fields/choice';

/** 0 text, 1 OK-NOTE-SUIVI, 2 yes or no, 3 date, 4 number, 5 conformity, 7 yes, no or N/A, 8 a list of the client's own. */
export type TypeReponse = 0 | 1 | 2 | 3 | 4 | 5 | 7 | 8;

const choix = (...textes: string[]): readonly Choice<string>[] => [
  { value: '', text: 'Non validé' },
  ...textes.map((text) => ({ value: text, text })),
];

/** The answers to choose from, by type. */
export const choixFixes: Partial<Record<TypeReponse, readonly Choice<string>[]>> = {
  1: choix('Ok', 'Note', 'Suivi', 'N/A'),
  5: choix('Conforme', 'Non-Conforme', 'RE', 'N/A'),
  7: choix('Oui', 'Non', 'N/A'),
};

export const choixPropres = (reponses: readonly { readonly reponse: string | null }[]) =>
  choix(...reponses.map(({ reponse }) => reponse ?? ''));

/** Milliseconds without a change before an answer leaves. */
export const delais: Partial<Record<TypeReponse | 'note', number>> & { readonly note: number } = {
  0: 3000,
  3: 0,
  note: 1000,
};
