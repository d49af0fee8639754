import { type Signal, type Type, type WritableSignal, computed, signal } from '@angular/core';
import { writeTo } from '#bridge/storage';
import { pageWidth } from '#kit/media/pageWidth';
import { isFlat } from './flat.ts';

export interface ModalOptions {
  /** A small window: it fills the page only on narrow phones. */
  readonly popover?: boolean;
  /** A question or message: it never fills the page. */
  readonly box?: boolean;
  readonly forceFullscreen?: boolean;
  /** The user can let the window fill the page, and finds it so the next time. Needs a `windowClass`. */
  readonly allowResize?: boolean;
  /** Style classes of the window, for the global styles of its area. */
  readonly windowClass?: string;
}

let count = 0;

/**
 * An open dialog, as its component sees it: `readonly modal = inject<Modal<Params, Result>>(Modal)`.
 * The opener gets the result, or undefined when the dialog is closed without one.
 */
export class Modal<Params = unknown, Result = unknown> {
  readonly params: Params;
  readonly close: (result?: Result) => void;
  /** Id of the element that names the dialog. */
  readonly titleId = `modal-title-${++count}`;
  readonly canResize: Signal<boolean>;
  readonly fullscreen: Signal<boolean>;
  /** What closes the dialog without an answer; none where one has to be given. */
  readonly leave = signal<(() => void) | null>(null);
  /** Pieces of work with the server that are under way: what would interrupt them rests. */
  readonly works = signal(0);
  private readonly maximized: WritableSignal<boolean>;
  private readonly key: string;

  constructor(params: Params, close: (result?: Result) => void, options: ModalOptions = {}) {
    this.params = params;
    this.close = close;
    this.key = `max.${options.windowClass}`;
    this.maximized = signal(!!options.allowResize && localStorage.getItem(this.key) === '1');
    const limit = options.box ? 0 : options.popover ? 420 : 992;
    const narrow = computed(
      () => !!options.forceFullscreen || pageWidth() < limit || (!options.box && isFlat()),
    );
    this.canResize = computed(() => !!options.allowResize && !narrow());
    this.fullscreen = computed(() => narrow() || this.maximized());
  }

  maximize(maximized: boolean): void {
    this.maximized.set(maximized);
    writeTo(localStorage, this.key, maximized ? '1' : '0');
  }
}

/** A component that can be opened as a dialog. */
export type ModalComponent<Params, Result> = Type<{ readonly modal: Modal<Params, Result> }>;
