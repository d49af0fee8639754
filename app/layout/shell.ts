import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import { Component, type Type, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Icon } from '../../kit/icons/icon.ts';
import { ScrollToTop } from '../../kit/layout/scrollToTop.ts';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Datacontext } from '../services/datacontext.ts';
import { Security } from '../services/security.ts';
import { Bridge } from './bridge.ts';
import { Fab } from './fab.ts';
import { Progress } from './progress.ts';
import { SCREENS } from './screen.ts';
import { Session } from './session.ts';
import { Status } from './status.ts';
import { StatusBar } from './statusBar.ts';

/** The frame of every screen. The shell around it draws title and menus. */
@Component({
  selector: 'app-root',
  templateUrl: './shell.html',
  styleUrl: './shell.scss',
  imports: [Fab, Icon, MatButton, NgComponentOutlet, NgTemplateOutlet, ScrollToTop, StatusBar],
})
export class Shell {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly screens = inject(SCREENS);
  private readonly security = inject(Security);
  private readonly bridge = inject(Bridge);
  protected readonly progress = inject(Progress);
  protected readonly session = inject(Session);

  /** The open screen; a new record for each navigation, so that each makes a new screen. */
  protected readonly screen = signal<{ component: Type<unknown> } | null>(null);
  protected readonly failed = signal(false);
  protected readonly isAllowed = computed(() =>
    this.security.isUserInRoles(this.navigation.current().route.config.settings.permissions),
  );
  protected readonly isHidden = computed(
    () => this.progress.isRefreshing() && !this.bridge.showWhenRefreshing(),
  );

  constructor() {
    effect(() => void this.open());
    const status = inject(Status);
    /** What the frame keeps free at the bottom; screens that measure themselves do so again. */
    const footerHeight = computed(() => {
      if (this.session.state() !== 'open') return 0;
      return this.bridge.editMode() ? 30 : status.current() ? 84 : 54;
    });
    effect((end) => {
      const sizes = { navbarHeight: 0, footerHeight: footerHeight() };
      const timer = setTimeout(() => this.common.broadcast(events.resizePageContent, sizes), 100);
      end(() => clearTimeout(timer));
    });
  }

  private async open(): Promise<void> {
    const opened = this.navigation.current();
    this.failed.set(false);
    try {
      const [component] = await Promise.all([this.screens[opened.route.name](), this.datacontext.opened]);
      if (opened === this.navigation.current()) this.screen.set({ component });
    } catch (error) {
      console.error(error);
      if (opened === this.navigation.current()) this.failed.set(true);
    }
  }

  protected reload(): void {
    location.reload();
  }
}
