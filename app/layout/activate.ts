import {
  DestroyRef,
  ErrorHandler,
  type Signal,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { Common } from '../common/common.ts';
import { type AppTitle, events } from '../common/events.ts';
import { leaveScreen } from '../common/navigation.ts';
import { Datacontext } from '../services/datacontext.ts';
import { once } from './once.ts';
import { Progress } from './progress.ts';

/** A value, or a function that is read again when a signal in it changes. */
type Live<T> = T | (() => T);

export interface ScreenOptions extends Omit<AppTitle, 'title' | 'autosave' | 'help'> {
  readonly title: Live<string>;
  /** The screen saves by itself: no save button, and the way back stays open. */
  readonly autosave?: Live<boolean>;
  /** The header shows the form's buttons (back, save, cancel) in place of the menus. */
  readonly editMode?: Live<boolean>;
  readonly hideBackButton?: boolean;
  /** False for a screen that reads none of the lists that all screens share: it waits for nothing. */
  readonly prime?: boolean;
  /** What the user waits for while it loads: "Chargement des rapports". */
  readonly loadingTitle?: string;
  /** Runs once the data can be used, and again at each refresh: then everything comes anew from the server. */
  readonly load?: (forceRemote: boolean) => unknown;
  readonly save?: () => unknown;
  readonly cancel?: () => unknown;
  readonly back?: () => unknown;
  /** The header's drawer button. */
  readonly drawer?: () => unknown;
}

export interface Activation {
  readonly loading: Signal<boolean>;
  /** The last load did not succeed: an empty list does not mean that there is nothing. */
  readonly failed: Signal<boolean>;
  /** Runs `load` again. A failure is shown, never thrown. */
  readonly reload: (forceRemote?: boolean) => Promise<void>;
  /** Opens another address in its place: where what it shows is gone. Whoever has left it meanwhile stays where she is. */
  readonly leave: (path: string) => void;
}

const valueOf = <T>(value: Live<T>): T => (typeof value === 'function' ? (value as () => T)() : value);

/** Announces a screen to the frame, loads it, and hears the header's buttons for as long as it lives. */
export function activate(options: ScreenOptions): Activation {
  const {
    title,
    autosave,
    editMode,
    hideBackButton,
    prime = true,
    loadingTitle,
    load,
    save,
    cancel,
    back,
    drawer,
    ...rest
  } = options;
  const common = inject(Common);
  const datacontext = inject(Datacontext);
  const errors = inject(ErrorHandler);
  const progress = inject(Progress);
  const owner = inject(DestroyRef);
  const loads = signal(0);
  const loading = computed(() => loads() > 0);
  const failed = signal(false);
  /** The load that started last; the next one waits for it. */
  let last: Promise<void> = Promise.resolve();

  const run = async (before: Promise<void>, forceRemote: boolean) => {
    if ((!load && !prime) || owner.destroyed) return;
    const uncover = progress.cover(loadingTitle);
    owner.onDestroy(uncover);
    loads.update((count) => count + 1);
    try {
      await before;
      // Another screen may stand there by now, with a failure of its own.
      if (!owner.destroyed) progress.retry.set(undefined);
      await datacontext.whenReady;
      if (prime) await datacontext.prime(forceRemote);
      if (!owner.destroyed) await load?.(forceRemote);
      failed.set(false);
      if (prime) void datacontext.endCopies();
    } catch (error) {
      failed.set(true);
      errors.handleError(error);
      if (!owner.destroyed) progress.retry.set(() => void reload(forceRemote));
    } finally {
      loads.update((count) => count - 1);
      uncover();
    }
  };
  const reload = (forceRemote = false) => (last = run(last, forceRemote));

  effect(() => {
    const announced = { ...rest, title: valueOf(title), autosave: valueOf(autosave) };
    untracked(() => common.broadcast(events.appTitle, announced));
  });
  effect(() => {
    const editing = { editMode: !!valueOf(editMode), hideBackButton };
    untracked(() => common.broadcast(events.editMode, editing));
  });
  owner.onDestroy(() => progress.retry.set(undefined));
  // Its floating button goes with it.
  owner.onDestroy(() => common.broadcast(events.fabButton, { fabButtonVisible: false }));
  // The screen before may have left its save button switched off.
  common.broadcast(events.enableSave);
  common.on(events.refresh, () => {
    // The load that waits behind the running one brings what further taps ask for.
    if (untracked(loads) < 2) void reload(true);
  });
  if (save) common.on(events.save, once(save));
  if (cancel) common.on(events.cancel, once(cancel));
  if (back) common.on(events.back, once(back));
  if (drawer) common.on(events.drawer, drawer);
  void reload();
  return { loading, failed, reload, leave: leaveScreen() };
}
