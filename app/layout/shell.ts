import { NgComponentOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  type Type,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { holdUnread } from '#kit/fields/unread';
import { EMPTY_ICON } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { ScrollToTop } from '#kit/layout/scrollToTop';
import { Dots } from '#kit/loading/dots';
import { drawForPaper, printByShortcut } from '#kit/page/print';
import { OnTop } from '../common/modal/onTop.ts';
import { Navigation, type Opened } from '../common/navigation.ts';
import { Datacontext } from '../services/datacontext.ts';
import { Reload } from '../services/unsent/reload.ts';
import { Security } from '../services/security.ts';
import { Absent } from './absent.ts';
import { Bridge } from './bridge.ts';
import { Fab } from './fab.ts';
import { Menus } from './menus.ts';
import { NewVersion } from './newVersion.ts';
import { Progress } from './progress.ts';
import { SCREENS } from './screen.ts';
import { Session } from './session.ts';
import { StatusBar } from './statusBar.ts';

interface Shown {
  readonly component: Type<unknown>;
  readonly inputs?: Record<string, unknown>;
}

const notice = (text: string, retry?: () => void): Shown => ({ component: Absent, inputs: { text, retry } });

/** The frame of every screen. The shell around it draws title and menus. */
@Component({
  selector: 'app-root',
  templateUrl: './shell.html',
  styleUrl: './shell.scss',
  providers: [{ provide: EMPTY_ICON, useFactory: () => inject(Menus).icon }],
  imports: [Dots, Fab, Icon, MatButton, NgComponentOutlet, OnTop, ScrollToTop, StatusBar],
})
export class Shell {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly newVersion = inject(NewVersion);
  private readonly screens = inject(SCREENS);
  private readonly security = inject(Security);
  private readonly bridge = inject(Bridge);
  protected readonly progress = inject(Progress);
  protected readonly reload = inject(Reload);
  protected readonly session = inject(Session);

  private readonly ready = signal<{ readonly shown: Shown; readonly of: Opened } | null>(null);
  /**
   * The open screen; a new record for each navigation, so that each makes a new screen. One whose address was left before
   * it could be drawn is never made: it would take the next address for its own.
   */
  protected readonly screen = linkedSignal<Shown | null, Shown | null>({
    source: () => (this.ready()?.of === this.navigation.current() ? this.ready()!.shown : null),
    computation: (shown, before) => shown ?? before?.value ?? null,
  });
  private readonly isAllowed = computed(() => {
    const { permissions } = this.navigation.current().route.config.settings;
    return this.security.isUserInRoles(permissions);
  });
  /** Without a connection they come from the device, with the data. */
  private readonly areRightsKnown = computed(
    () => this.datacontext.database.isOnline() || this.datacontext.isOfflineLoaded(),
  );
  private readonly tries = signal(0);
  protected readonly isHidden = computed(
    () => this.progress.isRefreshing() && !this.bridge.showWhenRefreshing(),
  );

  constructor() {
    drawForPaper();
    printByShortcut();
    holdUnread(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, 'main .mat-mdc-unelevated-button');
    // What is hidden loses the focus: whoever works by keyboard goes on where she was.
    effect((end) => {
      if (!this.isHidden()) return;
      const { activeElement, body } = document;
      end(() =>
        setTimeout(() => {
          if (document.activeElement === body) (activeElement as HTMLElement).focus({ preventScroll: true });
        }),
      );
    });
    effect((end) => {
      this.tries();
      const opened = this.navigation.current();
      const { route, isUnreadable } = opened;
      // It is on its way before the session is known: at the start nobody has any right yet.
      const screen = Promise.all([this.screens[route.name]?.() ?? Absent, this.datacontext.opened]);
      let isOpen = true;
      end(() => (isOpen = false));
      const show = (shown: Shown) => {
        if (isOpen) this.ready.set({ shown, of: opened });
      };
      if (isUnreadable) {
        show(notice("Cette adresse n'existe pas. Choisissez une page dans le menu."));
        screen.catch(() => undefined);
      } else if (this.isAllowed()) {
        void this.open(screen, show);
      } else {
        show(
          notice(
            this.areRightsKnown()
              ? "Vous n'avez pas accès à cette page. Choisissez-en une autre dans le menu."
              : 'Chargement…',
          ),
        );
        screen.catch(() => undefined);
      }
    });
  }

  private async open(screen: Promise<[Type<unknown>, void]>, show: (shown: Shown) => void): Promise<void> {
    // The first time a screen comes over the network: its title is there before it.
    const waiting = setTimeout(() => show(notice('Chargement…')), 50);
    try {
      const [component] = await screen.finally(() => clearTimeout(waiting));
      show({ component });
    } catch (error) {
      console.error(error);
      const retry = () => this.tries.update((tries) => tries + 1);
      show(notice("Cette page n'a pas pu être chargée.", retry));
      // Browsers never ask again for a file that got lost. Loading anew at each tap goes round in no circle.
      if (!this.newVersion.isOld() && !untracked(this.tries)) return;
      await this.reload.fullReload();
      if (untracked(this.reload.obstacle) === 'changes')
        show(notice('Enregistrez vos modifications : cette page se chargera ensuite.', retry));
    }
  }
}
