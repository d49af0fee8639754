import { DestroyRef, Injectable, Injector, inject } from '@angular/core';
import type { DataOf, EventName } from './events.ts';
import type { ModalComponent, ModalOptions } from './modal/modal.ts';

type Handler = (data: never) => void;

/** The toolbox that every screen, dialog and service shares. */
@Injectable({ providedIn: 'root' })
export class Common {
  private readonly injector = inject(Injector);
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

  /** Opens a dialog and gives its result, or undefined when it was closed without one. */
  async showUibModal<Params, Result>(
    component: ModalComponent<Params, Result>,
    params: NoInfer<Params>,
    options?: ModalOptions,
  ): Promise<Result | undefined> {
    const { openModal } = await import('./modal/open.ts');
    return openModal(this.injector, component, params, options);
  }
}
