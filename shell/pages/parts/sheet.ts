import { Component, DestroyRef, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { cover } from '../../core/frame.ts';

/**
 * A small window over the page and its frame; a tap beside it, a choice in it, Escape or "Back" closes it:
 * `<button (click)="sheet.open($event)">…</button> <app-sheet #sheet>…</app-sheet>`
 */
@Component({
  selector: 'app-sheet',
  template: `
    <dialog #dialog [class]="place()" [attr.aria-label]="label()" (close)="uncover()">
      <div><ng-content /></div>
    </dialog>
  `,
  styleUrl: './sheet.scss',
  host: { '(click)': 'closeAfter($event)' },
})
export class Sheet {
  readonly label = input.required<string>();
  /** Beside the button that opened it, at the bottom of the page, or as its left side. */
  readonly place = input<'beside' | 'bottom' | 'side'>('beside');
  private readonly dialog = viewChild.required<ElementRef<HTMLDialogElement>>('dialog');
  private readonly isOpen = signal(false);

  constructor() {
    inject(DestroyRef).onDestroy(() => this.uncover());
  }

  open(event?: Event): void {
    const { nativeElement: dialog } = this.dialog();
    dialog.showModal();
    this.isOpen.set(true);
    cover(1);
    if (this.place() !== 'beside' || !(event?.currentTarget instanceof HTMLElement)) return;
    const button = event.currentTarget.getBoundingClientRect();
    const below = button.bottom + dialog.offsetHeight + 8 < innerHeight;
    const left = Math.min(button.left, innerWidth - dialog.offsetWidth - 8);
    dialog.style.left = `${Math.max(left, 8)}px`;
    dialog.style.top = `${Math.max(below ? button.bottom + 4 : button.top - dialog.offsetHeight - 4, 8)}px`;
  }

  protected uncover(): void {
    if (this.isOpen()) cover(-1);
    this.isOpen.set(false);
  }

  /** A tap between the entries, or on a switch, is no choice. */
  protected closeAfter({ target }: Event): void {
    const { nativeElement: dialog } = this.dialog();
    const choice = (target as HTMLElement).closest('button:not([role="switch"])');
    if (!choice && target !== dialog) return;
    dialog.close();
    this.uncover();
  }
}
