import type { DialogRef } from '@angular/cdk/dialog';
import type { Injector, Type } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { moved } from '#kit/gestures/moved';
import { wait } from '#kit/timing/wait';
import { cover, keepsBack } from '../frame.ts';

interface Options {
  readonly data?: unknown;
  readonly cssClass?: string;
  /** A tap beside it, or the escape key, closes it. */
  readonly backdropDismiss?: boolean;
  /** A question or message; the id of the element that says what it is about. */
  readonly alertAbout?: string;
}

/** Without a network too, the application must be able to ask and to tell. */
export const preloadDialogs = () =>
  Promise.all([import('@angular/cdk/dialog'), import('./alertBox.ts'), import('./loadingBox.ts')]);

const opened = new Set<DialogRef<unknown>>();

/** They show one user's affairs, and end with her session. */
export const closeDialogs = (): void => opened.forEach((dialog) => dialog.close());

/** Every dialog of the shell opens here; the library comes with the first. */
export async function openDialog<Result>(
  injector: Injector,
  component: Type<unknown>,
  { data, cssClass = '', backdropDismiss = false, alertAbout }: Options = {},
): Promise<DialogRef<Result>> {
  const { Dialog } = await import('@angular/cdk/dialog');
  const dialog = injector.get(Dialog).open<Result>(component, {
    data,
    disableClose: !backdropDismiss,
    closeOnNavigation: keepsBack(),
    ...(alertAbout && { role: 'alertdialog', ariaLabelledBy: alertAbout }),
    panelClass: ['modal', ...cssClass.split(' ').filter(Boolean)],
  });
  opened.add(dialog as DialogRef<unknown>);
  dialog.closed.subscribe(() => opened.delete(dialog as DialogRef<unknown>));
  return dialog;
}

/** Gives what the dialog is closed with. Until then "Back" leaves the screen behind it alone. */
export async function resultOf<Result>({ closed }: DialogRef<Result>): Promise<Result | undefined> {
  cover(1);
  const endBack = keepsBack() ? undefined : keepBack();
  moved();
  try {
    return await firstValueFrom(closed, { defaultValue: undefined });
  } finally {
    cover(-1);
    moved();
    await endBack?.();
  }
}

/** The dialog on top does what it does at the escape key; browsers close their own menus at a real one alone. */
export function closeTopDialog(): void {
  document.querySelector<HTMLDialogElement>('dialog[open]')?.close();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true }));
}

let layers = 0;
/** The last dialog has closed, and its entry of the history is about to go. */
let isLeaving = false;
const isLaid = () => !!(history.state as { readonly isDialog?: true } | null)?.isDialog;

/**
 * Before the daily work is there, as at the sign-in, a dialog that fills a phone looks like a page: "Back" closes it, and
 * does not leave the site with what was typed. An entry of the history stands for it as long as one is open: what follows
 * the sign-in takes the place of the page behind it.
 */
function keepBack(): () => Promise<void> {
  const lay = () => {
    if (layers && !isLaid()) history.pushState({ ...history.state, isDialog: true }, '');
  };
  layers++;
  onpopstate = () => {
    if (!isLeaving) closeTopDialog();
    setTimeout(lay);
  };
  lay();
  return async () => {
    if (--layers) return;
    // Elsewhere the router may be on its way, and the last entry one of the screens of the work.
    if (isLaid() && !keepsBack() && location.pathname.includes('/login')) {
      isLeaving = true;
      const isGone = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
      history.back();
      await Promise.race([isGone, wait(500)]);
    }
    // The router follows "Back" first, also where it has closed the dialog: it would undo what comes of the answer.
    await wait(0);
    isLeaving = false;
    if (!layers) onpopstate = null;
  };
}
