import { DialogRef } from '@angular/cdk/dialog';
import { Component, ElementRef, inject, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { Modal } from './modal.ts';

/**
 * The frame of a dialog: title, close button, content and, marked `modalActions`, the buttons; `modalStart` stands before
 * the title.
 * `[leave]` replaces closing, for a dialog that has something to ask or to return.
 */
@Component({
  selector: 'app-modal',
  templateUrl: './frame.html',
  styleUrl: './frame.scss',
  imports: [Icon, MatIconButton],
})
export class ModalFrame {
  protected readonly modal = inject<Modal>(Modal);
  readonly title = input.required<string>();
  /** False: only what stands in the dialog closes it. */
  readonly closable = input(true);
  readonly leave = input<() => void>(() => this.modal.close());

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    nativeElement.addEventListener('click', oncePerTap, { capture: true });
    this.modal.leave.set(() => this.leave()());
    // Also while nothing has the focus: the button that had it may be gone.
    inject(DialogRef).keydownEvents.subscribe((event) => {
      if (event.key === 'Escape') this.escape(event);
    });
  }

  private escape(event: KeyboardEvent): void {
    // A search box prevents it even when its list of suggestions is closed.
    const isClosedList = (event.target as Element).matches(
      '.mat-mdc-autocomplete-trigger:not([aria-expanded=true])',
    );
    if (!this.closable() || (event.defaultPrevented && !isClosedList)) return;
    event.preventDefault();
    this.leave()();
  }
}

/**
 * The second of a double tap on a dialog's button would save or send twice: it can come before the button rests. In the
 * content this goes for buttons of the class `once`, where another button may have taken their place by then.
 */
function oncePerTap(event: MouseEvent): void {
  if (event.detail < 2 || !(event.target as Element).closest('footer button, button.once')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
