import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { keyboardShown } from './keyboard.ts';
import { FrameService } from './frameService.ts';
import { Tabs } from './tabs.ts';

/**
 * The tabs at the bottom of the phone layout: the entries of the active group, in the classic style the groups. Held
 * sideways the phone has them above.
 */
@Component({
  selector: 'app-mobile-menu-footer',
  imports: [Tabs, TranslatePipe],
  template: `
    @if (!shown()) {
      <div class="edge" [hidden]="keyboardShown()"></div>
    } @else if (!frame.isFlat()) {
      @if (frame.newMenuMobileDefinition()) {
        <app-tabs [tabs]="frame.routeTabs()" [heading]="frame.activeTopMenu()?.name ?? ''" />
      } @else {
        <app-tabs [tabs]="frame.groupTabs()" [heading]="'MENU' | translate" />
      }
    }
  `,
  styles: `
    app-tabs {
      padding-bottom: env(safe-area-inset-bottom);
      border-top: 1px solid var(--app-line);
    }
    /* Without tabs the frame still ends above the bar by which phones leave the application. */
    .edge {
      height: env(safe-area-inset-bottom);
    }
  `,
})
export class MobileMenuFooterComponent {
  protected readonly frame = inject(FrameService);
  protected readonly keyboardShown = keyboardShown();
  protected readonly shown = computed(() => {
    const { showMenu, routes, editMode } = this.frame.state();
    return showMenu && !!routes && !editMode && !this.keyboardShown();
  });
}
