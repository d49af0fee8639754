import { inject, signal, untracked } from '@angular/core';
import { config } from './config.ts';
import { ConfirmDialog } from './confirmDialog.ts';

/**
 * What a dialog does with the server, one piece of work at a time:
 * `readonly work = working()`, then `[disabled]="work.busy()" (click)="work(save)"`.
 * A failure is shown over the dialog, which stays as it is.
 */
export function working() {
  const confirmDialog = inject(ConfirmDialog);
  const busy = signal(false);
  const work = async (action: () => unknown): Promise<void> => {
    if (untracked(busy)) return;
    busy.set(true);
    try {
      await action();
    } catch (error) {
      const { message } = error as Error;
      if (!message.startsWith(config.appErrorPrefix)) void confirmDialog.show(message);
    } finally {
      busy.set(false);
    }
  };
  return Object.assign(work, { busy: busy.asReadonly() });
}
