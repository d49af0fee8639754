import type { Installation } from '../../../services/userInformation.ts';

export interface ContactType {
  readonly id: number;
  readonly nom: string;
}

export interface Groupe {
  readonly id: string;
  readonly nom: string;
  readonly installationId: number;
}

export const parents: ContactType = { id: 0, nom: 'Parents' };
export const types: readonly ContactType[] = [parents, { id: 1, nom: 'Employés' }];

/** To whom a message goes: the chosen records themselves. */
export interface Selection {
  readonly types: readonly ContactType[];
  readonly installations: readonly Installation[];
  readonly groupes: readonly Groupe[];
}

/** The groups of these installations follow them; the others stay as they are. */
export function withInstallations(
  selection: Selection,
  changed: readonly Installation[],
  on: boolean,
  groupes: readonly Groupe[],
): Selection {
  const isChanged = new Set(changed.map(({ id }) => id));
  const keep = <T>(list: readonly T[], idOf: (one: T) => number) =>
    list.filter((one) => !isChanged.has(idOf(one)));
  const inPlace = groupes.filter(({ installationId }) => isChanged.has(installationId));
  return {
    ...selection,
    installations: [...keep(selection.installations, ({ id }) => id), ...(on ? changed : [])],
    groupes: [...keep(selection.groupes, ({ installationId }) => installationId), ...(on ? inPlace : [])],
  };
}

/** What is missing before a message can leave. A school may have formed no group yet: there is none to choose. */
export function validateSend(
  { types, installations, groupes }: Selection,
  message: string,
  offered: readonly Groupe[],
): string[] {
  const chosen = new Set(installations.map(({ id }) => id));
  const hasNoGroup = chosen.size > 0 && !offered.some(({ installationId }) => chosen.has(installationId));
  return [
    !types.length && 'Vous devez saisir un type de contact.',
    !installations.length && 'Vous devez sélectionner au moins une installation.',
    types.includes(parents) &&
      !groupes.length &&
      !hasNoGroup &&
      'Vous devez sélectionner au moins un groupe.',
    !message.trim() && 'Vous devez saisir un message.',
  ].filter((problem) => problem !== false);
}
