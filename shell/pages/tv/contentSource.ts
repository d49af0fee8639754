import { Component, effect, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { ShellPageName } from '../../../bridge/messages.ts';
import { FrameService } from '../menu/frameService.ts';

const titles = {
  message: 'MESSAGES',
  alert: 'ALERTS',
  menu: 'MENUS',
  photo: 'PHOTOS_IMAGES',
  birthday: 'BIRTHDAYS',
} as const;
export type Section = keyof typeof titles;

/** "@TVPhoto" shows the section "photo". */
export const sectionOf = (page: ShellPageName): Section => page.slice('@TV'.length).toLowerCase() as Section;

/** What the TV screens show, one section at a time. Not there yet: it says so. */
@Component({
  selector: 'app-content-source',
  imports: [TranslatePipe],
  template: `<p>{{ 'TV_NOT_YET' | translate }}</p>`,
  styles: 'p { padding: 2rem; text-align: center; }',
})
export class ContentSourceComponent {
  readonly section = input.required<Section>();

  constructor() {
    const frame = inject(FrameService);
    const translate = inject(TranslateService);
    effect(() => frame.setTitle(translate.instant(titles[this.section()])));
  }
}
