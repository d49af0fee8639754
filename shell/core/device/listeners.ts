export class Listeners<T> {
  private readonly handlers = new Set<(value: T) => void>();
  private readonly missed?: T[];

  /** `patient`: what nobody hears yet waits for the first who listens. */
  constructor(patient = false) {
    if (patient) this.missed = [];
  }

  /** The result ends the subscription. */
  add(handler: (value: T) => void): () => void {
    this.handlers.add(handler);
    this.missed?.splice(0).forEach(handler);
    return () => void this.handlers.delete(handler);
  }

  tell(value: T): void {
    if (!this.handlers.size) this.missed?.push(value);
    for (const handler of [...this.handlers]) handler(value);
  }
}
