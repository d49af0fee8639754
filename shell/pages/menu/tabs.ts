import { Component, DestroyRef, ElementRef, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { pageWidth } from '#kit/media/pageWidth';
import { Sheet } from '../parts/sheet.ts';
import type { Tab } from './frameService.ts';
import { maxIcons, placesFor, splitTabs } from './overflow.ts';

/** A bar of icon tabs. On a phone only some have a place; the last one lists the others. */
@Component({
  selector: 'app-tabs',
  imports: [Icon, Sheet, TranslatePipe],
  template: `
    @for (tab of split().tabs; track $index) {
      <button type="button" [attr.aria-current]="tab.selected ? 'page' : null" (click)="tab.choose()">
        @if (tab.icon) {
          <app-icon [name]="tab.icon" />
        }
        <span>{{ tab.label }}</span>
      </button>
    }
    @if (split().more.length) {
      @let more = 'MORE' | translate;
      <button
        type="button"
        [attr.aria-current]="hidden() ? 'page' : null"
        [attr.aria-label]="hidden() ? more + ' : ' + hidden()!.label : null"
        (click)="sheet.open()"
      >
        <app-icon name="fa-bars" />
        <span>{{ hidden()?.label ?? more }}</span>
      </button>
    }
    <app-sheet #sheet place="bottom" [label]="heading()">
      <h2>{{ heading() }}</h2>
      @for (tab of split().more; track $index) {
        <button
          class="row"
          type="button"
          [attr.aria-current]="tab.selected ? 'page' : null"
          (click)="tab.choose()"
        >
          @if (tab.icon) {
            <app-icon [name]="tab.icon" />
          }
          {{ tab.label }}
        </button>
      }
    </app-sheet>
  `,
  styleUrl: './tabs.scss',
  host: {
    role: 'navigation',
    '[class.all]': 'all()',
    '[class.beside]': 'beside()',
    '[attr.aria-label]': 'heading()',
  },
})
export class Tabs {
  readonly tabs = input.required<readonly Tab[]>();
  /** Names the bar, and heads the list of what found no place. */
  readonly heading = input.required<string>();
  /** Every entry gets a tab, as on a desktop. */
  readonly all = input(false);

  /** In one thin bar with other buttons: the labels stand beside the icons, and take the room that is left. */
  readonly beside = input(false);
  private readonly room = signal(0);

  protected readonly split = computed(() => splitTabs(this.tabs(), this.places()));
  private readonly places = computed(() => {
    if (this.all()) return Infinity;
    return this.beside() ? placesFor(this.tabs(), this.room()) : maxIcons(pageWidth());
  });
  /** The open entry, where it found no place: its name stands below the bars. */
  protected readonly hidden = computed(() => this.split().more.find(({ selected }) => selected));

  constructor() {
    const observer = new ResizeObserver(([{ contentRect }]) => this.room.set(contentRect.width));
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
