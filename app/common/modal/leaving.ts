import { DialogRef } from '@angular/cdk/dialog';
import { inject } from '@angular/core';
import { Modal } from './modal.ts';

/** Escape and a phone's "Back" leave the dialog that calls this: `leave` closes it, or asks first. */
export function leaving(leave: () => void, isOpen: () => boolean = () => true): void {
  inject<Modal>(Modal).leave.set(leave);
  // Also while nothing has the focus: the button that had it may be gone.
  inject(DialogRef).keydownEvents.subscribe((event) => {
    // A key that is held down would go on to the question behind it, and answer that.
    if (event.key !== 'Escape' || event.repeat || !isOpen()) return;
    // A search box prevents it even when its list of suggestions is closed.
    const isClosedList = (event.target as Element).matches(
      '.mat-mdc-autocomplete-trigger:not([aria-expanded=true])',
    );
    if (event.defaultPrevented && !isClosedList) return;
    event.preventDefault();
    // One key must not take along what somebody has been writing for half an hour: it leaves the text first.
    const text = (event.target as Element).closest<HTMLElement>('textarea, [contenteditable=true]');
    if (text) text.blur();
    else leave();
  });
}
