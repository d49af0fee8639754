import {
  Component,
  type ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  viewChild,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { frameAddress, placeFrame } from '../../core/frame.ts';
import { StorageService } from '../../core/storage.ts';
import { ContentSourceComponent, sectionOf } from '../tv/contents/contentSource.ts';
import { ScreensComponent } from '../tv/screens/screens.ts';
import { FrameService } from './frameService.ts';
import { MobileMenuFooterComponent } from './mobileMenuFooter.ts';
import { MobileMenuHeaderComponent } from './mobileMenuHeader.ts';
import { WebMenuComponent } from './webMenu.ts';

const product = 'Tolvanex';

/** The page of the daily work: the menus around the frame of the management application. */
@Component({
  selector: 'app-sub',
  imports: [
    ContentSourceComponent,
    MobileMenuFooterComponent,
    MobileMenuHeaderComponent,
    ScreensComponent,
    TranslatePipe,
    WebMenuComponent,
  ],
  template: `
    <button class="skip" type="button" (click)="focusFrame()">{{ 'SKIP_MENUS' | translate }}</button>
    @if (frame.mobile()) {
      <app-mobile-menu-header [inert]="isCovered()" />
    } @else {
      <app-web-menu [inert]="isCovered()" />
    }
    <div class="content">
      <div #place class="place" [class.hidden]="page()"></div>
      @for (page of page() ? [page()!] : []; track page) {
        @defer (on immediate) {
          @if (page === '@TVScreens') {
            <app-screens />
          } @else {
            <app-content-source [section]="sectionOf(page)" />
          }
        }
      }
    </div>
    @if (frame.mobile() && !frame.isFlat()) {
      <app-mobile-menu-footer [inert]="isCovered()" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100dvh;
    }
    .content {
      flex: 1;
      min-height: 0;
      overflow: auto;
    }
    /* For those who go by keyboard: past the menus at once. */
    .skip {
      position: fixed;
      inset: 8px auto auto 8px;
      z-index: 20;
      min-height: 44px;
      padding: 0 16px;
      border-radius: 8px;
      color: var(--mat-sys-on-primary);
      background: var(--mat-sys-primary);
      &:not(:focus) {
        clip-path: inset(50%);
      }
    }
    /* As dark as the frame behind its dialog. */
    [inert] {
      position: relative;
      display: block;
      &::after {
        content: '';
        position: absolute;
        inset: 0;
        background: rgb(0 0 0 / 32%);
      }
    }
    .place {
      height: 100%;
    }
    .hidden {
      display: none;
    }
  `,
  host: { '(mousedown)': 'keepFocus($event)' },
})
export class SubPage {
  protected readonly frame = inject(FrameService);
  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  protected readonly isCovered = computed(() => this.frame.state().isCovered);
  protected readonly sectionOf = sectionOf;
  /** The page of the shell that hides the frame; the frame keeps its state meanwhile. */
  protected readonly page = computed(() => this.frame.state().activePage);
  private readonly address = frameAddress(inject(StorageService).last_route());

  /** Tells the tabs of a browser apart, and screen readers which screen has opened. */
  protected readonly title = computed(() =>
    [this.frame.state().appTitle, product].filter(Boolean).join(' – '),
  );

  /** The dialog of the frame keeps the keyboard when someone taps the menus beside it. */
  protected keepFocus(event: Event): void {
    if (this.isCovered()) event.preventDefault();
  }

  protected focusFrame(): void {
    this.place().nativeElement.querySelector('iframe')?.focus();
  }

  constructor() {
    const injector = inject(Injector);
    afterNextRender(() => {
      const frame = placeFrame(this.place().nativeElement, this.address);
      effect(() => (frame.title = this.title()), { injector });
    });
    const page = inject(Title);
    effect((end) => {
      page.setTitle(this.title());
      end(() => page.setTitle(product));
    });
    afterRenderEffect(() => {
      this.page();
      this.frame.frameActivated();
    });
  }
}
