import { Directive, ElementRef, effect, inject, model } from '@angular/core';

/** `[focusMe]="true"` puts the cursor into the field when it appears; `[(focusMe)]="searching"` each time it becomes true. */
@Directive({ selector: '[focusMe]', host: { '(blur)': 'focusMe.set(false)' } })
export class FocusMe {
  readonly focusMe = model.required<boolean>();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // On a field of ours, the entry in it.
    const entry = () => nativeElement.querySelector<HTMLElement>('.entry') ?? nativeElement;
    // After the dialog around the field has taken the focus for itself.
    effect(() => void (this.focusMe() && setTimeout(() => entry().focus())));
  }
}
