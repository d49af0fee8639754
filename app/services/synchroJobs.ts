import { writeDate } from '#kit/fields/write';

interface Period {
  readonly selectedStart: Date;
  readonly selectedEnd: Date;
}

/** Follows a transfer that runs already. */
interface Running {
  readonly isTransfering: true;
}

export interface PresenceTransfer extends Period {
  readonly type: 'TransfertPresence';
  /** Children; all of the installations when empty. */
  readonly selection: readonly string[];
  readonly installations: readonly number[];
}

export interface TimesheetTransfer extends Period {
  readonly type: 'TransfertFt';
  /** Employees. */
  readonly selection: readonly string[];
}

export type TransferType = 'TransfertPresence' | 'TransfertFt';
export type Transfer = PresenceTransfer | TimesheetTransfer | ({ readonly type: TransferType } & Running);

/** What can be exchanged with programs in the client's own building. */
export type SynchroJob =
  /** Sends permissions to a door, or fetches who has passed it. */
  | { readonly type: 'Door' | 'DoorLog'; readonly id: number }
  /** Imports children, or employees, from the accounting software. */
  | { readonly type: 'Data'; readonly syncEmploye?: boolean }
  /** Exports presences or timesheets to it. */
  | Transfer;

export const isTransfer = (job: SynchroJob): job is Transfer =>
  job.type === 'TransfertPresence' || job.type === 'TransfertFt';

/** The view in which the companion program of the desktop host does the job. */
export function companionView(job: SynchroJob): string {
  switch (job.type) {
    case 'Door':
      return `SynchroDoorView?doorId=${job.id}`;
    case 'DoorLog':
      return `SynchroDoorLogView?doorId=${job.id}`;
    case 'Data':
      return 'SynchroView';
    case 'TransfertPresence':
      return 'SynchroTransfertView';
    case 'TransfertFt':
      return 'SynchroTransfertFtView';
  }
}

const beside = (what: string, where: string): string =>
  `Il n'est pas possible de ${what} à partir de l'application web et/ou mobile. Vous devez utiliser l'application Kavelo qui est située dans la même installation que ${where}.`;

/** Why the job can't be done from here, where only the companion program does it. */
export function onlyWithCompanion({ type }: SynchroJob): string {
  if (type === 'Door') return beside("mettre à jour les permissions d'accès", "les modules d'accès");
  if (type === 'DoorLog') return beside("mettre à jour l'historique d'accès", "les modules d'accès");
  return beside('synchroniser les données', 'le serveur principal où est installé votre logiciel comptable');
}

export const transferOf = {
  TransfertPresence: {
    start: 'presence/2/transfert_all',
    count: 'presence/inprogress',
    cancel: 'presence/cancel_all_transfert',
    stalled:
      "L'exportation semble éprouver certains problèmes. Vous pouvez l'arrêter. Il est important de bien vérifier les présences et absences transférées. Il est possible que l'exportation de certains enfants soit incomplète.",
  },
  TransfertFt: {
    start: 'horaires/transfert_all_ft',
    count: 'presence/inprogressft',
    cancel: 'horaires/cancel_all_transfert_ft',
    stalled:
      "L'exportation semble éprouver certains problèmes. Vous pouvez l'arrêter. Il est important de bien vérifier les heures exportées. Il est possible que l'exportation de certaines feuilles de temps soit incomplète.",
  },
} as const satisfies Record<TransferType, object>;

/** What the server is told of the transfer that it begins. */
export function transferRequest(job: PresenceTransfer | TimesheetTransfer): object {
  const [start, end] = [writeDate(job.selectedStart), writeDate(job.selectedEnd)];
  if (job.type === 'TransfertFt')
    return { employes: job.selection, paramDateDebut: start, paramDateFin: end };
  return { startDate: start, installationIds: job.installations, selection: job.selection, endDate: end };
}

/** Rows that are still on their way, and how often in a row the server has said the same. */
interface Progress {
  readonly count: number;
  readonly pass: number;
}
export const notBegun: Progress = { count: 0, pass: 0 };

/** Only an answered 0 ends a transfer: while the server is out of reach, the last count stands. */
export function afterCount(
  { count, pass }: Progress,
  answered: number | undefined,
): Progress & { readonly state: 'running' | 'done' | 'stalled' } {
  const now = answered ?? count;
  const same = now === count ? pass + 1 : 0;
  return { count: now, pass: same, state: answered === 0 ? 'done' : same >= 6 ? 'stalled' : 'running' };
}
