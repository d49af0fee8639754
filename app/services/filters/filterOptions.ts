import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, inject } from '@angular/core';
import { ModalFrame } from '../../common/modal/frame.ts';
import { Modal } from '../../common/modal/modal.ts';
import type { FilterContext } from './filterContent.ts';

/** The choices of a filter where the window has no room for its side bar. */
@Component({
  selector: 'app-filter-options',
  template: `
    <app-modal title="Filtrer">
      <ng-container
        [ngTemplateOutlet]="modal.params.content"
        [ngTemplateOutletContext]="{ $implicit: close }"
      />
    </app-modal>
  `,
  imports: [ModalFrame, NgTemplateOutlet],
})
export class FilterOptions {
  readonly modal = inject<Modal<{ readonly content: TemplateRef<FilterContext> }, void>>(Modal);
  protected readonly close = () => this.modal.close();
}
