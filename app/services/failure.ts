import type { ConfirmDialog } from '../common/confirmDialog.ts';
import { toDoAgain } from './networkRules.ts';

/** Says that something has failed, with the server's reason: "Le document n'a pas pu être ajouté". */
export async function tellFailure(confirmDialog: ConfirmDialog, what: string, error: unknown): Promise<void> {
  console.error(error);
  const message = toDoAgain(what, error).replace(/[^.!?]$/, '$&.');
  await confirmDialog.show({ message, okLabel: 'OK' });
}
