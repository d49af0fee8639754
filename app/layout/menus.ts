import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import type { MenuGroup, ShellModalName } from '#bridge/messages';
import { writeStored } from '#bridge/storage';
import { Common } from '../common/common.ts';
import { config } from '../common/config.ts';
import { type Menu, firstAvailable, isDrawn, menusOf } from '../common/menus.ts';
import { Modals } from '../common/modal/open.ts';
import { Navigation, type Opened } from '../common/navigation.ts';
import { pageWidth } from '#kit/media/pageWidth';
import { callParent } from '../common/parent.ts';
import { type Route, type RouteGroup, groups } from '../common/routes.ts';
import { Database } from '../services/database.ts';
import { Security } from '../services/security.ts';

const addressOf = ({ url, config }: Route): string => url.replace(':param', config.settings.urlParam ?? '');

/** The menus that the shell draws, and the ways through them. */
@Injectable({ providedIn: 'root' })
export class Menus {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly modals = inject(Modals);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  /** Address of the entry opened last, by group. */
  private readonly lastMenus = new Map<number, string>();
  private readonly known = signal(false);
  /** Stands before the screen. While this application asks something, it waits behind the question. */
  private readonly page = signal<{ readonly name: string; readonly group?: string } | undefined>(undefined);
  /** The user looks at the screen, or would but for a question of this application. */
  readonly isInFront = computed(() => !this.page());
  private readonly isAsking = computed(() => this.modals.opened().length > 0);
  private uncover?: () => void;

  /** Every group with what the user may reach in it; the screens that list sections read their `routes`. */
  readonly groups = computed<readonly Menu[]>(() =>
    menusOf({
      online: this.database.isOnline(),
      clientType: this.security.getType(),
      isParent: this.security.getPersonneType() === 1,
      isBureau: config.isBureau,
      isNativeApp: this.common.isMobile(),
      isUserInRoles: (roles) => this.security.isUserInRoles(roles),
      isDocEnfantActivated: (types) => this.security.isDocEnfantActivated(types),
    }),
  );

  /** Of the entry that is open, in a menu or in a section: one address may stand for several screens. */
  readonly icon = computed(() => {
    const { path } = this.navigation.current();
    const entries = this.groups().flatMap(({ routes }) => routes.filter((one) => addressOf(one) === path));
    return entries.find(({ config }) => config.settings.iconClass)?.config.settings.iconClass;
  });

  constructor() {
    effect(() => this.shown(this.navigation.current()));
    effect(() => {
      this.isAsking();
      untracked(() => this.arrange());
    });
    // The shell changes between its wide and its narrow menus, and then marks the group of the open screen again.
    const isWide = computed(() => pageWidth() >= 1100);
    effect(() => {
      isWide();
      if (untracked(this.known)) untracked(() => this.send());
    });
  }

  /** Sends the menus to the shell. From then on the user can be led to a screen. */
  send(): void {
    this.known.set(true);
    const routes = this.groups().filter(isDrawn);
    callParent({ type: 'get-nav-routes', routes: routes.map((menu) => this.withLast(menu)) });
  }

  /** Opens an entry of a menu; without a name only the address. */
  navigate(name?: string, url?: string, group?: { readonly id: number; readonly name: string }): void {
    if (name?.includes('#')) {
      void this.security.callDesktopIntegration(name);
    } else if (name?.includes('@')) {
      this.page.set({ name, group: group?.name });
      this.arrange();
    } else if (name?.includes('!')) {
      void this.common.openShellModal(name.replace('!', '') as ShellModalName);
    } else if (url) {
      // The settings have a menu screen of their own and always start there.
      if (name && group && group.id !== groups.administration.id) this.lastMenus.set(group.id, url);
      this.go(url);
    }
  }

  /** Where the frame stays at its screen, a page of the shell may still stand before it. */
  private go(url: string, options?: { replace: boolean }): void {
    this.bare();
    const before = untracked(this.navigation.current);
    this.navigation.go(url, options);
    if (before === untracked(this.navigation.current)) this.reveal();
  }

  /** The screen behind a page of the shell. Where that page is all that somebody has, its menu begins again. */
  private reveal(): void {
    const current = untracked(this.navigation.current);
    this.shown(current);
    if (current.path === '/') this.gotoFirstAvailableMenu();
  }

  /** Opens an entry that a screen lists under one of its sections. */
  openEntry(entry: Route): void {
    this.navigate(entry.name, addressOf(entry));
  }

  /** Where "Back" leads from an entry of the menus. */
  openFirst({ id }: RouteGroup): void {
    const menu = this.groups().find((one) => one.id === id);
    const first = menu?.navRoutes[0];
    if (first) this.navigate(first.name, first.url, menu);
  }

  /** Leads to a group: its pages of the shell open at once, other groups keep or choose a screen. */
  selectRoot({ id, name }: Pick<MenuGroup, 'id' | 'name'>): void {
    const group = this.groups().find((menu) => menu.id === id);
    const first = group?.navRoutes[0];
    if (name === groups.tv.name && first) this.navigate(first.name, first.url, group);
    else this.gotoFirstAvailableMenu(group);
  }

  /** Stays where the user may be, else opens the first screen of the menus or of the group. */
  gotoFirstAvailableMenu(group?: Menu): void {
    if (!this.known() || this.navigation.isMoving()) return;
    const { path } = untracked(this.navigation.current);
    const first = firstAvailable(this.groups(), path, group && this.withLast(group));
    if (first === '/') {
      // What is there to open has no address here. The TV screens may be all that somebody looks after.
      if (!group) this.openFirst(groups.tv);
      return;
    }
    // "Back" would only lead here again.
    this.go(first, { replace: path === '/' });
  }

  private withLast(menu: Menu): Menu {
    return { ...menu, lastMenu: this.lastMenus.get(menu.id) };
  }

  /** The shell marks the menu of the group, and starts with this address the next time. */
  private shown({ path, route }: Opened): void {
    this.bare();
    writeStored('lastRoot', route.config.settings.group ?? null);
    writeStored('lastroute', path);
    this.common.showInnerFrame();
  }

  private arrange(): void {
    const page = untracked(this.page);
    if (!page) return;
    if (untracked(this.isAsking)) return this.common.showInnerFrame();
    if (page.group) writeStored('lastRoot', page.group);
    this.common.openShellPage(page.name);
    this.uncover ??= this.navigation.lay(() => this.reveal());
  }

  private bare(): void {
    this.page.set(undefined);
    this.uncover?.();
    this.uncover = undefined;
  }
}
