import { CdkDialogContainer, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';

/** What every dialog of the shell has around its content: a title bar with a close button, and an edge. */
@Component({
  selector: 'app-modal-frame',
  imports: [Icon, MatIconButton, TranslatePipe],
  template: `
    <header>
      <ng-content select="[start]" />
      <h2 [id]="titleId">{{ heading() }}</h2>
      <ng-content select="[end]" />
      @if (closable()) {
        <button
          matIconButton
          type="button"
          id="btnClose"
          [attr.aria-label]="'CLOSE' | translate"
          (click)="closed.emit()"
        >
          <app-icon name="fa-xmark" />
        </button>
      }
    </header>
    <div class="content"><ng-content /></div>
  `,
  styleUrl: './modalFrame.scss',
  host: { '[class.page]': '!dialog' },
})
export class ModalFrame {
  readonly heading = input.required<string>();
  readonly closable = input(true);
  /** By the close button, or by the escape key. */
  readonly closed = output();

  /** None when the component is a page of its own address. */
  protected readonly dialog = inject(DialogRef, { optional: true });
  protected readonly titleId = `modal-title-${crypto.randomUUID()}`;

  constructor() {
    this.dialog?.keydownEvents.subscribe(({ key }) => key === 'Escape' && this.closed.emit());
    const container = this.dialog?.containerInstance;
    if (container instanceof CdkDialogContainer) container._addAriaLabelledBy(this.titleId);
  }
}
