import { Dialog, type DialogRef } from '@angular/cdk/dialog';
import { type Injector, effect } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Modal, type ModalComponent, type ModalOptions } from './modal.ts';

export function openModal<Params, Result>(
  injector: Injector,
  component: ModalComponent<Params, Result>,
  params: Params,
  options: ModalOptions = {},
): Promise<Result | undefined> {
  const modal = new Modal<Params, Result>(params, (result) => ref.close(result), options);
  const ref: DialogRef<Result> = injector.get(Dialog).open<Result>(component, {
    disableClose: true,
    panelClass: [
      'modal',
      options.popover ? 'modal-popover' : 'modal-window',
      ...(options.windowClass?.split(' ') ?? []),
    ],
    providers: [{ provide: Modal, useValue: modal }],
  });
  const look = effect(
    () => ref.overlayRef[modal.fullscreen() ? 'addPanelClass' : 'removePanelClass']('modal-fullscreen'),
    { injector, manualCleanup: true },
  );
  return firstValueFrom(ref.closed, { defaultValue: undefined }).finally(() => look.destroy());
}
