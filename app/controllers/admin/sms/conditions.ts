import type { Choice } from '#kit/fields/choice';

/** For which days a child's parents are offered a place, by `type_envoi`. */
export const conditions: readonly Choice<number>[] = [
  { value: 0, text: 'Tous les jours' },
  { value: 1, text: "Jours d'entente" },
  { value: 2, text: 'Jours sans entente' },
];

export const conditionDe = (type_envoi: number | null): string =>
  conditions.find(({ value }) => value === type_envoi)?.text ?? '';
