import { Directive, ElementRef, effect, inject } from '@angular/core';
import { Modals } from './open.ts';

/** `<p appOnTop>`: stands in its place, and before the dialogs as long as any are open. */
@Directive({ selector: '[appOnTop]' })
export class OnTop {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const { opened } = inject(Modals);
    effect(() => {
      const isOver = !!opened().length;
      nativeElement.classList.toggle('on-top', isOver);
      // What the browser shows last lies on top: each new dialog would cover the element again.
      nativeElement.popover = null;
      if (!isOver) return;
      nativeElement.popover = 'manual';
      nativeElement.showPopover();
    });
  }
}
