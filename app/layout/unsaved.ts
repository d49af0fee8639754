import { Injectable, inject, untracked } from '@angular/core';
import { hiddenLock, readStored } from '#bridge/storage';
import { keepUnsaved, takeUnsaved } from '#bridge/unsaved';
import { Logger } from '../common/logger.ts';
import { Navigation } from '../common/navigation.ts';
import type { Edition } from '../services/edition.ts';

type Written = Pick<Edition, 'text'>;

interface Left {
  readonly path: string;
  readonly changes: string;
}

/**
 * What a screen had not saved when the session ended, or when the phone closed the page, comes back to the same user, at
 * the same screen.
 */
@Injectable({ providedIn: 'root' })
export class Unsaved {
  private readonly logger = inject(Logger);
  private readonly navigation = inject(Navigation);
  private left?: Left;
  private keeping: Promise<unknown> = Promise.resolve();
  private isOwner = false;

  /** For the shell, which keeps it; nothing when nothing would be lost. */
  textOf(written: Written | null): string | undefined {
    const changes = written?.text();
    const { path } = untracked(this.navigation.current);
    return changes && JSON.stringify({ path, changes } satisfies Left);
  }

  /** Phones close pages that nobody sees, without a word: until it is seen again, the device has the changes too. */
  keepWhileHidden(written: Written | null): void {
    this.keeping = this.keeping.then(() => this.keepNow(written)).catch(console.error);
  }

  private async keepNow(written: Written | null): Promise<void> {
    const text = document.hidden ? this.textOf(written) : undefined;
    const key = readStored('module') ?? '';
    if (text && (await this.own())) await keepUnsaved(text, key, 'unsavedHidden');
    else if (this.isOwner) await takeUnsaved(key, 'unsavedHidden');
  }

  /** False: another page has its changes there, and still lives. */
  private async own(): Promise<boolean> {
    if (this.isOwner) return true;
    return new Promise((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        this.isOwner = !!lock;
        resolve(this.isOwner);
        return lock && new Promise<never>(() => undefined);
      };
      navigator.locks.request(hiddenLock, { ifAvailable: true }, hold).catch(reject);
    });
  }

  /** Opens the screen that the session or the page had left behind, when there is one. */
  async reopen(): Promise<void> {
    const key = readStored('module') ?? '';
    const isOfClosedPage = readStored('unsavedHidden') && !this.isOwner && (await this.own());
    const closed = isOfClosedPage ? await takeUnsaved(key, 'unsavedHidden') : undefined;
    const text = (await takeUnsaved(key)) ?? closed;
    if (!text) return;
    this.left = JSON.parse(text) as Left;
    this.navigation.go(this.left.path, { replace: true });
  }

  /** Once the screen has its data. */
  giveBack(edition: Edition): void {
    const { left } = this;
    if (left?.path !== untracked(this.navigation.current).path) return;
    this.left = undefined;
    edition.takeOver(left.changes);
    this.logger.getLogFn(
      'unsaved',
      'warning',
    )("Ce que vous n'aviez pas enregistré est revenu. Relisez-le, puis enregistrez ou annulez.");
  }
}
