import { Component, afterRenderEffect, computed, effect, inject } from '@angular/core';
import { DomSanitizer, Title } from '@angular/platform-browser';
import { frameId } from '../../../bridge/messages.ts';
import { StorageService } from '../../core/storage.ts';
import { ContentSourceComponent, sectionOf } from '../tv/contentSource.ts';
import { ScreensComponent } from '../tv/screens.ts';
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
    WebMenuComponent,
  ],
  template: `
    @if (frame.mobile()) {
      <app-mobile-menu-header />
    } @else {
      <app-web-menu />
    }
    <div class="content">
      <iframe [title]="title()" [id]="frameId" [src]="address" [class.hidden]="page()"></iframe>
      @if (page(); as page) {
        @defer {
          @if (page === '@TVScreens') {
            <app-screens />
          } @else {
            <app-content-source [section]="sectionOf(page)" />
          }
        }
      }
    </div>
    @if (frame.mobile()) {
      <app-mobile-menu-footer />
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
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }
    .hidden {
      display: none;
    }
  `,
})
export class SubPage {
  protected readonly frame = inject(FrameService);
  protected readonly frameId = frameId;
  protected readonly sectionOf = sectionOf;
  /** The page of the shell that hides the frame; the frame keeps its state meanwhile. */
  protected readonly page = computed(() => this.frame.state().activePage);
  protected readonly address = inject(DomSanitizer).bypassSecurityTrustResourceUrl(
    frameAddress(inject(StorageService).last_route()),
  );

  /** Tells the tabs of a browser apart, and screen readers which screen has opened. */
  protected readonly title = computed(() =>
    [this.frame.state().appTitle, product].filter(Boolean).join(' – '),
  );

  constructor() {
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

/** The management application, at the screen that it showed last. (A page of the shell is not opened again.) */
export const frameAddress = (lastRoute: string): string =>
  `assets/sub/index.html#!/${lastRoute.startsWith('/') ? lastRoute.slice(1) : ''}`;
