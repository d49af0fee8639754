export class Listeners<T> {
  private readonly handlers = new Set<(value: T) => void>();

  /** The result ends the subscription. */
  add(handler: (value: T) => void): () => void {
    this.handlers.add(handler);
    return () => void this.handlers.delete(handler);
  }

  tell(value: T): void {
    for (const handler of [...this.handlers]) handler(value);
  }
}
