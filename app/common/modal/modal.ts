import { type Signal, type Type, computed, signal } from '@angular/core';
import { pageWidth } from '../pageWidth.ts';

export interface ModalOptions {
  /** A small window, full screen on narrow phones only. */
  readonly popover?: boolean;
  readonly forceFullscreen?: boolean;
  /** The window can be switched to the whole page and back; the choice is kept under its class. */
  readonly allowResize?: boolean;
  readonly windowClass?: string;
}

/**
 * An open dialog, as its component sees it: `readonly modal = inject<Modal<Params, Result>>(Modal)`.
 * The opener gets the result, or undefined when the dialog is closed without one.
 */
export class Modal<Params = unknown, Result = unknown> {
  readonly params: Params;
  readonly close: (result?: Result) => void;
  readonly canResize: Signal<boolean>;
  readonly maximized = signal(false);
  readonly fullscreen: Signal<boolean>;

  constructor(params: Params, close: (result?: Result) => void, options: ModalOptions = {}) {
    this.params = params;
    this.close = close;
    const narrow = computed(() => options.forceFullscreen || pageWidth() < (options.popover ? 420 : 992));
    this.canResize = computed(() => !!options.allowResize && !narrow());
    this.fullscreen = computed(() => narrow() || this.maximized());
  }
}

/** A component that can be opened as a dialog. */
export type ModalComponent<Params, Result> = Type<{ readonly modal: Modal<Params, Result> }>;
