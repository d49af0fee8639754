import type { MenuGroup } from '#bridge/messages';
import { type Route, type RouteGroup, groups, hasAddress, routeGroups, routes } from './routes.ts';

/** What decides which entries a user may see. */
export interface Access {
  readonly online: boolean;
  readonly clientType: string;
  readonly isParent: boolean;
  /** Inside the desktop host. */
  readonly isBureau: boolean;
  /** Inside the phone app. */
  readonly isNativeApp: boolean;
  readonly isUserInRoles: (roles: readonly string[]) => boolean;
  readonly isDocEnfantActivated: (types?: readonly number[]) => boolean;
}

export interface Menu extends RouteGroup, MenuGroup {
  readonly navRoutes: readonly Route[];
  readonly routes: readonly Route[];
}

/** The nine groups in the order of the menus, each with the entries that the user may reach now. */
export function menusOf(access: Access): Menu[] {
  const allowed = routes.filter((route) => isOffered(route, access));
  return routeGroups
    .map((group) => {
      const own = allowed.filter(({ config }) => config.settings.group === group.name);
      const place = ({ config }: Route) => config.settings.nav ?? 0;
      return { ...group, routes: own, navRoutes: own.filter(place).sort((a, b) => place(a) - place(b)) };
    })
    .sort((a, b) => a.order - b.order);
}

/** The group that prepares work without a connection is never drawn, but always counts. */
export const isDrawn = (menu: Menu): boolean => menu.navRoutes.length > 0 && menu.id !== groups.empty.id;

/** Whether one of the roles opens an entry at a client of this type, on some device. */
export const opensAnything = (roles: readonly string[], clientType: string): boolean =>
  routes.some(
    ({ config: { settings } }) =>
      settings.permissions.some((role) => roles.includes(role)) &&
      isForClient(settings.restrictedTo, { clientType, isParent: false, isBureau: false }),
  );

function isOffered({ config: { settings } }: Route, access: Access): boolean {
  const { isBureau, isNativeApp } = access;
  return (
    (access.online ? settings.online : settings.offline) &&
    isForClient(settings.restrictedTo, access) &&
    access.isUserInRoles(settings.permissions) &&
    access.isDocEnfantActivated(settings.docEnfantMustBeActivated) &&
    !(settings.hideBureau && isBureau) &&
    !(settings.hideMobile && isNativeApp) &&
    !(settings.hideWeb && !isBureau && !isNativeApp)
  );
}

function isForClient(
  restrictedTo: string | undefined,
  { clientType, isParent, isBureau }: Pick<Access, 'clientType' | 'isParent' | 'isBureau'>,
): boolean {
  if (!restrictedTo) return true;
  const tokens = restrictedTo.split(',');
  if (isParent && tokens.includes('NOTPARENT')) return false;
  return tokens.some((token) => {
    if (token === 'ZIV-BUREAU') return isBureau && clientType === 'CPE';
    if (token === 'ECOLE-BUREAU') return isBureau && clientType === 'ECOLE';
    return ['BC', 'CPE', 'SR_CPE', 'ECOLE'].includes(token) && token === clientType;
  });
}

/** Some of its entries are for certain roles: who has nothing but the chat for today starts with her work. */
export const isForWork = ({ navRoutes }: Menu): boolean =>
  navRoutes.some(({ config }) => config.settings.permissions.length > 0);

const firstSegment = (path: string): string => path.split('/')[1] ?? '';

/**
 * The screen to show: the current one when the user may see it (in the given group), else the entry opened last in the
 * group, else the first of the menu.
 */
export function firstAvailable(
  menus: readonly Menu[],
  path: string,
  group?: { readonly name: string; readonly lastMenu?: string },
): string {
  const shown = menus.filter((menu) => isDrawn(menu) || menu.id === groups.empty.id);
  const segment = firstSegment(path);
  const isKnown = shown
    .filter(({ name }) => !group || name === group.name)
    .some((menu) =>
      menu.routes.some(({ url }) => firstSegment(url) && [firstSegment(url), 'aide'].includes(segment)),
    );
  if (isKnown) return path;
  const screensOf = (menu?: Menu) => menu?.navRoutes.filter(hasAddress) ?? [];
  const menu = group
    ? shown.find(({ name }) => name === group.name)
    : (shown.find((one) => isForWork(one) && screensOf(one).length) ?? shown.find(isForWork));
  const screens = screensOf(menu);
  const url = (screens.find(({ url }) => url === group?.lastMenu) ?? screens[0])?.url ?? '/';
  return url.includes('listeRappel') ? '/listeRappel' : url;
}
