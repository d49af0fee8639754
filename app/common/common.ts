import { DestroyRef, Injectable, inject } from '@angular/core';
import type { DataOf, EventName } from './events.ts';

type Handler = (data: never) => void;

/** The toolbox that every screen, dialog and service shares. */
@Injectable({ providedIn: 'root' })
export class Common {
  private readonly handlers = new Map<EventName, Set<Handler>>();

  /** Calls every handler of the event, in the order in which they subscribed. */
  broadcast<N extends EventName>(
    name: N,
    ...[data]: undefined extends DataOf<N> ? [data?: DataOf<N>] : [data: DataOf<N>]
  ): void {
    for (const handler of [...(this.handlers.get(name) ?? [])]) handler(data as never);
  }

  /** Subscribes for as long as the caller lives; the result ends it earlier. */
  on<N extends EventName>(name: N, handler: (data: DataOf<N>) => void, owner?: DestroyRef): () => void {
    const handlers = this.handlers.get(name) ?? new Set<Handler>();
    this.handlers.set(name, handlers.add(handler));
    const end = () => void handlers.delete(handler);
    (owner ?? inject(DestroyRef)).onDestroy(end);
    return end;
  }
}
