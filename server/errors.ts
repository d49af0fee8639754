/** A call that the back-end refuses, with the status and what its sender gets. */
export class Refusal extends Error {
  readonly status: number;
  readonly details: object;

  constructor(status: number, message: string, details: object = {}) {
    super(message);
    this.status = status;
    this.details = details;
  }
}

/**
 * Refuses a call for good. Its status is always 400: the applications take every other one for a fault of the
 * network and send the call again.
 */
export const refuse = (message: string): never => {
  throw new Refusal(400, message);
};

export { refuse as notFound };

/** Why data can't be kept or read, by the last byte of the database's number. */
const storageFaults: ReadonlyMap<number, string> = new Map([
  [5, 'un autre programme utilise ses données'],
  [8, 'ses données sont protégées contre les modifications'],
  [10, 'son disque ne répond pas comme il faut'],
  [11, 'ses données sont endommagées; il faut remettre une copie de sauvegarde'],
  [13, 'son disque est plein'],
  [14, "le fichier de ses données ne s'ouvre pas; vérifiez son emplacement et ses droits"],
  [26, "le fichier de ses données n'est pas une base de données; il faut remettre une copie de sauvegarde"],
]);

/** What is wrong with the disk or the data file; undefined for all other errors. */
export function storageFault({ errcode, cause }: { errcode?: number; cause?: unknown }): string | undefined {
  return (
    storageFaults.get((errcode ?? 0) & 0xff) ?? (cause instanceof Error ? storageFault(cause) : undefined)
  );
}

/** Runs what no call waits for: a failure, such as a full disk, is written down, and ends nothing else. */
export function unattended(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error(error);
  }
}
