import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  ViewEncapsulation,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '../icons/icon.ts';
import { media } from '../media/media.ts';

let count = 0;

/**
 * `<app-more><button matButton type="button">Imprimer</button> …</app-more>`: tools that stand in line where there is
 * room, else with their names below one button "Plus", as always on phones. The main action and the filter stay beside it.
 */
@Component({
  selector: 'app-more',
  imports: [Icon, MatButton],
  encapsulation: ViewEncapsulation.None,
  template: `
    @if (isFolded()) {
      <button matButton="outlined" type="button" [id]="id + '-opener'" [attr.popovertarget]="id">
        <app-icon name="fa-ellipsis" /> Plus
      </button>
    }
    <div
      #tools
      class="more-tools"
      [id]="id"
      [attr.popover]="isFolded() ? 'auto' : null"
      (beforetoggle)="place()"
    >
      <ng-content />
    </div>
  `,
  styles: `
    app-more,
    .more-tools:not([popover]) {
      display: contents;
    }
    /* Behind the tools that stay. */
    app-more > [popovertarget] {
      order: 1;
    }
    /* A menu without tools. */
    app-more > [popovertarget]:not(:has(+ .more-tools :is(button, a))) {
      display: none;
    }
    .more-tools[popover] {
      width: max-content;
      min-width: min(200px, 100vw - 16px);
      max-width: calc(100vw - 16px);
      margin: 0;
      padding: 8px;
      inset: auto;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      color: inherit;
      background: var(--mat-sys-surface);
      box-shadow: var(--app-shadow-high);
    }
    /* The menu is as wide as the longest name. */
    .more-tools[popover] .mat-mdc-button-base {
      display: flex;
      justify-content: flex-start;
      width: 100%;
      min-height: 44px;
    }
    /* In line, too, they look like one another. */
    .more-tools .mat-mdc-outlined-button {
      --mat-button-outlined-outline-color: transparent;
      --mat-button-outlined-horizontal-padding: 12px;
    }
    .more-tools[popover] app-icon {
      margin-inline-end: 8px;
    }
  `,
})
export class More {
  readonly isFolded = computed(() => this.isPhone() || this.width() < this.needed());
  private readonly isPhone = media('(width < 768px)');
  private readonly width = signal(0);
  /** More than the widest row that broke into two lines. */
  private readonly needed = signal(0);
  protected readonly id = `more-${++count}`;
  private readonly tools = viewChild.required<ElementRef<HTMLElement>>('tools');

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    const destroyed = inject(DestroyRef);
    const injector = inject(Injector);
    afterNextRender(() => {
      let row = host.parentElement!;
      while (getComputedStyle(row).display === 'contents') row = row.parentElement!;
      const sizeOf = () => `${row.clientWidth} ${row.clientHeight}`;
      let inVain = '';
      const observer = new ResizeObserver(() => {
        this.width.set(row.clientWidth);
        const [size, needed] = [sizeOf(), this.needed()];
        if (this.isFolded() || size === inVain || !isBroken(row)) return;
        this.needed.set(row.clientWidth + 1);
        // "Plus" alone on the second line would save nothing: the tools themselves have room there.
        const look = () => {
          if (sizeOf() !== size) return;
          inVain = size;
          this.needed.set(needed);
        };
        afterNextRender(look, { injector });
      });
      observer.observe(row);
      destroyed.onDestroy(() => observer.disconnect());
    });

    // A tool that was chosen closes the menu; one that opens a menu of its own needs its place.
    host.addEventListener('click', ({ target }) => {
      const tools = this.tools().nativeElement;
      const tool = (target as Element).closest('button, a');
      if (tools.popover && tools.contains(tool) && !tool?.ariaHasPopup) tools.hidePopover();
    });
    // The dialog in which it stands would close with it.
    host.addEventListener('keydown', (event) => {
      const tools = this.tools().nativeElement;
      if (event.key !== 'Escape' || !tools.matches(':popover-open')) return;
      event.preventDefault();
      tools.hidePopover();
    });
  }

  /** Below its button, on the side where there is room, and whole on the page. */
  protected place(): void {
    const tools = this.tools().nativeElement;
    const opener = tools.ownerDocument.getElementById(`${this.id}-opener`)!.getBoundingClientRect();
    const top = opener.bottom + 4;
    tools.style.top = `${top}px`;
    // On a phone held sideways a long menu scrolls.
    tools.style.maxHeight = `calc(100dvh - ${top + 8}px)`;
    // It has its width once it is open, and shows only after this.
    requestAnimationFrame(() => {
      const { offsetWidth: width } = tools;
      const isLeft = opener.left < innerWidth - opener.right;
      const left = Math.min(isLeft ? opener.left : opener.right - width, innerWidth - width - 8);
      tools.style.left = `${Math.max(8, left)}px`;
    });
  }
}

/** Some of its tools stand on a second line. */
function isBroken(row: HTMLElement): boolean {
  const [first, ...others] = [...row.querySelectorAll('button, input, a')]
    .map((tool) => tool.getBoundingClientRect())
    .filter(({ width }) => width);
  return !!first && others.some(({ top }) => top >= first.bottom);
}
