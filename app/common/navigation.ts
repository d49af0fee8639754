import { DestroyRef, Injectable, type Signal, inject, signal, untracked } from '@angular/core';
import { type Route, hasAddress, routes } from './routes.ts';

export interface Opened {
  /** The address without its query. */
  readonly path: string;
  readonly route: Route;
  readonly params: RouteParams;
  /** A part of the address says nothing to the screen, as a word where a day should stand. */
  readonly isUnreadable: boolean;
}

type RouteParams = Readonly<Record<string, string | undefined>>;

/** Addresses like `#!/enfant/12`: which one is open, and how to open another. */
@Injectable({ providedIn: 'root' })
export class Navigation {
  private readonly opened = signal(open(pathOf(location.hash)));
  /** A new record for each navigation. */
  readonly current: Signal<Opened> = this.opened;

  /** What lies over the screen, as a dialog does: "Back" reaches the top one first. */
  private readonly layers: (() => void)[] = [];
  /** Entries of the history that stand for layers; some may be left of those that are gone. */
  private depth = depthOf(history.state);
  private guard?: (leave: () => void) => void;
  /** The screen was opened from another one, which the entry before it shows. */
  private hasPrevious = false;
  /** On its way back: a second tap would lead one screen further. */
  private isReturning = false;

  constructor() {
    addEventListener('hashchange', () => this.follow());
    addEventListener('popstate', () => this.step());
    // Later entries have no file name: on the way back to one that had, browsers would tell of no change.
    history.replaceState(history.state, '', location.hash || '#!/');
    this.read();
  }

  /** Opens an address; one that is already open stays as it is. */
  go(path: string, { replace = false } = {}): void {
    if (pathOf(path) === this.current().path) return;
    if (this.guard) return this.guard(() => this.go(path, { replace }));
    // What is left of a layer makes room for the next screen.
    const isLeft = this.depth > this.layers.length;
    history[replace || isLeft ? 'replaceState' : 'pushState'](null, '', `#!${pathOf(path)}`);
    this.hasPrevious = !replace;
    this.read();
  }

  /** To where the user came from; to the first screen when the application has just started with this one. */
  back(): void {
    if (this.isReturning) return;
    if (!this.hasPrevious) return this.go('/', { replace: true });
    this.isReturning = true;
    history.back();
  }

  /** Another address was chosen just now, and opens as soon as the browser tells of it. */
  isMoving(): boolean {
    return pathOf(location.hash) !== untracked(this.current).path;
  }

  /** Until the result is called, "Back" calls this and stays on the screen. */
  lay(back: () => void): () => void {
    this.layers.push(back);
    this.deepen();
    return () => {
      const place = this.layers.indexOf(back);
      if (place >= 0) this.layers.splice(place, 1);
    };
  }

  /** Until the result is called, nothing leaves the screen but by the function that `ask` gets. */
  hold(ask: (leave: () => void) => void): () => void {
    this.guard = ask;
    const end = this.lay(() => ask(() => history.back()));
    return () => {
      if (this.guard === ask) this.guard = undefined;
      end();
    };
  }

  /** Each layer has its entry, so that "Back" has somewhere to go. */
  private deepen(): void {
    while (this.depth < this.layers.length) history.pushState({ depth: ++this.depth }, '');
  }

  /** "Back" or "Forward" on one screen. */
  private step(): void {
    this.isReturning = false;
    if (pathOf(location.hash) !== this.current().path) return; // the address follows
    const before = this.depth;
    this.depth = depthOf(history.state);
    if (this.depth >= before) return;
    if (before > this.layers.length) return history.back(); // its layer was closed already
    this.layers.at(-1)?.();
    setTimeout(() => this.deepen());
  }

  private follow(): void {
    const { guard } = this;
    this.hasPrevious = false;
    if (!guard) return this.read();
    const path = pathOf(location.hash);
    history.replaceState({ depth: ++this.depth }, '', `#!${this.current().path}`);
    guard(() => this.go(path));
  }

  /** The address may hold a query, or name no screen: it then takes the form of what it opens. */
  private read(): void {
    this.depth = depthOf(history.state);
    const opened = open(pathOf(location.hash));
    if (location.hash !== `#!${opened.path}`) history.replaceState(history.state, '', `#!${opened.path}`);
    this.opened.set(opened);
  }
}

const depthOf = (state: unknown): number => (state as { depth?: number } | null)?.depth ?? 0;

/** What stands in the address of the screen that is being built: `/enfant/:id` gives `id`. */
export const routeParams = (): RouteParams => untracked(inject(Navigation).current).params;

/** Opens another address in place of the screen that is being built. Whoever has left it meanwhile stays where she is. */
export function leaveScreen(): (path: string) => void {
  const navigation = inject(Navigation);
  const screen = inject(DestroyRef);
  const opened = untracked(navigation.current);
  return (path) => {
    // It stands there until the next one has come.
    const isLeft = screen.destroyed || opened !== untracked(navigation.current) || navigation.isMoving();
    if (!isLeft) navigation.go(path);
  };
}

const pathOf = (address: string): string => {
  const path = address.replace(/^#?!?/, '').replace(/\?.*$/, '');
  return path.startsWith('/') ? path : `/${path}`;
};

function open(path: string): Opened {
  return match(path) ?? match('/')!;
}

/** What some parts of addresses must look like: a day, a key, the key of a journal or the child of a new one. */
const forms: Readonly<Record<string, RegExp>> = {
  jour: /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/,
  nombre: /^-?\d+$/,
  journal: /^(-?\d+|new-.+)$/,
};

interface Definition {
  readonly route: Route;
  readonly names: readonly string[];
  readonly formOf: Readonly<Record<string, RegExp | undefined>>;
  readonly pattern: RegExp;
}

/** Of two entries with one pattern the later one decides, in the place of the first. */
const definitions: readonly Definition[] = [
  ...new Map(routes.filter(hasAddress).map((route) => [route.url, route])).values(),
].map((route) => {
  const names: string[] = [];
  const formOf: Record<string, RegExp | undefined> = {};
  const part = /\/:(\w+)(?:<(\w+)>)?(\?)?/g;
  const pattern = route.url.replace(part, (_, name: string, form?: string, optional?: string) => {
    names.push(name);
    if (form) formOf[name] = forms[form];
    return optional ? '(?:/([^/]+))?' : '/([^/]+)';
  });
  return { route, names, formOf, pattern: new RegExp(`^${pattern}/?$`) };
});

/** The first screen whose pattern fits the whole path. */
export function match(path: string): Opened | undefined {
  for (const { route, names, formOf, pattern } of definitions) {
    const found = pattern.exec(path);
    if (!found) continue;
    const params = Object.fromEntries(names.map((name, i) => [name, decode(found[i + 1])]));
    const isUnreadable = names.some((name) => params[name] && formOf[name]?.test(params[name]) === false);
    return { path, route, params, isUnreadable };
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
