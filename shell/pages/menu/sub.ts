import { NgComponentOutlet } from '@angular/common';
import {
  Component,
  DestroyRef,
  type ElementRef,
  Injector,
  type Type,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  resource,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Title } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import type { ShellPageName } from '#bridge/messages';
import { EMPTY_ICON } from '#kit/icons/emptyIcon';
import { printByShortcut, printWholeFrame } from '#kit/page/print';
import { frameAddress, frameFault, placeFrame } from '../../core/frame.ts';
import { whyMissing } from '../../core/whyMissing.ts';
import { StorageService } from '../../core/storage.ts';
import { FrameService } from './frameService.ts';
import { MobileMenuFooterComponent } from './mobileMenuFooter.ts';
import { MobileMenuHeaderComponent } from './mobileMenuHeader.ts';
import { WebMenuComponent } from './webMenu.ts';

const product = 'Tolvanex';

interface ShellPage {
  readonly component: Type<unknown>;
  readonly inputs?: Record<string, unknown>;
}

/** The file of a page comes when it first opens. The error says, as a translation key, why it could not. */
async function loadPage(name: ShellPageName): Promise<ShellPage> {
  try {
    if (name === '@TVScreens')
      return { component: (await import('../tv/screens/screens.ts')).ScreensComponent };
    const { ContentSourceComponent, sectionOf } = await import('../tv/contents/contentSource.ts');
    return { component: ContentSourceComponent, inputs: { section: sectionOf(name) } };
  } catch {
    throw new Error(await whyMissing());
  }
}

/** The page of the daily work: the menus around the frame of the management application. */
@Component({
  selector: 'app-sub',
  imports: [
    MatButton,
    MobileMenuFooterComponent,
    MobileMenuHeaderComponent,
    NgComponentOutlet,
    TranslatePipe,
    WebMenuComponent,
  ],
  providers: [
    {
      provide: EMPTY_ICON,
      useFactory: () => {
        const { routeTabs } = inject(FrameService);
        return () => routeTabs().find(({ selected }) => selected)?.icon;
      },
    },
  ],
  template: `
    <button class="skip" type="button" (click)="focusFrame()">{{ 'SKIP_MENUS' | translate }}</button>
    @if (frame.mobile()) {
      <app-mobile-menu-header [inert]="isCovered()" />
    } @else {
      <app-web-menu [inert]="isCovered()" />
    }
    <div class="content">
      <div #place class="place" [class.hidden]="page() || fault()"></div>
      @if (shellPage.error(); as error) {
        <div class="missing">
          <p role="alert">{{ error.message | translate }}</p>
          <button matButton="filled" type="button" (click)="retry(error)">
            {{ (error.message === 'NETWORK_UNREACHABLE' ? 'RETRY' : 'REFRESH') | translate }}
          </button>
        </div>
      } @else if (shellPage.value(); as shown) {
        <ng-container *ngComponentOutlet="shown.component; inputs: shown.inputs" />
      } @else if (fault(); as fault) {
        <div class="missing">
          <p role="alert">{{ fault | translate }}</p>
          @if (fault === 'PAGE_NOT_LOADED') {
            <button matButton="filled" type="button" (click)="refresh()">{{ 'REFRESH' | translate }}</button>
          }
        </div>
      }
    </div>
    @if (frame.mobile()) {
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
      padding: 0 var(--inset-right) 0 var(--inset-left);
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
    /* Around a dialog that fills the page, phones show its own colour at their edges. */
    :host(.filled) {
      background: var(--mat-sys-surface);
    }
    /* Else the menus are as dark as the frame behind its dialog. */
    :host(:not(.filled)) [inert] {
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
    .missing {
      max-width: 32rem;
      margin: 4rem auto;
      padding: 0 1rem;
      text-align: center;
    }
    @media print {
      :host,
      .content,
      .place {
        display: block;
        height: auto;
        overflow: visible;
      }
      .skip,
      app-mobile-menu-header,
      app-mobile-menu-footer,
      app-web-menu {
        display: none;
      }
    }
  `,
  host: { '[class.filled]': '!frame.state().showMenu', '(mousedown)': 'keepFocus($event)' },
})
export class SubPage {
  protected readonly frame = inject(FrameService);
  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  protected readonly isCovered = computed(() => this.frame.state().isCovered);
  /** The page of the shell that hides the frame; the frame keeps its state meanwhile. */
  protected readonly page = computed(() => this.frame.state().activePage);
  /** Of the frame. */
  protected readonly fault = frameFault;
  protected readonly shellPage = resource({
    params: () => this.page(),
    loader: ({ params }) => loadPage(params),
  });
  private readonly address = frameAddress(inject(StorageService).last_route());

  /** Tells the tabs of a browser apart, and screen readers which screen has opened. */
  protected readonly title = computed(() =>
    [this.frame.state().appTitle, product].filter(Boolean).join(' – '),
  );

  protected retry({ message }: Error): void {
    if (message === 'NETWORK_UNREACHABLE') this.shellPage.reload();
    else this.refresh();
  }

  protected refresh(): void {
    location.reload();
  }

  /** The dialog of the frame keeps the keyboard when someone taps the menus beside it. */
  protected keepFocus(event: Event): void {
    if (this.isCovered()) event.preventDefault();
  }

  protected focusFrame(): void {
    this.place().nativeElement.querySelector('iframe')?.focus();
  }

  constructor() {
    inject(DestroyRef).onDestroy(printByShortcut());
    inject(DestroyRef).onDestroy(printWholeFrame());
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
