import type { Choice } from '#kit/fields/choice';
import type { AttachedFile } from '../../../services/files/transfers.ts';

/** Whose events: employees' or children's; each has its own types. */
export const forWhom = { employes: 0, enfants: 1 } as const;

/** A date as it came, or as somebody chose it: what nobody touched goes back as it was. */
type Moment = Date | string;

export interface EventType {
  readonly id: number;
  readonly title: string;
  readonly type: number;
  readonly notification: number;
  readonly frequenceRappel: number;
  readonly uniteRappel: number;
}

/** What lists show of an event. */
export interface EventRow {
  readonly id: number;
  readonly personneNom?: string;
  readonly installationId: number | null;
  /** Its type. */
  readonly suiviId: number | null;
  readonly status: number | null;
  readonly date: Moment | null;
  readonly rappelDate: Moment | null;
  readonly rappelStatus: number;
  readonly title: string;
}

export interface EventRecord extends EventRow {
  readonly personneId: string | null;
  readonly communicationType: number | null;
  readonly visibility: number | null;
  readonly description: string;
  /** Minutes spent on it. */
  readonly timer: number | null;
  readonly files: readonly AttachedFile[];
  readonly followUps: readonly FollowUp[];
}

export interface FollowUp {
  readonly id: number;
  readonly parentId: number;
  readonly date: Moment | null;
  readonly communicationType: number;
  readonly title: string;
  readonly status: number;
}

export interface Listed {
  readonly id: number;
  readonly description: string;
}

/** A new list at each call, in alphabetical order, for a field that offers it. */
export const choicesOf = (list: readonly Listed[]): Choice<number>[] =>
  list
    .map(({ id, description }) => ({ value: id, text: description }))
    .sort((a, b) => a.text.localeCompare(b.text, 'fr'));

export const typeChoices = (types: readonly EventType[]): Choice<number>[] =>
  choicesOf(types.map(({ id, title }) => ({ id, description: title })));

export const dateOf = (moment: Moment | null | undefined): Date | null => (moment ? new Date(moment) : null);
