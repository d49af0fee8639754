import { Injectable, Injector, type Type, inject } from '@angular/core';
import type { ShellModalName } from '#bridge/messages';
import { AlertService } from './alert.ts';
import { openDialog, resultOf } from './dialogs/open.ts';
import { frameWindow } from './frame.ts';
import { type LoadModal, modals } from './modals.ts';
import { whyMissing } from './whyMissing.ts';

/** Opens the dialogs of the shell, for itself and for the management application. */
@Injectable({ providedIn: 'root' })
export class ModalService {
  private readonly injector = inject(Injector);
  private readonly alert = inject(AlertService);

  private readonly results = new Map<Type<unknown>, Promise<unknown>>();

  /**
   * Gives what the modal was closed with. The component reads its parameters from `DIALOG_DATA` and closes itself
   * through `DialogRef`. It opens once: a second tap, before it is there, waits for the same result.
   */
  open<Result>(
    component: Type<unknown>,
    params: object = {},
    cssClass = '',
    backdropDismiss = false,
  ): Promise<Result | undefined> {
    const result =
      this.results.get(component) ??
      openDialog(this.injector, component, { data: params, cssClass, backdropDismiss })
        .then(resultOf)
        .finally(() => this.results.delete(component));
    this.results.set(component, result);
    return result as Promise<Result | undefined>;
  }

  /**
   * As `open`, for a component whose file comes when it is needed; if it can't come, the user is told. She says when the
   * page loads anew: nobody else knows what she has begun to write.
   */
  async openFrom<Result>(
    load: LoadModal,
    params?: object,
    cssClass?: string,
    backdropDismiss?: boolean,
  ): Promise<Result | undefined> {
    try {
      return await this.open<Result>(await load(), params, cssClass, backdropDismiss);
    } catch {
      const message = await whyMissing();
      if (message === 'NETWORK_UNREACHABLE') await this.alert.messageConst(message);
      else if (await this.alert.messageWithAction({ message, ok: 'REFRESH', cancel: 'CANCEL' }))
        location.reload();
      return undefined;
    }
  }

  /** For the management application, which hears the result through its `modalClosedFromShell`. */
  async openByName(
    name: ShellModalName,
    params?: object,
    cssClass?: string,
    backdropDismiss?: boolean,
  ): Promise<void> {
    const load = (modals as Partial<Record<string, LoadModal>>)[name];
    const value = load
      ? await this.openFrom(load, params, cssClass, backdropDismiss)
      : await this.alert.messageConst('MODAL_NOT_FOUND');
    frameWindow()?.modalClosedFromShell?.({ value, modalName: name });
  }
}
