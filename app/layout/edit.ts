import {
  DestroyRef,
  Injectable,
  type Signal,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { unreadFields } from '#kit/fields/unread';
import { holdPage } from '#kit/page/hold';
import { Common } from '../common/common.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { events } from '../common/events.ts';
import { Navigation } from '../common/navigation.ts';
import { Datacontext } from '../services/datacontext.ts';
import type { Edition } from '../services/edition.ts';
import { type Activation, type ScreenOptions, activate } from './activate.ts';
import { Unsaved } from './unsaved.ts';

/** What the shell's "Enregistrer" and "Annuler" act on while a screen edits. */
@Injectable({ providedIn: 'root' })
export class Edited {
  readonly hasChanges = signal<Signal<boolean> | null>(null);
  /** What its user has written there and not saved. */
  readonly unsaved = signal<Pick<Edition, 'text'> | null>(null);
}

export interface EditOptions extends Omit<ScreenOptions, 'save' | 'cancel'> {
  /** Before the changes leave; it may still add some. False: something is missing, and its user was told. */
  readonly saving?: () => unknown;
  /** After a save that arrived. */
  readonly saved?: () => unknown;
  /** After the changes were taken back. */
  readonly cancelled?: () => unknown;
}

interface EditActivation extends Activation {
  /** The rows that are not saved. */
  readonly changes: Signal<readonly object[]>;
  /** Something on the screen is not saved. */
  readonly hasChanges: Signal<boolean>;
  /** As the shell's button. False: refused; everything stays on the screen, and a dialog names the fields. */
  readonly save: () => Promise<boolean>;
  readonly cancel: () => Promise<void>;
}

const question = {
  title: 'Modifications non enregistrées',
  message: 'Voulez-vous enregistrer vos modifications avant de quitter cette page?',
  okLabel: 'Enregistrer',
  otherLabel: 'Quitter sans enregistrer',
  cancelLabel: 'Rester',
};

/**
 * `activate` for a file that is edited: what the screen changes in the entity cache waits there for the shell's buttons,
 * which act on nothing else, and nobody leaves it behind unasked.
 *
 *     private readonly fiche = edit({ title: () => this.nom(), load: () => this.load(), back: () => this.close() });
 *
 * A dialog over it that saves or gives up its own changes alone takes `datacontext.edit()`.
 */
export function edit({ saving, saved, cancelled, load, ...options }: EditOptions): EditActivation {
  const common = inject(Common);
  const confirmDialog = inject(ConfirmDialog);
  const edited = inject(Edited);
  const unsaved = inject(Unsaved);
  const navigation = inject(Navigation);
  const owner = inject(DestroyRef);
  const edition = inject(Datacontext).edit();
  const hasChanges = computed(() => edition.changes().length > 0 || unreadFields().length > 0);
  let running: Promise<boolean> | undefined;
  /** What the screen has made by itself, as of a new file: where nobody has written anything it goes without a question. */
  let made: string | undefined;
  const isUntouched = () => !!made && !unreadFields().length && edition.text() === made;
  const written = { text: () => (isUntouched() ? undefined : edition.text()) };

  let release: (() => void) | undefined;
  /** What follows may open another screen at once: nothing is left to ask about. */
  const free = () => void (hasChanges() || release?.());

  const send = async () => {
    common.broadcast(events.disableSave);
    try {
      if ((await saving?.()) === false) return false;
      if (!(await edition.save({ withoutDeleted: true }))) return false;
      unsaved.keepWhileHidden(written);
      free();
      await saved?.();
      return true;
    } finally {
      common.broadcast(events.enableSave);
    }
  };
  const save = () => (running ??= send().finally(() => (running = undefined)));
  const cancel = async () => {
    if (running) return; // its changes are on their way
    edition.cancel();
    free();
    await cancelled?.();
  };
  const askFirst = async (leave: () => void) => {
    const isUnwritten = isUntouched();
    const answer = isUnwritten ? 'other' : await confirmDialog.show(question);
    if (answer === 'cancel' || (answer === 'ok' && !(await save()))) return;
    if (answer === 'other') edition.cancel(isUnwritten);
    // The address is free again once the screen knows that nothing is left to lose.
    release?.();
    leave();
  };

  edited.hasChanges.set(hasChanges);
  edited.unsaved.set(written);
  effect((end) => {
    if (!hasChanges() || options.autosave === true) return;
    end(holdPage());
    release = untracked(() => navigation.hold((leave) => void askFirst(leave)));
    end(() => release?.());
  });
  owner.onDestroy(() => {
    if (edited.hasChanges() === hasChanges) edited.hasChanges.set(null);
    if (edited.unsaved() === written) edited.unsaved.set(null);
    if (!running) edition.cancel();
  });
  const loadAll = async (forceRemote: boolean) => {
    await load?.(forceRemote);
    made ??= edition.text() ?? '';
    unsaved.giveBack(edition);
  };
  // What she wrote stays in sight while it is on its way, however long the network takes.
  const visible = { editMode: true, showWhenRefreshing: true };
  const activation = activate({ ...visible, ...options, load: loadAll, save, cancel });
  return { ...activation, changes: edition.changes, hasChanges, save, cancel };
}
