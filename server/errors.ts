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
