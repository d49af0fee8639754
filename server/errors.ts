/** A call that the back-end refuses, with the status and the text that its sender gets. */
export class Refusal extends Error {
  readonly status: number;
  readonly details: object;

  constructor(status: number, message: string, details: object = {}) {
    super(message);
    this.status = status;
    this.details = details;
  }
}

export const badRequest = (message: string): never => {
  throw new Refusal(400, message);
};

export const forbidden = (message: string): never => {
  throw new Refusal(403, message);
};

export const notFound = (message: string): never => {
  throw new Refusal(404, message);
};

/** The call is understood, but the state of the data forbids it. */
export const conflict = (message: string): never => {
  throw new Refusal(409, message);
};
