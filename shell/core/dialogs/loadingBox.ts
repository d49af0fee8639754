import { DIALOG_DATA } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import { MatProgressSpinner } from '@angular/material/progress-spinner';

@Component({
  selector: 'app-loading-box',
  template: `
    <mat-progress-spinner mode="indeterminate" diameter="36" aria-hidden="true" />
    <span role="status">{{ message }}</span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 16px;
      max-width: calc(100vw - 32px);
      padding: 20px 24px;
      border-radius: 14px;
      background: var(--mat-sys-surface);
      box-shadow: var(--app-shadow-high);
    }
    mat-progress-spinner {
      flex: none;
    }
    span:empty {
      display: none;
    }
  `,
  imports: [MatProgressSpinner],
})
export class LoadingBox {
  protected readonly message = inject<string>(DIALOG_DATA);
}
