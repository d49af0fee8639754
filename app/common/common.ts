import { DestroyRef, ErrorHandler, Injectable, Injector, inject, signal } from '@angular/core';
import type { PlatformOptions, ShellModalName, ShellPageName } from '#bridge/messages';
import { currentDevice } from '#bridge/device';
import { writeStored } from '#bridge/storage';
import { type DataOf, type EventName, events } from './events.ts';
import { Modals } from './modal/open.ts';
import type { ModalComponent, ModalOptions } from './modal/modal.ts';
import { callParent } from './parent.ts';

type Handler = (data: never) => unknown;

/** The toolbox that every screen, dialog and service shares. */
@Injectable({ providedIn: 'root' })
export class Common {
  private readonly injector = inject(Injector);
  private readonly handlers = new Map<EventName, Set<Handler>>();
  private readonly platform = signal<PlatformOptions>({ isIos: false, isAndroid: false });

  /** Calls every handler of the event, in the order in which they subscribed. One that fails stops no other. */
  broadcast<N extends EventName>(
    name: N,
    ...[data]: undefined extends DataOf<N> ? [data?: DataOf<N>] : [data: DataOf<N>]
  ): void {
    for (const handler of [...(this.handlers.get(name) ?? [])]) {
      try {
        handler(data as never);
      } catch (error) {
        // Telling the user of it takes a broadcast too.
        if (name === events.tolvanexNotification) console.error(error);
        else this.injector.get(ErrorHandler).handleError(error);
      }
    }
  }

  /** Subscribes for as long as the caller lives; the result ends it earlier. */
  on<N extends EventName>(name: N, handler: (data: DataOf<N>) => unknown, owner?: DestroyRef): () => void {
    const handlers = this.handlers.get(name) ?? new Set<Handler>();
    this.handlers.set(name, handlers.add(handler));
    const end = () => void handlers.delete(handler);
    (owner ?? inject(DestroyRef)).onDestroy(end);
    return end;
  }

  /** Opens a dialog and gives its result, or undefined when it was closed without one. */
  showUibModal<Params, Result>(
    component: ModalComponent<Params, Result>,
    params: NoInfer<Params>,
    options?: ModalOptions,
  ): Promise<Result | undefined> {
    return this.injector.get(Modals).open(component, params, options);
  }

  /** Opens a modal of the shell and gives its result. Outside the shell nobody answers. */
  openShellModal<Result = unknown>(
    name: ShellModalName,
    params?: Record<string, unknown>,
    options: { css?: string; backdropDismiss?: boolean } = {},
  ): Promise<Result> {
    const { promise, resolve } = Promise.withResolvers<Result>();
    const end = this.on(
      `${events.shellModalClosed}${name}`,
      ({ value }) => {
        end();
        resolve(value as Result);
      },
      this.injector.get(DestroyRef),
    );
    callParent({ type: 'modal', name, params, ...options });
    return promise;
  }

  /** Shows a page of the shell in the place of this application. Names of other kinds do nothing. */
  openShellPage(name: string): void {
    if (!name.includes('@')) return;
    writeStored('lastroute', name);
    callParent({ type: 'page', name: name as ShellPageName });
  }

  showInnerFrame(): void {
    callParent({ type: 'showInnerFrame' });
  }

  /** Opens an address outside the application: in a new tab, or in this one where the browser refuses. */
  openUrl(url: string): void {
    if (this.isMobile()) return callParent({ type: 'browser-open', url });
    const tab = window.open(url, '_blank');
    if (tab) tab.opener = null;
    else window.parent.location.assign(url);
  }

  /**
   * Opens an address that is still asked for, and gives it. Safari opens tabs only at the tap itself: this one waits for
   * the address, and goes where there is none.
   */
  async openAsked(asked: Promise<string | undefined>): Promise<string | undefined> {
    const tab = this.isMobile() ? null : window.open('', '_blank');
    if (tab) tab.document.body.textContent = 'Chargement...';
    const url = await asked.catch((error: unknown) => {
      tab?.close();
      throw error;
    });
    if (!url) tab?.close();
    else if (!tab) this.openUrl(url);
    else {
      tab.opener = null;
      tab.location.replace(url);
    }
    return url;
  }

  /** Inside the phone app. */
  isMobile(): boolean {
    return !!currentDevice()?.database;
  }

  /** What the shell says of the device. */
  sendOptions(options: PlatformOptions | undefined): void {
    if (options) this.platform.set(options);
  }

  isIOS = (): boolean => this.platform().isIos;
  isAndroid = (): boolean => this.platform().isAndroid;
}
