import { ErrorHandler, type Signal, inject, signal } from '@angular/core';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import type { AppTitle } from '../common/events.ts';

export interface ScreenOptions extends Omit<AppTitle, 'help'> {
  /** The header shows the form's buttons (back, save, cancel) in place of the menus. */
  readonly editMode?: boolean;
  readonly hideBackButton?: boolean;
  /** Runs when the screen opens and again at each refresh. */
  readonly load?: () => unknown;
  readonly save?: () => unknown;
  readonly cancel?: () => unknown;
  readonly back?: () => unknown;
  /** The header's drawer button. */
  readonly drawer?: () => unknown;
}

export interface Activation {
  readonly loading: Signal<boolean>;
  /** Runs `load` again. */
  readonly reload: () => Promise<void>;
}

/** Announces a screen to the frame, loads it, and hears the header's buttons for as long as it lives. */
export function activate(options: ScreenOptions): Activation {
  const { editMode = false, hideBackButton, load, save, cancel, back, drawer, ...title } = options;
  const common = inject(Common);
  const errors = inject(ErrorHandler);
  const loading = signal(false);

  const reload = async () => {
    if (!load) return;
    loading.set(true);
    common.broadcast(events.refreshStart, undefined);
    try {
      await load();
    } catch (error) {
      errors.handleError(error);
    } finally {
      loading.set(false);
      common.broadcast(events.refreshEnd);
    }
  };

  common.broadcast(events.appTitle, title);
  common.broadcast(events.editMode, { editMode, hideBackButton });
  common.on(events.refresh, reload);
  if (save) common.on(events.save, save);
  if (cancel) common.on(events.cancel, cancel);
  if (back) common.on(events.back, back);
  if (drawer) common.on(events.drawer, drawer);
  void reload();
  return { loading, reload };
}
