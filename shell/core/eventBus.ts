import { DestroyRef, Injectable, inject } from '@angular/core';

/** What each event of the shell carries. */
interface ShellEvents {
  /** A partner sign-in has ended: choose the profile. */
  after_login: string;
  /** Signs out, wherever it comes from; "asked" by the user, or because the session has ended. */
  internal_logout: 'asked' | undefined;
  /** Opens a screen of the management application, by its address. */
  open_screen: string;
  /** The management application comes before all that the shell shows. */
  show_work: undefined;
  /** A request was refused, or has failed otherwise. */
  security_issues: undefined;
  technical_issues: undefined;
}

type Handler = (data: never) => void;

@Injectable({ providedIn: 'root' })
export class EventBus {
  private readonly handlers = new Map<keyof ShellEvents, Set<Handler>>();

  publish<N extends keyof ShellEvents>(
    name: N,
    ...[data]: undefined extends ShellEvents[N] ? [data?: ShellEvents[N]] : [data: ShellEvents[N]]
  ): void {
    for (const handler of [...(this.handlers.get(name) ?? [])]) handler(data as never);
  }

  /** Subscribes for as long as the caller lives; the result ends it earlier. */
  subscribe<N extends keyof ShellEvents>(
    name: N,
    handler: (data: ShellEvents[N]) => void,
    owner?: DestroyRef,
  ): () => void {
    const handlers = this.handlers.get(name) ?? new Set<Handler>();
    this.handlers.set(name, handlers.add(handler));
    const end = () => void handlers.delete(handler);
    (owner ?? inject(DestroyRef)).onDestroy(end);
    return end;
  }
}
