import { unitesRappel } from '#domain/rules/rappels';
import type { Choice } from '#kit/fields/choice';

/** An alert that the client uses. */
export interface AlerteReglage {
  readonly rappel_id: number;
  readonly description: string;
  /** Who may receive it: 1 users and employees, 2 users, 3 parents. */
  readonly type: number;
  /** Who receives it, among `notifications`. */
  readonly statut: number;
  /** 1 SMS, 5 report, any other an e-mail. */
  readonly send_type: number | null;
  readonly sujet: string | null;
  /** After how many units it reminds again. */
  readonly unite_rappel_suivi: number | null;
  /** Among `frequences`; none without such a reminder. */
  readonly frequence_rappel_suivi: number | null;
  /** What the server fills into the templates, which write it as `?{nom}`. */
  readonly fields: readonly string[];
}

/** Markup to employees or parents, and to users. The server's other fields go back with it. */
export interface AlerteTemplates {
  readonly template: string | null;
  readonly template2: string | null;
  readonly template_visible: boolean;
  readonly template2_visible: boolean;
}

const aucun = { value: 0, text: 'Aucun' };
const utilisateur = { value: 2, text: 'Utilisateur' };

/** Who can receive an alert of this type. */
export function notifications(type: number): readonly Choice<number>[] {
  if (type === 1)
    return [aucun, { value: 1, text: 'Utilisateur et employé' }, utilisateur, { value: 3, text: 'Employé' }];
  if (type === 2) return [aucun, utilisateur];
  if (type === 3) return [aucun, { value: 3, text: 'Parent' }];
  return [aucun];
}

export const frequences: readonly Choice<number>[] = Object.entries(unitesRappel).map(([value, text]) => ({
  value: Number(value),
  text,
}));

export const notificationDesc = ({ type, statut }: AlerteReglage): string | undefined =>
  notifications(type).find(({ value }) => value === statut)?.text;

export const sendTypeDesc = ({ send_type }: AlerteReglage): string =>
  send_type === 1 ? 'SMS' : send_type === 5 ? 'Rapport' : 'Courriel';
