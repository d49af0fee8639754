import { Component, effect, input, signal } from '@angular/core';
import { Icon } from '../icons/icon.ts';

/** Pixels. */
const far = 300;

/** `<main #page>…<app-scroll-to-top [of]="page" /></main>`: leads back to the top of a long page. */
@Component({
  selector: 'app-scroll-to-top',
  imports: [Icon],
  template: `
    <button
      type="button"
      aria-label="Haut de la page"
      [class.shown]="isFar()"
      [inert]="!isFar()"
      (click)="scroll()"
    >
      <app-icon name="fa-chevron-up" />
    </button>
  `,
  host: { '[class.long]': 'isLong()' },
  styles: `
    /* The end of the page can be scrolled out from under the button. */
    :host(.long) {
      display: block;
      height: 76px;
    }
    button {
      position: fixed;
      inset: auto auto 16px 16px;
      z-index: 10;
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      color: var(--mat-sys-on-primary);
      background: var(--mat-sys-primary);
      border-radius: 50%;
      box-shadow: var(--app-shadow-high);
      transition:
        translate 0.3s,
        visibility 0.3s;
      translate: 0 80px;
      visibility: hidden;
    }
    .shown {
      translate: none;
      visibility: visible;
    }
  `,
})
export class ScrollToTop {
  /** The element that scrolls. */
  readonly of = input.required<HTMLElement>();
  protected readonly isFar = signal(false);
  protected readonly isLong = signal(false);

  constructor() {
    effect((onCleanup) => {
      const page = this.of();
      const follow = () => {
        this.isFar.set(page.scrollTop > far);
        this.isLong.set(page.scrollHeight - page.clientHeight > far);
      };
      page.addEventListener('scroll', follow, { passive: true });
      onCleanup(() => page.removeEventListener('scroll', follow));
    });
  }

  protected scroll(): void {
    this.of().scrollTo({ top: 0, behavior: 'smooth' });
  }
}
