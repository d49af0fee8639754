/*
 * Shows the cached templates with their thumbnails and closes with the tapped one. It changes
 * nothing itself: `editTemplate` of the screen dialog writes the id to the screen and commits.
 */
import { DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Entity } from '#domain/entities/index';
import { AppConfig } from '../../../core/config.ts';
import { ModalFrame } from '../../parts/modalFrame.ts';
import { TvService } from '../tvService.ts';

/** Offers the ways in which a wall screen can part its space; closes with the chosen one. */
@Component({
  selector: 'app-select-tv-template',
  imports: [ModalFrame, TranslatePipe],
  template: `
    <app-modal-frame [heading]="'DISPLAY_MODEL' | translate" (closed)="dialog.close()">
      @for (template of templates; track template.id) {
        <button type="button" (click)="dialog.close(template)">
          <img alt="" width="192" [src]="config.getPhotoTemplate(template.id!, 'Thumbnail')" />
          <span>
            <b>{{ template.title }}</b>
            {{ template.description }}
          </span>
        </button>
      }
    </app-modal-frame>
  `,
  styles: `
    :host {
      --modal-width: 36rem;
    }
    button {
      display: flex;
      flex-wrap: wrap;
      gap: 1rem;
      width: 100%;
      padding: 0.75rem;
      border-radius: var(--app-radius);
      text-align: left;
    }
    button:hover {
      background: var(--app-ground);
    }
    span {
      flex: 1 1 12rem;
      white-space: pre-line;
    }
    b {
      display: block;
    }
  `,
})
export class SelectTvTemplateComponent {
  protected readonly config = inject(AppConfig);
  /**
   * The result is the whole template, not its id. Closing by the frame gives no result, which the
   * caller takes as "keep the present one".
   */
  protected readonly dialog = inject<DialogRef<Entity<'template'>>>(DialogRef);
  /**
   * Read once when the dialog opens, without `live`. The cache has to be filled by `prime` before,
   * or the list is empty.
   */
  protected readonly templates = inject(TvService).getAllTemplateInCache();
}
