import { Component } from '@angular/core';

/** The outline of a child's body behind a drawing: `<app-silhouette><img [src]="incident.blessure_image" alt="…" /></app-silhouette>`. */
@Component({
  selector: 'app-silhouette',
  template: '<ng-content />',
  styles: `
    :host {
      display: block;
      width: 125px;
      aspect-ratio: 1 / 3.25;
      background: url('../../../kit/pads/silhouette.svg') center / contain no-repeat;
    }
  `,
})
export class Silhouette {}
