import { Component, effect, input, signal } from '@angular/core';
import { Icon } from '../icons/icon.ts';

/** Pixels. */
const far = 300;

/**
 * `<main #page>…</main><app-scroll-to-top [of]="page" />`: leads back to the top of a long page. It takes a line of its
 * own below the page: over it, it would cover what people tap.
 */
@Component({
  selector: 'app-scroll-to-top',
  imports: [Icon],
  template: `
    @if (isFar()) {
      <button type="button" (click)="scroll()"><app-icon name="fa-chevron-up" /> Haut de la page</button>
    }
  `,
  styles: `
    :host {
      flex: none;
    }
    button {
      display: flex;
      gap: 8px;
      align-items: center;
      justify-content: center;
      width: 100%;
      min-height: 36px;
      font: var(--mat-sys-label-medium);
      color: var(--mat-sys-primary);
      background: var(--mat-sys-surface);
      border-top: 1px solid var(--app-line);
    }
    @media (pointer: coarse) {
      button {
        min-height: 44px;
      }
    }
    /* A phone held sideways has no line to spare. */
    @media (height < 500px) {
      button {
        display: none;
      }
    }
  `,
})
export class ScrollToTop {
  /** The element that scrolls. */
  readonly of = input.required<HTMLElement>();
  protected readonly isFar = signal(false);

  constructor() {
    effect((onCleanup) => {
      const page = this.of();
      let isAtEnd = false;
      const follow = () => {
        this.isFar.set(page.scrollTop > far);
        isAtEnd = page.scrollTop > 0 && page.scrollTop + page.clientHeight > page.scrollHeight - 2;
      };
      page.addEventListener('scroll', follow, { passive: true });
      // This line and the messages make the page lower: who had come to its end still sees the end.
      const observer = new ResizeObserver(() => {
        if (isAtEnd) page.scrollTo({ top: page.scrollHeight });
      });
      observer.observe(page);
      onCleanup(() => {
        page.removeEventListener('scroll', follow);
        observer.disconnect();
      });
    });
  }

  protected scroll(): void {
    this.of().scrollTo({ top: 0, behavior: 'smooth' });
  }
}
