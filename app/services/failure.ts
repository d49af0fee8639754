import type { ConfirmDialog } from '../common/confirmDialog.ts';
import { reasonOf, toDoAgain } from './networkRules.ts';

/** What its user reads of a failure: the server's reason, else that a second try may help. */
export function whyFailed(what: string, error: unknown = {}): string {
  if (!reasonOf(error)) return `${what}. Essayez de nouveau.`;
  return toDoAgain(what, error).replace(/[^.!?]$/, '$&.');
}

/** Says that something has failed, and why: "Le document n'a pas pu être ajouté". */
export async function tellFailure(
  confirmDialog: ConfirmDialog,
  what: string,
  error?: unknown,
): Promise<void> {
  if (error) console.error(error);
  await confirmDialog.show({ message: whyFailed(what, error), okLabel: 'OK' });
}

/** What the server was asked to do; false when it was not done, which its user then knows. */
export async function orTell<T>(
  confirmDialog: ConfirmDialog,
  what: string,
  done: Promise<T>,
): Promise<T | false> {
  let reason: unknown;
  try {
    const answer = await done;
    if (answer !== false) return answer;
  } catch (error) {
    reason = error;
  }
  await tellFailure(confirmDialog, what, reason);
  return false;
}
