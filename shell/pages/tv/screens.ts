import { Component, inject } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { FrameService } from '../menu/frameService.ts';

/** The list of TV screens. Not there yet: it says so. */
@Component({
  selector: 'app-screens',
  imports: [TranslatePipe],
  template: `<p>{{ 'TV_NOT_YET' | translate }}</p>`,
  styles: 'p { padding: 2rem; text-align: center; }',
})
export class ScreensComponent {
  constructor() {
    inject(FrameService).setTitle(inject(TranslateService).instant('SCREENS'));
  }
}
