import { ErrorHandler, inject, signal, untracked } from '@angular/core';
import { missingFile } from '#kit/page/missingFile';
import { config } from './config.ts';
import { ConfirmDialog } from './confirmDialog.ts';
import { Modal } from './modal/modal.ts';

/**
 * What a dialog does with the server, one piece of work at a time:
 * `readonly work = working()`, then `[disabled]="work.busy()" (click)="work(save)"`.
 * A failure is shown over the dialog, which stays as it is. Gives what the work gives; nothing after a failure, or
 * when other work is under way: a second tap can come before the button is closed.
 */
export function working() {
  const confirmDialog = inject(ConfirmDialog);
  const errors = inject(ErrorHandler);
  const modal = inject(Modal, { optional: true });
  const busy = signal(false);
  const work = async <T>(action: () => T): Promise<Awaited<T> | undefined> => {
    if (untracked(busy)) return undefined;
    busy.set(true);
    modal?.works.update((works) => works + 1);
    try {
      return await action();
    } catch (error) {
      const { message } = error as Error;
      // What browsers say of a part that has not come is for nobody's eyes.
      if (missingFile.test(message)) errors.handleError(error);
      else if (!message.startsWith(config.appErrorPrefix)) void confirmDialog.show(message);
      return undefined;
    } finally {
      busy.set(false);
      modal?.works.update((works) => works - 1);
    }
  };
  return Object.assign(work, { busy: busy.asReadonly() });
}
