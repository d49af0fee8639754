import { Injectable, type Signal, inject, signal, untracked } from '@angular/core';
import { type Route, routes } from './routes.ts';

export interface Opened {
  /** The address without its query. */
  readonly path: string;
  readonly route: Route;
  readonly params: RouteParams;
}

export type RouteParams = Readonly<Record<string, string | undefined>>;

/** Addresses like `#!/enfant/12`: which one is open, and how to open another. */
@Injectable({ providedIn: 'root' })
export class Navigation {
  private readonly opened = signal(open(pathOf(location.hash)));
  /** A new record for each navigation. */
  readonly current: Signal<Opened> = this.opened;

  constructor() {
    addEventListener('hashchange', () => this.read());
    this.read();
  }

  /** Opens an address; one that is already open stays as it is. */
  go(path: string, { replace = false } = {}): void {
    if (pathOf(path) === this.current().path) return;
    history[replace ? 'replaceState' : 'pushState'](null, '', `#!${pathOf(path)}`);
    this.read();
  }

  /** The address may hold a query, or name no screen: it then takes the form of what it opens. */
  private read(): void {
    const opened = open(pathOf(location.hash));
    if (location.hash !== `#!${opened.path}`) history.replaceState(null, '', `#!${opened.path}`);
    this.opened.set(opened);
  }
}

/** What stands in the address of the screen that is being built: `/enfant/:id` gives `id`. */
export const routeParams = (): RouteParams => untracked(inject(Navigation).current).params;

const pathOf = (address: string): string => {
  const path = address.replace(/^#?!?/, '').replace(/\?.*$/, '');
  return path.startsWith('/') ? path : `/${path}`;
};

function open(path: string): Opened {
  return match(path) ?? match('/')!;
}

interface Definition {
  readonly route: Route;
  readonly names: readonly string[];
  readonly pattern: RegExp;
}

/** Of two entries with one pattern the later one decides, in the place of the first. */
const definitions: readonly Definition[] = [
  ...new Map(routes.filter(({ name }) => !/[#@!]/.test(name)).map((route) => [route.url, route])).values(),
].map((route) => {
  const names: string[] = [];
  const pattern = route.url.replace(/\/:(\w+)(\?)?/g, (_, name: string, optional?: string) => {
    names.push(name);
    return optional ? '(?:/([^/]+))?' : '/([^/]+)';
  });
  return { route, names, pattern: new RegExp(`^${pattern}/?$`) };
});

/** The first screen whose pattern fits the whole path. */
export function match(path: string): Opened | undefined {
  for (const { route, names, pattern } of definitions) {
    const found = pattern.exec(path);
    if (found)
      return {
        path,
        route,
        params: Object.fromEntries(names.map((name, i) => [name, decode(found[i + 1])])),
      };
  }
  return undefined;
}

function decode(text: string | undefined): string | undefined {
  try {
    return text && decodeURIComponent(text);
  } catch {
    return text;
  }
}
