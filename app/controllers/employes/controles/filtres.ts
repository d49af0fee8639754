import type { Choice } from '#kit/fields/choice';
import type { Controle, ControleKind } from './controlesService.ts';

/** What each choice keeps: a state of the reminder, or a status; the first one keeps everything. */
const tests: readonly ((controle: Controle) => boolean)[] = [
  () => true,
  ({ rappelStatut }) => rappelStatut === 1,
  ({ rappelStatut }) => rappelStatut === 2,
  ({ statutId }) => statutId === 11,
  ({ statutId }) => statutId === 1,
];

export const filtres = (kind: ControleKind): Choice<number>[] =>
  ['Afficher tout', 'Délai de rappel atteint', 'Échéance dépassée', 'En cours', 'Reçu']
    .slice(0, kind === 'empechements' ? 5 : 3)
    .map((text, value) => ({ value, text }));

/** `fonction` 0: also those who have none. */
export const filterControles = (all: readonly Controle[], filtre: number, fonction: number): Controle[] =>
  all.filter(
    (controle) => tests[filtre]!(controle) && (!fonction || controle.fonctionsId.includes(fonction)),
  );
