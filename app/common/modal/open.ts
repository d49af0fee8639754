import { Dialog, type DialogRef } from '@angular/cdk/dialog';
import { DOCUMENT, Injectable, Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { doubleTap, moved, uncovered } from '#kit/gestures/moved';
import { Navigation } from '../navigation.ts';
import { Modal, type ModalComponent, type ModalOptions } from './modal.ts';

/** The dialogs that are open now. */
@Injectable({ providedIn: 'root' })
export class Modals {
  private readonly dialog = inject(Dialog);
  private readonly injector = inject(Injector);
  private readonly navigation = inject(Navigation);
  private readonly modals = signal<readonly Modal[]>([]);
  /** Each lies over those before it. */
  readonly opened = this.modals.asReadonly();
  private latest?: { readonly component: unknown; readonly modal: Modal; readonly at: number };
  /** One of them fills the page, and the shell makes room for it. */
  readonly fillPage = computed(() => this.modals().some((modal) => modal.fullscreen()));

  private readonly document = inject(DOCUMENT);
  /** Ends with the last dialog of the shell that lies over this application. */
  private covered?: PromiseWithResolvers<void>;

  /** What is asked here meanwhile waits: it would take the keyboard, and "Back", from the dialog in front. */
  cover(isCovered: boolean): void {
    if (isCovered) {
      this.covered ??= Promise.withResolvers();
    } else {
      this.covered?.resolve();
      this.covered = undefined;
    }
  }

  /** One that opened while this application was hidden could not come into focus. */
  focus(): void {
    this.dialog.openDialogs.at(-1)?.containerInstance._recaptureFocus?.();
  }

  open<Params, Result>(
    component: ModalComponent<Params, Result>,
    params: Params,
    options: ModalOptions = {},
  ): Promise<Result | undefined> {
    if (this.covered) return this.covered.promise.then(() => this.open(component, params, options));
    // Both taps of a double tap arrive while the dialog is still being fetched: it opens once.
    const isTwin =
      this.latest?.component === component &&
      this.modals().includes(this.latest.modal) &&
      Date.now() - this.latest.at < doubleTap;
    if (isTwin && !options.box) return Promise.resolve(undefined);
    const modal = new Modal<Params, Result>(params, (result) => ref.close(result), options);
    const kind = options.box ? 'modal-box' : options.popover ? 'modal-popover' : 'modal-window';
    const ref: DialogRef<Result> = this.dialog.open<Result>(component, {
      disableClose: true,
      // It would also close what "Back" or another address has just opened: the question about unsaved changes.
      closeOnNavigation: false,
      role: options.box ? 'alertdialog' : 'dialog',
      ariaLabelledBy: modal.titleId,
      // A field in focus would raise the keyboard of a phone over the dialog.
      autoFocus: options.box ? 'first-tabbable' : 'first-heading',
      panelClass: [kind, ...(options.windowClass?.split(' ') ?? [])],
      providers: [{ provide: Modal, useValue: modal }],
    });
    // It comes into focus only once it is drawn: until then Enter would press the button below once more.
    const below = this.document.activeElement;
    if (below instanceof HTMLElement && !ref.overlayRef.overlayElement.contains(below)) below.blur();
    const look = effect(
      () => {
        const { overlayRef } = ref;
        if (modal.fullscreen()) overlayRef.addPanelClass('modal-fullscreen');
        else overlayRef.removePanelClass('modal-fullscreen');
        if (modal.canResize()) overlayRef.addPanelClass('modal-resizable');
        else overlayRef.removePanelClass('modal-resizable');
      },
      { injector: this.injector, manualCleanup: true },
    );
    // On phones "Back" closes the dialog first, then leaves the screen.
    const uncover = this.navigation.lay(() => modal.leave()?.());
    const { path } = untracked(this.navigation.current);
    const follow = () => {
      if (untracked(this.navigation.current).path !== path) ref.close();
    };
    addEventListener('hashchange', follow);
    this.latest = { component, modal: modal as Modal, at: Date.now() };
    this.modals.update((modals) => [...modals, modal as Modal]);
    moved();
    return firstValueFrom(ref.closed, { defaultValue: undefined }).finally(() => {
      look.destroy();
      removeEventListener('hashchange', follow);
      uncover();
      this.modals.update((modals) => modals.filter((other) => other !== modal));
      if (this.modals().length) moved();
      else uncovered();
    });
  }
}
